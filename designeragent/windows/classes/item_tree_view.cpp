#include "designeragent/windows/classes/item_tree_view.h"

#include <QKeyEvent>

#include "designeragent/windows/classes/class_tree_model.h"
#include "designeragent/windows/name_delegate.h"

ItemTreeView::ItemTreeView() {
    setItemDelegate(new NameDelegate(this));
    setHeaderHidden(true);
    setUniformRowHeights(true);
    setSelectionMode(ExtendedSelection);
    setExpandsOnDoubleClick(false);  // a double-click opens the item's sheet
    setDragDropMode(DragDrop);
    setDefaultDropAction(Qt::MoveAction);
    setEditTriggers(EditKeyPressed);  // not by a click, as typing then searches the tree
}

void ItemTreeView::setModel(QAbstractItemModel* shown) {
    QTreeView::setModel(shown);
    if (auto* classes = qobject_cast<ClassTreeModel*>(shown))
        connect(classes, &ClassTreeModel::nameRefused, this,
                [this](const QModelIndex& item, const QString& typed) { editNameAgain(*this, item, typed); });
}

// Alt with an arrow is a command that moves the item. If the item can't move on, the view must not select
// another one.
void ItemTreeView::keyPressEvent(QKeyEvent* event) {
    const bool isArrow = event->key() >= Qt::Key_Left && event->key() <= Qt::Key_Down;
    if (isArrow && event->modifiers().testFlag(Qt::AltModifier)) return event->ignore();
    QTreeView::keyPressEvent(event);
}
