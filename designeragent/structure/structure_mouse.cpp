/*
 * Turns presses, moves and releases of the mouse, and steps of the keyboard, into selections and
 * changes of the document. Press decides from the element hit and the selection what a drag will
 * do; MoveTo only records the point, or extends the text selection, and Release carries the drag
 * out. Until then nothing but the selection changes: OnTop computes a preview from the same
 * functions that Release uses, so what is shown is what will be stored. A finished link isn't made
 * here but returned to the caller.
 */
#include "designeragent/structure/structure_mouse.h"

#include <algorithm>
#include <utility>

#include "designeragent/structure/drawing_changes.h"

using reporting::ElementKind;
using reporting::ElementReference;

// ---- Press, move, release

std::optional<ColumnReference> StructureMouse::ColumnAt(DrawingPoint point) const {
    std::optional<ElementReference> found = drawing.ElementAt(point);
    if (!found || found->kind != ElementKind::table) return std::nullopt;
    // A negative row means that the point is on the table but not on a column, for example on its
    // title.
    int column = drawing.FindTable(found->id)->RowAt(point);
    return column < 0 ? std::nullopt : std::optional(ColumnReference{found->id, column});
}

bool StructureMouse::IsOnlySelected(ElementReference tested) const {
    const reporting::Selection& selected = document.Universe().Selected();
    return selected.size() == 1 && selected.contains(tested);
}

StructureMouse::Drag StructureMouse::DragOfTable(const TableShape& table) const {
    ElementReference tested{ElementKind::table, table.id};
    bool isSelected = drawing.IsSelected(tested);
    // At the lower edge a table is resized if it is unselected or the only selected one. Among
    // several selected elements the edge moves them all like any other part.
    if (table.IsAtLowerEdge(pressed) && (!isSelected || IsOnlySelected(tested))) return Drag::resize;
    // A selected table moves from anywhere, while an unselected one moves by its title and starts
    // a link from a column.
    return isSelected || table.RowAt(pressed) < 0 ? Drag::move : Drag::link;
}

StructureMouse::Drag StructureMouse::DragOfJoin(const JoinShape& join) const {
    ElementReference tested{ElementKind::join, join.id};
    // An unselected join can be dragged to a column to extend it. Selected with others it moves
    // along, and alone its parts can be shifted, except for direct lines, which start a link
    // again.
    if (!drawing.IsSelected(tested)) return Drag::link;
    if (!IsOnlySelected(tested)) return Drag::move;
    if (settings.joinLineStyle == std::uint32_t(JoinLineStyle::direct)) return Drag::link;
    return join.PartAt(pressed, settings) == JoinShape::Part::none ? Drag::click : Drag::route;
}

StructureMouse::Drag StructureMouse::DragOf(ElementReference tested) const {
    if (tested.kind == ElementKind::table) return DragOfTable(*drawing.FindTable(tested.id));
    if (tested.kind == ElementKind::join) return DragOfJoin(*drawing.FindJoin(tested.id));
    if (drawing.IsSelected(tested)) return Drag::move;
    // Tables and joins are done, so this is a note. Its text can be marked only if it is an own
    // element and no selection key is held.
    bool isText = reporting::isOwnElement(tested.id) && !keys.adds && !keys.switches;
    return isText ? Drag::text : Drag::click;
}

void StructureMouse::Press(DrawingPoint point, Keys pressedKeys) {
    pressed = current = point;
    keys = pressedKeys;
    EndKeys();
    element = drawing.ElementAt(point);
    caret.Hide();
    // The kind of drag depends on what was selected before the press, so it must be settled before
    // the selection is cleared below.
    drag = element ? DragOf(*element) : Drag::band;
    bool isSelected = element && drawing.IsSelected(*element);
    if (!isSelected && !keys.adds && !keys.switches) document.Select({});
    // Dragging a selected element takes the whole selection along. An unselected one moves alone,
    // even if a key keeps the others selected.
    moved = isSelected ? document.Universe().Selected() : reporting::Selection();
    if (element) moved.insert(*element);
    if (drag == Drag::text) caret.PutAt(point);
}

