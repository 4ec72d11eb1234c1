#include "designeragent/windows/classes/item_tree_view.h"

#include "designeragent/windows/name_delegate.h"

ItemTreeView::ItemTreeView() {
    setItemDelegate(new NameDelegate(this));
    setHeaderHidden(true);
    setUniformRowHeights(true);
    setSelectionMode(ExtendedSelection);
    setExpandsOnDoubleClick(false);  // that opens the item's sheet
    setDragDropMode(DragDrop);
    setDefaultDropAction(Qt::MoveAction);
}

// A click on one of many selected items selects it alone, and only the next one renames it.
bool ItemTreeView::edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) {
    bool chooses = trigger == SelectedClicked && selectionModel()->selectedRows().size() > 1;
    return !chooses && QTreeView::edit(index, trigger, event);
}

// A name that was opened beneath another window would later replace the one that was typed there.
void ItemTreeView::focusOutEvent(QFocusEvent* event) {
    StopWaitingToRename();
    QTreeView::focusOutEvent(event);
}
