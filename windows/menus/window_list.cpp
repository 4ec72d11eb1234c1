/*
 * Lists the subwindows of an area at the end of a menu. The list is made anew whenever the menu is
 * about to show, so titles, marks and the current window are up to date.
 */
#include "windows/menus/window_list.h"

#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenu>

#include "windows/menus/numbered_item.h"

WindowList::WindowList(QMenu& windowMenu, QMdiArea& windowArea)
    : QObject(&windowMenu), menu(windowMenu), area(windowArea) {
    connect(&menu, &QMenu::aboutToShow, this, &WindowList::Fill);
}

void WindowList::Fill() {
    qDeleteAll(listed);
    listed.clear();
    for (QMdiSubWindow* window : area.subWindowList()) {
        if (window->isHidden()) continue;
        const bool isModified = window->widget() && window->widget()->isWindowModified();
        // Qt puts "[*]" in a title where the mark for changes belongs: "Shop[*]" becomes "Shop*"
        // with changes and "Shop" without.
        const QString title = window->windowTitle().replace("[*]", isModified ? "*" : "");
        auto* action = new QAction(numberedItem(menu, listed.size() + 1, title), this);
        action->setStatusTip("Activate this window");
        action->setCheckable(true);
        action->setChecked(window == area.currentSubWindow());
        // With the window as context, the connection ends when the window is deleted, and the
        // captured pointer isn't used after that.
        connect(action, &QAction::triggered, window, [this, window] {
            if (window->isMinimized()) window->showNormal();
            area.setActiveSubWindow(window);
        });
        listed << action;
    }
    if (listed.isEmpty()) return;
    auto* separator = new QAction(this);
    separator->setSeparator(true);
    listed.prepend(separator);
    menu.addActions(listed);
}