void StructureMouse::MoveTo(DrawingPoint point) {
    current = point;
    if (drag == Drag::text) caret.ExtendTo(point);
}

std::optional<DrawnLink> StructureMouse::Release() {
    // The drag is over before anything is changed, so code that asks for the pointer or the
    // preview during the change finds no drag.
    Drag finished = std::exchange(drag, Drag::none);
    if (finished == Drag::text || finished == Drag::none) return std::nullopt;
    // Without a movement every drag but that of a text is a click, so a press on a title or an
    // edge selects the table.
    if (current == pressed) {
        Click();
        return std::nullopt;
    }
    switch (finished) {
        case Drag::band: SelectBand(); break;
        case Drag::move: MoveElements(moved, Distance()); break;
        case Drag::resize: Resize(element->id, ResizedRows()); break;
        case Drag::route: StoreRoute(RoutedJoin()); break;
        // Only a link has a result for the caller; the other drags are complete here.
        case Drag::link: return Link();
        case Drag::none:
        case Drag::click:
        case Drag::text: break;
    }
    return std::nullopt;
}

void StructureMouse::Click() {
    if (!element) return caret.ShowFree(pressed);
    reporting::Selection selection = document.Universe().Selected();
    // The switching key takes a selected element out again. Without a key, Press has already
    // cleared the selection if the element was new, so the insertion leaves it alone; a click on a
    // selected element keeps the whole selection.
    if (keys.switches && selection.contains(*element)) {
        selection.erase(*element);
    } else {
        selection.insert(*element);
    }
    document.Select(std::move(selection));
}

void StructureMouse::SelectBand() {
    reporting::Selection selection = document.Universe().Selected();
    // Press has cleared the selection unless a key was held, so with a key the band adds to it.
    selection.merge(drawing.ElementsIn(DrawingBox::Between(pressed, current)));
    // This must be read before the selection is moved away.
    bool isEmpty = selection.empty();
    document.Select(std::move(selection));
    if (isEmpty) caret.ShowFree(current);
}

// ---- Changes

void StructureMouse::Change(const char* commandName,
                            const std::function<void(reporting::Universe&)>& change) {
    // While a key is held, its first change runs as a command of its own and the following ones
    // are merged: three steps call Run once and RunMerged twice.
    if (isFurtherKey) {
        document.RunMerged(commandName, change);
    } else {
        document.Run(commandName, change);
    }
    isFurtherKey = isKeyHeld;
}

DrawingPoint StructureMouse::Distance() const {
    // The difference is rounded, not the two points: with a unit of 10, a drag from 103 to 127 is
    // 24 and moves by 20, whereas rounded points would give 30.
    return nearestGridPoint(current - pressed, int(settings.gridUnit));
}

void StructureMouse::MoveElements(const reporting::Selection& elements, DrawingPoint wish) {
    // The limit can reduce the wish to nothing. Then no command is run, so the document gets no
    // empty step.
    DrawingPoint distance = limitedMove(drawing, elements, wish);
    if (distance == DrawingPoint()) return;
    Change("Move",
           [&](reporting::Universe& universe) { moveElements(drawing, universe, elements, distance); });
}

int StructureMouse::ResizedRows() const {
    const TableShape& table = *drawing.FindTable(element->id);
    // The movement is added to the table's bottom, so it doesn't matter where on the edge the
    // mouse was pressed: with a bottom of 200, a drag from 198 to 228 asks for the rows down to
    // 230.
    return table.RowsDownTo(table.Box().bottom + current.y - pressed.y);
}

