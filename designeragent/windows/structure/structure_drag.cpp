#include "designeragent/windows/structure/structure_drag.h"

#include <QDrag>
#include <QDropEvent>
#include <QMouseEvent>
#include <QPointer>

#include "designeragent/structure/drawing_changes.h"
#include "designeragent/windows/catalogue/catalogue_insertion.h"
#include "designeragent/windows/catalogue/table_data.h"
#include "designeragent/windows/element_clipboard.h"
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
    canvas.viewport()->installEventFilter(this);
}

bool StructureDrag::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::MouseButtonPress) {
        start = canvas.PointAt(static_cast<QMouseEvent*>(event)->position());
        pressed = canvas.Drawing().ElementAt(start);
        if (pressed && pressed->kind != ElementKind::table) pressed.reset();
    } else if (event->type() == QEvent::MouseMove && StartsDragAndDrop(*static_cast<QMouseEvent*>(event))) {
        DragOut();
        return true;
    } else if (event->type() == QEvent::DragEnter || event->type() == QEvent::DragMove) {
        auto& drop = static_cast<QDropEvent&>(*event);
        bool isFree = !canvas.Drawing().ElementAt(canvas.PointAt(drop.position()));
        bool isKnown =
            drop.mimeData()->hasFormat(ElementData::type) || drop.mimeData()->hasFormat(TableData::type);
        drop.setAccepted(isFree && isKnown);
        return true;
    } else if (event->type() == QEvent::Drop) {
        Drop(static_cast<QDropEvent&>(*event));
        return true;
    }
    return false;
}

bool StructureDrag::StartsDragAndDrop(const QMouseEvent& event) const {
    if (!pressed || !(event.buttons() & Qt::LeftButton)) return false;
    return event.modifiers() & Qt::AltModifier || !canvas.ScrollsBy(event.position());
}

void StructureDrag::DragOut() {
    auto* drag = new QDrag(&canvas);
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
    if (isSelected || !column) return new ElementData(reporting::writeBlock(present, dragged));
    const reporting::Table& table = *present.Tables().Find(column->table);
    return new ColumnData(table->name, present.ColumnsOf(table)[std::size_t(column->column)].name);
}

// Questions to the user wait until the source has ended the drag.
void StructureDrag::Drop(const QDropEvent& event) {
    DrawingPoint point = canvas.PointAt(event.position());
    if (event.mimeData()->hasFormat(TableData::type)) {
        int unit = int(universe.Frame().Settings().gridUnit);
        auto insert = [this, dropped = TableData::In(*event.mimeData()),
                       place = reporting::GridPoint{point.x / unit, point.y / unit}] {
            insertDroppedTables(universe, dropped, {.inStructure = place});
        };
        QMetaObject::invokeMethod(this, insert, Qt::QueuedConnection);
        return;
    }
    // Elements of this universe are moved, also from the other view.
    QPointer<StructureDrag> from = event.source() ? event.source()->findChild<StructureDrag*>() : nullptr;
    bool isOwn = from && &from->document == &document;
    auto take = [this, point, from, isOwn, block = ElementData::BlockIn(event.mimeData())] {
        universe.Frame().Attempt([&] {
            if (!isOwn) return editing.PasteAt(block, point);
            if (from) from->Move(point);
        });
        canvas.setFocus();  // so that Ctrl+Z undoes the drop
    };
    QMetaObject::invokeMethod(this, take, Qt::QueuedConnection);
}

void StructureDrag::Move(DrawingPoint to) {
    int unit = int(universe.Frame().Settings().gridUnit);
    const StructureDrawing& drawing = canvas.Drawing();
    DrawingPoint distance = limitedMove(drawing, dragged, nearestGridPoint(to - start, unit));
    document.Run("Move", [&](reporting::Universe& changed) {
        moveElements(drawing, changed, dragged, distance);
        return true;
    });
}
