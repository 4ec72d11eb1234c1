/*
 * Runs a drag and filters the events of the canvas's viewport meanwhile, to learn where the drag
 * ends. Run blocks in exec, and the filter leaves the place of the drop for it to return. Without
 * a pane no filter is installed and the place stays empty.
 */
#include "designeragent/windows/structure/table_drop.h"

#include <QDrag>
#include <QDropEvent>
#include <QMimeData>

#include "designeragent/windows/structure/structure_pane.h"
#include "designeragent/windows/universe_windows.h"

TableDrop::TableDrop(StructurePane* pane) : structure(pane) {
    if (!structure) return;
    structure->Canvas().viewport()->setAcceptDrops(true);
    structure->Canvas().viewport()->installEventFilter(this);
}

TableDrop::~TableDrop() {
    if (structure) structure->Canvas().viewport()->removeEventFilter(this);
}

std::optional<reporting::GridPoint> TableDrop::Run(QMimeData* dragged) {
    auto* drag = new QDrag(this);
    drag->setMimeData(dragged);
    drag->exec(Qt::CopyAction);
    return place;
}

std::optional<reporting::GridPoint> TableDrop::Run(const QString& text) {
    auto* dragged = new QMimeData;
    dragged->setText(text);
    return Run(dragged);
}

bool TableDrop::eventFilter(QObject*, QEvent* event) {
    bool isDrag = event->type() == QEvent::DragEnter || event->type() == QEvent::DragMove;
    // Other events go on to the viewport, but drag moves and drops end here.
    if (!isDrag && event->type() != QEvent::Drop) return false;
    auto& drop = static_cast<QDropEvent&>(*event);
    DrawingPoint point = structure->Canvas().PointAt(drop.position());
    bool isFree = !structure->Canvas().Drawing().ElementAt(point);
    drop.setAccepted(isFree);
    int unit = int(structure->Universe().Frame().Settings().gridUnit);
    // Drawing units become whole grid steps: with a unit of 10, the point 57, 23 gives 5, 2.
    if (isFree && !isDrag) place = reporting::GridPoint{point.x / unit, point.y / unit};
    return true;
}