void StructureMouse::Resize(reporting::ElementId table, int rows) {
    if (rows == drawing.FindTable(table)->ShownColumnCount()) return;
    Change("Resize", [&](reporting::Universe& universe) {
        universe.Tables().Modify(table, [&](reporting::TableValues& values) {
            values.rows = reporting::TableRows::allColumns;
            values.shownRows = rows;
        });
    });
}

JoinShape StructureMouse::RoutedJoin() const {
    JoinShape join = *drawing.FindJoin(element->id);
    // The part is looked up at the pressed point in the unchanged join, so the same part is moved
    // throughout the drag. The drawing's own shape stays as it is, because this is a copy.
    join.MovePart(join.PartAt(pressed, settings), Distance(), drawing.Tables(), settings);
    return join;
}

void StructureMouse::StoreRoute(const JoinShape& join) {
    // Lines that look the same as before need no command.
    if (join.Lines() == drawing.FindJoin(join.id)->Lines()) return;
    Change("Move Join", [&](reporting::Universe& universe) { storeRoute(drawing, universe, join); });
}

// ---- By the keyboard

void StructureMouse::MoveSelected(DrawingPoint units, bool isBesideSecond) {
    isKeyHeld = true;
    int unit = int(settings.gridUnit);
    // The keys give whole grid units: 2, 0 with a unit of 10 is 20, 0.
    DrawingPoint distance{units.x * unit, units.y * unit};
    const reporting::Selection selected = document.Universe().Selected();
    bool isOneJoin = selected.size() == 1 && selected.begin()->kind == ElementKind::join;
    const JoinShape* known = isOneJoin ? drawing.FindJoin(selected.begin()->id) : nullptr;
    if (known) {
        JoinShape join = *known;
        JoinShape::Part part = join.PartToMove(distance, settings);
        // The second vertical part is moved only where the first would have been; a vertical step
        // still moves what PartToMove chose.
        if (isBesideSecond && part == JoinShape::Part::firstVertical) part = JoinShape::Part::secondVertical;
        join.MovePart(part, distance, drawing.Tables(), settings);
        StoreRoute(join);
    } else if (!isBesideSecond) {
        // The variant for the second part has no meaning for anything but a single join, so it
        // does nothing here.
        MoveElements(selected, distance);
    }
}

void StructureMouse::ResizeSelected(int rows) {
    isKeyHeld = true;
    const reporting::Selection& selected = document.Universe().Selected();
    bool isOneTable = selected.size() == 1 && selected.begin()->kind == ElementKind::table;
    const TableShape* table = isOneTable ? drawing.FindTable(selected.begin()->id) : nullptr;
    if (!table) return;
    // The argument is a difference. At least one column stays visible and no more than there are:
    // a table that shows all of its 5 columns ignores a further step down.
    int count = table->ShownColumnCount() + rows;
    if (count >= 1 && count <= int(table->columns.size())) Resize(table->id, count);
}

// ---- Links

std::optional<DrawnLink> StructureMouse::Link() const {
    DrawnLink link{.from = ColumnAt(pressed), .to = ColumnAt(current)};
    auto isInLeftHalf = [&](const std::optional<ColumnReference>& column, DrawingPoint point) {
        // The centre itself belongs to the left half. Without a column the answer is false.
        return column && point.x <= drawing.FindTable(column->table)->Box().Centre().x;
    };
    link.leavesLeft = {isInLeftHalf(link.from, pressed), isInLeftHalf(link.to, current)};
    // Two columns make a new join, also within one table, but a column can't be linked to itself.
    if (link.from && link.to) return *link.from == *link.to ? std::nullopt : std::optional(link);
    if (!link.from && !link.to) return std::nullopt;
    // With only one column the other end of the drag must be on a join, whichever way it was
    // drawn. That join is then to be extended by the column.
    std::optional<ElementReference> join = link.from ? drawing.ElementAt(current) : element;
    if (!join || join->kind != ElementKind::join) return std::nullopt;
    link.join = join->id;
    reporting::ElementId table = link.from ? link.from->table : link.to->table;
    // The column must belong to a table that the join already connects.
    bool endsThere = std::ranges::any_of(drawing.FindJoin(link.join)->ends, [&](const JoinShape::End& end) {
        return drawing.Tables()[end.table].id == table;
    });
    return endsThere ? std::optional(link) : std::nullopt;
}

