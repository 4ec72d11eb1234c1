#pragma once

#include <QObject>

#include "platform/recent_files.h"

class QAction;
class QMenu;

// The files that were opened or saved last, in a menu above one of its items.
class RecentFileItems : public QObject {
    Q_OBJECT

public:
    RecentFileItems(QMenu& fileMenu, QAction* itemBelow, const platform::RecentFiles& recentFiles);

Q_SIGNALS:
    void chosen(const QString& path);

private:
    void Fill();

    QMenu& menu;
    QAction* below;
    const platform::RecentFiles& files;
    QList<QAction*> listed;
};
