#pragma once

#include <QObject>
#include <QPointer>

class QMdiArea;
class QMdiSubWindow;

// Ctrl+Tab shows the window that was used before, and further ones while Ctrl stays down. Qt only marks the
// place of a window, where others may lie above it.
class WindowSwitch : public QObject {
public:
    explicit WindowSwitch(QMdiArea& windowArea);

private:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void Show(int step);
    bool IsUnderWay() const;
    void End();

    QMdiArea& area;
    QList<QPointer<QMdiSubWindow>> windows;  // while Ctrl is down: the one used last comes first
    qsizetype shown = 0;
};