// ---- Looks

StructureMouse::Pointer StructureMouse::PointerAt(DrawingPoint point) const {
    // During a link the pointer keeps its form, whatever it passes over.
    if (drag == Drag::link && IsMoved()) return Pointer::link;
    std::optional<ElementReference> found = drawing.ElementAt(point);
    if (!found) return Pointer::usual;
    bool isSelected = drawing.IsSelected(*found);
    if (found->kind == ElementKind::note) return isSelected ? Pointer::movable : Pointer::text;
    if (found->kind == ElementKind::table) {
        const TableShape& table = *drawing.FindTable(found->id);
        // These conditions are those of DragOfTable, so the pointer announces what a press would
        // do. Change both together.
        if (table.IsAtLowerEdge(point) && (!isSelected || IsOnlySelected(*found))) return Pointer::upAndDown;
        return isSelected || table.RowAt(point) < 0 ? Pointer::movable : Pointer::item;
    }
    if (!IsOnlySelected(*found)) return isSelected ? Pointer::movable : Pointer::item;
    switch (drawing.FindJoin(found->id)->PartAt(point, settings)) {
        case JoinShape::Part::none: return Pointer::item;
        case JoinShape::Part::handle: return Pointer::movable;
        case JoinShape::Part::middle: return Pointer::upAndDown;
        case JoinShape::Part::firstVertical:
        case JoinShape::Part::secondVertical: return Pointer::leftAndRight;
    }
    return Pointer::item;
}

StructureMouse::LineEnd StructureMouse::EndBeside(ColumnReference column, DrawingPoint point) const {
    const TableShape& table = *drawing.FindTable(column.table);
    bool isLeft = point.x <= table.Box().Centre().x;
    int y = table.RowCentreY(column.column), unit = int(settings.gridUnit);
    // The line first runs one grid unit straight out of the table: for one at 100 with a width of
    // 80 and a unit of 10, the right end has its edge at 180 and its outside at 190.
    return isLeft ? LineEnd{{table.x, y}, {table.x - unit, y}}
                  : LineEnd{{table.x + table.width, y}, {table.x + table.width + unit, y}};
}

// The shape of a new join, with its route.
JoinShape StructureMouse::JoinOf(const DrawnLink& link) const {
    JoinShape join;
    for (std::size_t end : {0, 1}) {
        const ColumnReference& column = end == 0 ? *link.from : *link.to;
        // The place follows from the distance to the start of the vector, as FindTable gives a
        // pointer into it.
        join.ends[end].table = std::size_t(drawing.FindTable(column.table) - drawing.Tables().data());
        join.ends[end].columns = {column.column};
    }
    if (settings.hasAutomaticJoinSides) {
        join.Update(drawing.Tables(), settings);
    } else {
        // Without automatic sides the join leaves each table on the side where the mouse was
        // pressed or released.
        join.LeaveAt(link.leavesLeft, drawing.Tables(), settings);
    }
    return join;
}

