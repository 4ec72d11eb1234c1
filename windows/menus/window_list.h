#pragma once

#include <QObject>

class QAction;
class QMdiArea;
class QMenu;

// The open windows at the end of the Window menu.
class WindowList : public QObject {
    Q_OBJECT

public:
    WindowList(QMenu& windowMenu, QMdiArea& windowArea);

private:
    void Fill();

    QMenu& menu;
    QMdiArea& area;
    QList<QAction*> listed;
};
