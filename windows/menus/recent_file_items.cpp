#include "windows/menus/recent_file_items.h"

#include <QMenu>
#include <QScreen>

#include "windows/menus/numbered_item.h"

RecentFileItems::RecentFileItems(QMenu& fileMenu, QAction* itemBelow,
                                 const platform::RecentFiles& recentFiles)
    : QObject(&fileMenu), menu(fileMenu), below(itemBelow), files(recentFiles) {
    // They may have changed since, by another program too.
    connect(&menu, &QMenu::aboutToShow, this, &RecentFileItems::Fill);
}

void RecentFileItems::Fill() {
    qDeleteAll(listed);
    listed.clear();
    int mostWidth = menu.screen()->availableGeometry().width() / 2;  // the keys of the others stay in sight
    for (const std::string& text : files.All()) {
        QString path = QString::fromStdString(text);
        QString shown = menu.fontMetrics().elidedText(path, Qt::ElideMiddle, mostWidth);
        auto* action = new QAction(numberedItem(listed.size() + 1, shown), this);
        action->setStatusTip(path);
        connect(action, &QAction::triggered, this, [this, path] { Q_EMIT chosen(path); });
        listed << action;
    }
    if (listed.isEmpty()) return;
    auto* separator = new QAction(this);
    separator->setSeparator(true);
    listed << separator;
    menu.insertActions(below, listed);
}
