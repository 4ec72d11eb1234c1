/*
 * Turns mouse events on the canvas viewport into drags of tables and columns, and into drops on
 * the drawing. eventFilter keeps the table under the press in `pressed` and starts the drag on a
 * later move. For a drag over the drawing, ActionFor returns a function: whether there is one
 * helps decide acceptance, and on the drop it does the work. `start` and `dragged` outlive the
 * drag, because a drop in a view of the same document calls Move on the object where the drag
 * began.
 */
#include "designeragent/windows/structure/structure_drag.h"

#include <QDrag>
#include <QDropEvent>
#include <QMouseEvent>
#include <QPointer>

#include "designeragent/structure/drawing_changes.h"
#include "designeragent/windows/catalogue/catalogue_insertion.h"
#include "designeragent/windows/catalogue/table_data.h"
#include "designeragent/windows/element_clipboard.h"
#include "designeragent/windows/joins/join_browser_dialog.h"
#include "designeragent/windows/strategies/candidate_data.h"
#include "designeragent/windows/strategies/candidate_insertion.h"
#include "designeragent/windows/structure/structure_editing.h"
#include "designeragent/windows/universe_windows.h"
#include "reporting/universe/element_block.h"

using reporting::ElementKind;

StructureDrag::StructureDrag(UniverseWindows& ofUniverse, StructureCanvas& shownCanvas,
                             StructureEditing& edited)
    : QObject(&shownCanvas),
      universe(ofUniverse),
      document(universe.Document()),
      canvas(shownCanvas),
      editing(edited) {
    canvas.viewport()->setAcceptDrops(true);
    // The viewport, not the scroll area around it, receives the mouse and drop events.
    canvas.viewport()->installEventFilter(this);
}

bool StructureDrag::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::MouseButtonPress) {
        start = canvas.PointAt(static_cast<QMouseEvent*>(event)->position());
        pressed = canvas.Drawing().ElementAt(start);
        // A press on a join or note counts as no press here, so the canvas alone handles the moves
        // that follow.
        if (pressed && pressed->kind != ElementKind::table) pressed.reset();
    } else if (event->type() == QEvent::MouseMove && StartsDragAndDrop(*static_cast<QMouseEvent*>(event))) {
        DragOut();
        return true;
    } else if (event->type() == QEvent::DragEnter || event->type() == QEvent::DragMove ||
               event->type() == QEvent::Drop) {
        // Enter and move events derive from QDropEvent, so one cast serves all three.
        auto& drop = static_cast<QDropEvent&>(*event);
        const bool isFree = !canvas.Drawing().ElementAt(canvas.PointAt(drop.position()));
        // Also asked for on enter and move, just to learn whether the data are taken, so ActionFor
        // itself must change nothing.
        const std::function<void()> action = ActionFor(drop);
        drop.setDropAction(Qt::CopyAction);  // the source keeps its items
        drop.setAccepted(isFree && action);
        // Queued, as the source has to end the drag before a question opens.
        if (isFree && action && event->type() == QEvent::Drop) {
            auto take = [this, action] {
                universe.Frame().Attempt(action);
                canvas.setFocus();  // so that Ctrl+Z undoes the drop
            };
            // The lambda holds a copy of the action. With `this` as context, Qt discards the call
            // if this object is destroyed first.
            QMetaObject::invokeMethod(this, take, Qt::QueuedConnection);
        }
        return true;
    }
    return false;
}

bool StructureDrag::StartsDragAndDrop(const QMouseEvent& event) const {
    if (!pressed || !(event.buttons() & Qt::LeftButton)) return false;
    // With Alt the first move starts the drag. Without it, the drag waits until the canvas no
    // longer scrolls by that position.
    return event.modifiers() & Qt::AltModifier || !canvas.ScrollsBy(event.position());
}

void StructureDrag::DragOut() {
    auto* drag = new QDrag(&canvas);
    // Dragged dereferences `pressed`, so this has to come before the reset.
    drag->setMimeData(Dragged());
    pressed.reset();
    canvas.CancelPress();  // ends the move within the drawing
    drag->exec(Qt::CopyAction);
}

// Drags the whole selection if the pressed table belongs to it, else the pressed column or table.
QMimeData* StructureDrag::Dragged() {
    const reporting::Universe& present = document.Universe();
    bool isSelected = present.Selected().contains(*pressed);
    std::optional<ColumnReference> column = canvas.PressedColumn();
    dragged = isSelected ? present.Selected() : reporting::Selection{*pressed};
    // A selected table wins over the pressed column: the selection then leaves as a block, even if
    // the press was on a column.
    if (isSelected || !column) return new ElementData(reporting::writeBlock(present, dragged));
    const reporting::Table& table = *present.Tables().Find(column->table);
    return new ColumnData(table->name, present.ColumnsOf(table)[std::size_t(column->column)].name);
}

// What the structure does with dropped data. Empty: it doesn't take them.
std::function<void()> StructureDrag::ActionFor(const QDropEvent& event) {
    const QMimeData& data = *event.mimeData();
    const DrawingPoint point = canvas.PointAt(event.position());
    const int unit = int(universe.Frame().Settings().gridUnit);
    // Integer division drops the rest: with a unit of 10, the point (47, 23) becomes the grid
    // place (4, 2).
    const reporting::GridPoint place{point.x / unit, point.y / unit};
    if (data.hasFormat(TableData::type))
        return [this, place, dropped = TableData::In(data)] {
            insertDroppedTables(universe, dropped, {.inStructure = place});
        };
    if (const CandidateData* dropped = CandidateData::In(&data))
        return [this, place, candidates = dropped->candidates] {
            insertCandidates(universe, candidates, {.inStructure = place});
        };
    // Null when the drag comes from another program.
    const auto* source = qobject_cast<QWidget*>(event.source());
    if (QPointer browser = source ? qobject_cast<JoinBrowserDialog*>(source->window()) : nullptr;
        browser && browser->IsOf(universe))
        return [browser] {
            // The browser may be gone by the time the queued action runs; the QPointer is null
            // then.
            if (browser) browser->Insert();
        };
    if (!data.hasFormat(ElementData::type)) return {};
    // Elements of this universe are moved, also from the other view.
    QPointer<StructureDrag> from = source ? source->findChild<StructureDrag*>() : nullptr;
    // The drag's source is the canvas, and this object is its child, so findChild leads from one
    // to the other. Documents are compared by address; elements of another one are pasted below.
    if (from && &from->document == &document)
        return [from, point] {
            if (from) from->Move(point);
        };
    return [this, point, block = ElementData::BlockIn(&data)] { editing.PasteAt(block, point); };
}

void StructureDrag::Move(DrawingPoint to) {
    int unit = int(universe.Frame().Settings().gridUnit);
    const StructureDrawing& drawing = canvas.Drawing();
    // The distance is snapped, not each position, so the dragged elements keep their places
    // relative to each other.
    DrawingPoint distance = limitedMove(drawing, dragged, nearestGridPoint(to - start, unit));
    document.Run("Move",
                 [&](reporting::Universe& changed) { moveElements(drawing, changed, dragged, distance); });
}