void StructureMouse::LinkOnTop(Layer& layer) const {
    std::optional<ColumnReference> from = ColumnAt(pressed), to = ColumnAt(current);
    // The columns are marked from the press on, before the mouse has moved.
    for (const std::optional<ColumnReference>& column : {from, to}) {
        if (column) layer.columns.push_back(drawing.FindTable(column->table)->BoxOfRow(column->column));
    }
    if (!IsMoved()) return;
    std::optional<DrawnLink> link = Link();
    // A join that would be extended is shown with its present lines, and the line to the pointer
    // is added below. A new join is shown with its future route and needs no such line.
    if (link) layer.lines = (link->join ? *drawing.FindJoin(link->join) : JoinOf(*link)).Lines();
    if (link && !link->join) return;
    // With automatic sides the line leaves on the side that faces the other point, otherwise on
    // the side that was touched.
    bool followsPointer = settings.hasAutomaticJoinSides;
    LineEnd start{pressed, pressed}, end{current, current};
    if (from) start = EndBeside(*from, followsPointer ? current : pressed);
    // If both points are on columns but no link results, the line simply ends at the pointer.
    if (to && !from) end = EndBeside(*to, followsPointer ? pressed : current);
    std::vector<DrawingPoint> line{start.edge, start.outside};
    if (settings.joinLineStyle >= std::uint32_t(JoinLineStyle::orthogonal)) {
        // The bend lies halfway between the two outside points: from 190 to 250 the line turns at
        // 220, first at the height of the start, then at that of the end.
        int middle = (start.outside.x + end.outside.x) / 2;
        line.insert(line.end(), {{middle, start.edge.y}, {middle, end.edge.y}});
    }
    line.insert(line.end(), {end.outside, end.edge});
    layer.lines.push_back(std::move(line));
}

// Drawing many lines would slow the mouse down. False: the limit is reached, and no lines are drawn.
static bool addLines(StructureMouse::Layer& layer, const JoinShape& join, DrawingPoint distance) {
    constexpr std::size_t mostLines = 500;
    // The limit is tested before a join is added, so its last join can exceed it a little.
    if (layer.lines.size() >= mostLines) {
        layer.lines.clear();
        return false;
    }
    for (std::vector<DrawingPoint> line : join.Lines()) {
        for (DrawingPoint& point : line) point = point + distance;
        layer.lines.push_back(std::move(line));
    }
    return true;
}

void StructureMouse::BandOnTop(Layer& layer) const {
    layer.band = DrawingBox::Between(pressed, current);
    reporting::Selection inside = drawing.ElementsIn(*layer.band);
    layer.frames = drawing.BoxesOf(inside);
    for (ElementReference found : inside) {
        // When the limit is reached, the band and the frames remain; only the lines are gone.
        if (found.kind == ElementKind::join && !addLines(layer, *drawing.FindJoin(found.id), {})) return;
    }
}

void StructureMouse::MoveOnTop(Layer& layer, const DrawingBox& visible) const {
    // The same limit applies in MoveElements, so the frames show where the elements will really
    // end up.
    DrawingPoint distance = limitedMove(drawing, moved, Distance());
    for (const DrawingBox& box : drawing.BoxesOf(moved)) {
        if (box.MovedBy(distance).Meets(visible)) layer.frames.push_back(box.MovedBy(distance));
    }
    for (const JoinShape& join : drawing.Joins()) {
        if (!join.Box().MovedBy(distance).Meets(visible)) continue;
        // A join is moved as a whole only if both of its tables are. One with a table that stays
        // would get another route, so it isn't shown.
        bool isCarried = std::ranges::all_of(join.ends, [&](const JoinShape::End& end) {
            return moved.contains({ElementKind::table, drawing.Tables()[end.table].id});
        });
        if (isCarried && !addLines(layer, join, distance)) return;
    }
}

StructureMouse::Layer StructureMouse::OnTop(const DrawingBox& visible) const {
    Layer layer;
    // This comes before the test for a movement because the pressed column is marked at once.
    if (drag == Drag::link) LinkOnTop(layer);
    if (!IsMoved()) return layer;
    if (drag == Drag::band) BandOnTop(layer);
    if (drag == Drag::move) MoveOnTop(layer, visible);
    if (drag == Drag::resize)
        layer.frames.push_back(drawing.FindTable(element->id)->BoxWithRows(ResizedRows()));
    if (drag == Drag::route) layer.lines = RoutedJoin().Lines();
    return layer;
}
