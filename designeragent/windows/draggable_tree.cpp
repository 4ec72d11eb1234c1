/*
 * Replaces the drag of QTreeWidget: it only emits the signal and starts none itself.
 */
#include "designeragent/windows/draggable_tree.h"

void DraggableTree::startDrag(Qt::DropActions) {
    Q_EMIT dragStarted();
}
