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
    setEditTriggers(EditKeyPressed);  // a click would let letters that look for an item replace its name
}
