#pragma once

#include <QObject>

class QMdiArea;

// Windows that reach to the right or the lower edge of their area still do when it gets another size.
class WindowsAtEdges : public QObject {
public:
    explicit WindowsAtEdges(QMdiArea& followedArea);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QMdiArea& area;
};
