#include "designeragent/windows/classes/item_tree_view.h"

#include <QKeyEvent>

#include "designeragent/windows/classes/class_tree_model.h"
#include "designeragent/windows/name_delegate.h"

ItemTreeView::ItemTreeView() {
    setItemDelegate(new NameDelegate(this));
    setHeaderHidden(true);
    setUniformRowHeights(true);
    setSelectionMode(ExtendedSelection);
    setExpandsOnDoubleClick(false);  // that opens the item's sheet
    setDragDropMode(DragDrop);
    setDefaultDropAction(Qt::MoveAction);
    setEditTriggers(EditKeyPressed);  // a click would let letters that look for an item replace its name
}

void ItemTreeView::setModel(QAbstractItemModel* shown) {
    QTreeView::setModel(shown);
    if (auto* classes = qobject_cast<ClassTreeModel*>(shown))
        connect(classes, &ClassTreeModel::nameRefused, this,
                [this](const QModelIndex& item, const QString& typed) { editNameAgain(*this, item, typed); });
}

// With Alt they move the item. Where it can't go on, the next press would move another one.
void ItemTreeView::keyPressEvent(QKeyEvent* event) {
    const bool isArrow = event->key() >= Qt::Key_Left && event->key() <= Qt::Key_Down;
    if (isArrow && event->modifiers().testFlag(Qt::AltModifier)) return event->ignore();
    QTreeView::keyPressEvent(event);
}
