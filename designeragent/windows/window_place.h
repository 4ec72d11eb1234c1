#pragma once

#include <QObject>
#include <QRect>

#include "designeragent/document/window_placement.h"

class QMdiSubWindow;

// Knows where a window stands while it is neither minimised nor maximised, so that a universe can keep it.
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
    QRect lastPlace;
};
