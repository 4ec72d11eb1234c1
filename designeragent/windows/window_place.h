#pragma once

#include <QObject>

#include "designeragent/document/window_placement.h"

class QMdiSubWindow;

// Remembers the place that a window has while it is neither minimised nor maximised, to store it in the
// universe.
class WindowPlace : public QObject {
    Q_OBJECT

public:
    explicit WindowPlace(QMdiSubWindow& placedWindow);

    void Put(const WindowPlacement& placement);
    WindowPlacement Placement() const;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QMdiSubWindow& window;
    Rectangle lastPlace;
};
