/*
 * Fills a menu with recent files whenever it is about to show, and emits `chosen` with the path
 * when one is clicked on.
 */
#include "windows/menus/recent_file_items.h"

#include <QMenu>

#include "windows/menus/numbered_item.h"

RecentFileItems::RecentFileItems(QMenu& fileMenu, QAction* itemBelow,
                                 const platform::RecentFiles& recentFiles)
    : QObject(&fileMenu), menu(fileMenu), below(itemBelow), files(recentFiles) {
    // Another program may have changed the list.
    connect(&menu, &QMenu::aboutToShow, this, &RecentFileItems::Fill);
}

void RecentFileItems::Fill() {
    // Deleting an action also takes it out of the menu, so the old items and their separator
    // vanish before new ones are made.
    qDeleteAll(listed);
    listed.clear();
    for (const std::string& text : files.All()) {
        QString path = QString::fromStdString(text);
        auto* action = new QAction(numberedItem(menu, listed.size() + 1, path), this);
        action->setStatusTip(path);
        // The path is captured, as the item's text may be shortened.
        connect(action, &QAction::triggered, this, [this, path] { Q_EMIT chosen(path); });
        listed << action;
    }
    if (listed.isEmpty()) return;
    auto* separator = new QAction(this);
    separator->setSeparator(true);
    listed << separator;
    menu.insertActions(below, listed);
}
