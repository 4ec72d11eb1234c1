/*
 * Accepts drags from one given view on another by filtering the events of its viewport, and runs
 * an action on the drop without reading what was dragged.
 */
#include "designeragent/windows/wizard/drop_from.h"

#include <QDropEvent>

// Owned by droppedOn, so callers need not keep it.
DropFrom::DropFrom(QAbstractItemView& draggedFrom, QAbstractItemView& droppedOn,
                   std::function<void()> dropAction)
    : QObject(&droppedOn), source(draggedFrom), action(std::move(dropAction)) {
    droppedOn.viewport()->setAcceptDrops(true);
    droppedOn.viewport()->installEventFilter(this);
}

bool DropFrom::eventFilter(QObject*, QEvent* event) {
    bool isDrag = event->type() == QEvent::DragEnter || event->type() == QEvent::DragMove;
    if (!isDrag && event->type() != QEvent::Drop) return false;
    auto& drop = static_cast<QDropEvent&>(*event);
    // Other drags are left to the view itself.
    if (drop.source() != &source) return false;
    drop.setDropAction(Qt::CopyAction);  // the source keeps what it shows
    drop.accept();
    if (!isDrag) QMetaObject::invokeMethod(this, action, Qt::QueuedConnection);  // once the drag has ended
    return true;
}
