/*
 * Runs one callback on a double-click in a list and on Return or Enter, by shortcuts that act only
 * while the list itself has the focus.
 */
#include "designeragent/windows/item_opening.h"

#include <QAbstractItemView>
#include <QShortcut>

void onItemOpened(QAbstractItemView& list, const std::function<void()>& open) {
    QObject::connect(&list, &QAbstractItemView::doubleClicked, &list, open);
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter}) {
        auto* pressed = new QShortcut(key, &list);
        pressed->setContext(Qt::WidgetShortcut);
        QObject::connect(pressed, &QShortcut::activated, &list, open);
    }
}
