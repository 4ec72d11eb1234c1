/*
 * Keeps the drawn shapes of a universe's tables, joins and notes, and finds what lies at a point
 * or in a box. Shapes refer to each other by index: a join end holds the place of its table in
 * tables, and a table lists the places of the joins at its title and columns, so both vectors keep
 * their order until the next Rebuild. Refresh compares snapshots and reshapes single elements
 * where that is enough; otherwise Rebuild loads tables, joins and notes, gives places to tables
 * without one and routes the joins last. The selection isn't kept here but read from the universe.
 */
#include "designeragent/structure/structure_drawing.h"

#include <algorithm>
#include <memory>
#include <numeric>
#include <sstream>
#include <utility>

#include "designeragent/document/window_placement.h"
#include "designeragent/structure/arrangement.h"

using reporting::ElementId;
using reporting::ElementKind;
using reporting::ElementReference;

// The universe and the settings are held by reference and must outlive the drawing. The kept text
// consists of pairs of table id and first column, as FirstColumnsText writes them: "12 3 40 5 "
// scrolls table 12 to 3 and table 40 to 5. It has to be read before Rebuild, because ShapeOf
// applies it to each new table shape.
StructureDrawing::StructureDrawing(const reporting::Universe& shownUniverse,
                                   const DesignerSettings& drawingSettings, TextWidth textWidth)
    : universe(shownUniverse), settings(drawingSettings), widths(std::move(textWidth)) {
    const auto kept = universe.view.find(int(UniverseView::firstColumns));
    std::istringstream text(kept == universe.view.end() ? "" : kept->second);
    ElementId id = 0;
    for (int first = 0; text >> id >> first;) firstColumns[id] = first;
    Rebuild();
}

// ---- What the universe has

void StructureDrawing::Refresh() {
    // Tables are updated before joins, since routes are computed from the table shapes. If either
    // step gives up halfway, the shapes it has already touched don't matter, because Rebuild
    // replaces them all.
    reporting::UniverseSnapshot present = universe.TakeSnapshot();
    bool looksSame = settings == drawnSettings && present.definition == drawn.definition;
    if (!looksSame || !UpdateTables(present) || !UpdateJoins(present)) return Rebuild();
    if (present.notes != drawn.notes) LoadNotes();
    drawn = std::move(present);
    // Proposed joins have no snapshot to compare, and their tables may just have moved, so they
    // are routed again each time.
    RouteProposedJoins();
}

void StructureDrawing::Rebuild() {
    // This comparison needs the former settings, so it must come before drawnSettings is
    // overwritten.
    if (settings.gridUnit != drawnSettings.gridUnit) widths.Forget();
    drawn = universe.TakeSnapshot();
    drawnSettings = settings;
    LoadTables();
    LoadJoins();
    LoadNotes();
    // Places come after the notes, because Bounds counts them when it looks for free space, and
    // before the routes, which depend on where the tables end up.
    PlaceTables();
    for (JoinShape& join : joins) join.Update(tables, settings);
    RouteProposedJoins();
}

// The elements whose values have changed. Nothing: elements were added or removed, or a change affects more
// than the element's own shape.
template <class Values, class Test>
static std::optional<std::vector<ElementId>> changedLooks(const reporting::ElementState<Values>& former,
                                                          const reporting::ElementState<Values>& present,
                                                          Test differOnlyInLooks) {
    std::unordered_map<ElementId, std::shared_ptr<const Values>> known;
    // Former values wait here until the present state claims them. What is left at the end belongs
    // to elements that were removed.
    former.ForEachApartFrom(present, [&](const auto& entry) { known.insert(entry); });
    std::vector<ElementId> changed;
    bool isMore = false;
    present.ForEachApartFrom(former, [&](const auto& entry) {
        auto before = known.find(entry.first);
        // An id without a former value was added. From then on the remaining entries are skipped,
        // as the answer is already nothing.
        isMore = isMore || before == known.end();
        if (isMore) return;
        // This compares the pointers: values shared by both states count as unchanged without a
        // look inside.
        if (before->second != entry.second) {
            changed.push_back(entry.first);
            isMore = !differOnlyInLooks(*before->second, *entry.second);
        }
        known.erase(before);
    });
    return isMore || !known.empty() ? std::nullopt : std::optional(std::move(changed));
}

bool StructureDrawing::UpdateTables(const reporting::UniverseSnapshot& present) {
    if (present.tables == drawn.tables) return true;
    auto changed = changedLooks(*drawn.tables, *present.tables,
                                [](reporting::TableValues before, const reporting::TableValues& now) {
                                    // The former values are a copy, so the drawing values and the
                                    // row count can be replaced by the present ones. If the two
                                    // still differ, something else has changed, such as the
                                    // columns, and the joins may have to end elsewhere.
                                    before.TakeDrawing(now);
                                    before.rowCount = now.rowCount;
                                    return before == now;
                                });
    if (!changed) return false;
    std::vector<std::size_t> touched;
    for (ElementId id : *changed) {
        TableShape& table = tables[tablePlaces.at(id)];
        TableShape shape = ShapeOf(*universe.Tables().Find(id));
        // A fresh shape knows no joins. The former lists still fit, because neither the columns
        // nor the places in joins have changed.
        shape.joinsAtColumn = std::move(table.joinsAtColumn);
        shape.joinsAtTitle = std::move(table.joinsAtTitle);
        // A table that has lost its place needs PlaceTables, which only Rebuild calls. Its join
        // lists have been moved away by now, but LoadTables and LoadJoins make new ones.
        if (!shape.isPlaced) return false;
        table = std::move(shape);
        touched.push_back(tablePlaces.at(id));
    }
    // Joins wait until all changed tables have their new shapes, as one join may connect two of
    // them.
    UpdateJoinsOf(touched);
    return true;
}

// Routes the joins at these tables again. The arguments are places in tables, not ids.
void StructureDrawing::UpdateJoinsOf(const std::vector<std::size_t>& movedTables) {
    std::vector<std::size_t> touched;
    for (std::size_t table : movedTables) {
        touched.insert(touched.end(), tables[table].joinsAtTitle.begin(), tables[table].joinsAtTitle.end());
        for (const std::vector<std::size_t>& atColumn : tables[table].joinsAtColumn)
            touched.insert(touched.end(), atColumn.begin(), atColumn.end());
    }
    // A join between two moved tables, or one with several columns, is collected more than once.
    // Sorting brings the repeats together so that each join is routed once: 4, 1, 4 becomes 1, 4.
    std::ranges::sort(touched);
    touched.erase(std::unique(touched.begin(), touched.end()), touched.end());
    for (std::size_t join : touched) joins[join].Update(tables, settings);
}

// The table must be drawn, otherwise at() throws.
void StructureDrawing::ScrollTable(ElementId id, int firstColumn) {
    TableShape& table = tables[tablePlaces.at(id)];
    table.ScrollTo(firstColumn);
    // What the shape reports after scrolling is kept, not the wish, so a later ShapeOf starts from
    // the row that was really shown.
    firstColumns[id] = table.FirstRow();
    UpdateJoinsOf({tablePlaces.at(id)});
}

// Writes the pairs that the constructor reads. Tables at their first row are left out, and so are
// removed tables, even if firstColumns still has an entry for them.
std::string StructureDrawing::FirstColumnsText() const {
    std::ostringstream text;
    for (const TableShape& table : tables)
        if (table.FirstRow() > 0) text << table.id << ' ' << table.FirstRow() << ' ';
    return text.str();
}

bool StructureDrawing::UpdateJoins(const reporting::UniverseSnapshot& present) {
    if (present.joins == drawn.joins) return true;
    auto changed = changedLooks(*drawn.joins, *present.joins,
                                [](const reporting::JoinValues& before, const reporting::JoinValues& now) {
                                    // With the same ends a join stays in the same lists of its
                                    // tables, so its shape can be replaced alone. Other ends would
                                    // leave wrong entries in joinsAtColumn and joinsAtTitle.
                                    return before.ends == now.ends;
                                });
    if (!changed) return false;
    for (ElementId id : *changed) {
        auto place = joinPlaces.find(id);
        if (place == joinPlaces.end()) continue;  // one of its tables is missing
        const reporting::Join& join = *universe.Joins().Find(id);
        JoinShape& shape = joins[place->second];
        // There is a shape to take: the ends are the same as when the join was loaded, and
        // UpdateTables has already made sure that no table was added or removed.
        shape = *ShapeOf(*join);
        // ShapeOf works from the values alone, which it also gets for proposals, so the id and the
        // ownership have to be added here as in LoadJoins.
        shape.id = id;
        shape.isOwn = join.IsOwn();
        shape.Update(tables, settings);
    }
    return true;
}

TableShape StructureDrawing::ShapeOf(const reporting::Table& table) {
    TableShape shape(universe, table, settings, widths);
    // Without this a table would jump back to its first column whenever its shape is made anew.
    auto first = firstColumns.find(table.Id());
    if (first != firstColumns.end()) shape.ScrollTo(first->second);
    return shape;
}

void StructureDrawing::LoadTables() {
    tables.clear();
    tables.reserve(universe.Tables().Count());
    tablePlaces.clear();
    for (const reporting::Table* table : universe.Tables()) {
        // The size before push_back is the place that the new shape gets.
        tablePlaces[table->Id()] = tables.size();
        tables.push_back(ShapeOf(*table));
    }
}

// The tables must have been loaded just before: ShapeOf looks up their places, and their join
// lists must still be empty or joins would be entered twice.
void StructureDrawing::LoadJoins() {
    joins.clear();
    joins.reserve(universe.Joins().Count());
    joinPlaces.clear();
    for (const reporting::Join* join : universe.Joins()) {
        std::optional<JoinShape> shape = ShapeOf(**join);
        // A join without a shape gets no place either, so joins can be shorter than the universe's
        // list and FindJoin gives null for it.
        if (!shape) continue;
        shape->id = join->Id();
        shape->isOwn = join->IsOwn();
        // The tables must learn of the join before it is added, while joins.size() is still its
        // future place. A join of two columns is entered once for each of them at either end.
        for (const JoinShape::End& end : shape->ends) {
            TableShape& table = tables[end.table];
            for (int column : end.columns)
                (column < 0 ? table.joinsAtTitle : table.joinsAtColumn[std::size_t(column)])
                    .push_back(joins.size());
        }
        joinPlaces[join->Id()] = joins.size();
        joins.push_back(std::move(*shape));
    }
}

void StructureDrawing::LoadNotes() {
    notes.clear();
    for (const reporting::Note* note : universe.Notes())
        notes.emplace_back(*note, int(settings.gridUnit), widths.Measure());
}

int StructureDrawing::PlaceOfColumn(const TableShape& table, const std::string& name) const {
    // The exact name goes first, so that of two columns which the universe takes for the same name
    // the right one is found.
    auto found = std::ranges::find(table.columns, name, &reporting::TableColumn::name);
    if (found == table.columns.end()) {
        found = std::ranges::find_if(table.columns, [&](const reporting::TableColumn& column) {
            return universe.IsSameName(column.name, name);
        });
    }
    return found == table.columns.end() ? -1 : int(found - table.columns.begin());
}

// A join of a missing column ends at the table's title.
std::optional<JoinShape> StructureDrawing::ShapeOf(const reporting::JoinValues& join) const {
    JoinShape shape;
    shape.isDotted = join.isDotted;
    shape.cardinality = join.cardinality;
    shape.optionalEnd = join.optionalEnd;
    int unit = int(settings.gridUnit);
    shape.isRouted = join.handle.has_value();
    // The universe stores routes in grid units: with a unit of 8, a handle at 3, 5 is drawn at 24,
    // 40. Thus routes keep their form when the grid changes.
    if (shape.isRouted) shape.handle = {join.handle->x * unit, join.handle->y * unit};
    for (std::size_t end : {0, 1}) {
        // An end without a table borrows the table and columns of the first end, so both ends lie
        // at the same place. The side and the elbow are still its own.
        const reporting::JoinEnd& known = join.ends[end].table ? join.ends[end] : join.ends[0];
        auto place = tablePlaces.find(known.table);
        if (place == tablePlaces.end()) return std::nullopt;
        JoinShape::End& drawnEnd = shape.ends[end];
        drawnEnd.table = place->second;
        drawnEnd.leavesLeft = join.leavesLeft[end];
        drawnEnd.elbow = join.elbows[end] * unit;
        for (const std::string& name : known.columns)
            drawnEnd.columns.push_back(PlaceOfColumn(tables[drawnEnd.table], name));
        // An end without columns has no row or title to start from, so such a join isn't drawn.
        if (drawnEnd.columns.empty()) return std::nullopt;
    }
    return shape;
}

// ---- Proposals

void StructureDrawing::Propose(std::vector<reporting::JoinValues> proposals) {
    // The values are kept besides the shapes, because places in tables change with a Rebuild and
    // the shapes must then be made again.
    proposed = std::move(proposals);
    RouteProposedJoins();
}

void StructureDrawing::RouteProposedJoins() {
    proposedJoins.clear();
    for (const reporting::JoinValues& join : proposed) {
        std::optional<JoinShape> shape = ShapeOf(join);
        // The proposal stays in proposed and gets its shape as soon as its table is there.
        if (!shape) continue;
        shape->Update(tables, settings);
        proposedJoins.push_back(std::move(*shape));
    }
}

void StructureDrawing::PlaceTables() {
    int unit = int(settings.gridUnit);
    // If at least one table has a place, the others go into rows that start two grid units below
    // everything drawn: with a unit of 10 and a snapped bottom of 200, at 220.
    if (std::ranges::none_of(tables, &TableShape::isPlaced))
        arrangeTables(tables, joins, unit);
    else
        placeInRows(tables, snapped(Bounds().bottom, unit) + 2 * unit, unit);
}

reporting::GridPoint distanceOfLinked(const reporting::Universe& universe) {
    // A temporary drawing with default settings and a text measure of 0 gives the height, so the
    // result needs no font and doesn't depend on the user's settings. The division turns it into
    // grid units: a bottom of 240 with a unit of 12 gives 20.
    const DesignerSettings settings;
    const StructureDrawing drawing(universe, settings, [](std::string_view) { return 0; });
    return {0, drawing.Bounds().bottom / int(settings.gridUnit)};
}

// ---- What is where

DrawingBox StructureDrawing::Bounds() const {
    DrawingBox bounds;
    // The box with the count is used here, whereas Box serves for hits and frames. Proposed joins
    // don't add to the bounds.
    for (const TableShape& table : tables) bounds = bounds.With(table.BoxWithCount());
    for (const NoteShape& note : notes) bounds = bounds.With(note.Box());
    for (const JoinShape& join : joins) bounds = bounds.With(join.Box());
    return bounds;
}

bool StructureDrawing::HasSelection() const {
    // Contexts can be selected too but have no shape, so a selection of contexts alone doesn't
    // count.
    return std::ranges::any_of(universe.Selected(), [](ElementReference element) {
        return element.kind == ElementKind::table || element.kind == ElementKind::join ||
               element.kind == ElementKind::note;
    });
}

std::vector<DrawingBox> StructureDrawing::BoxesOf(const reporting::Selection& elements) const {
    std::vector<DrawingBox> boxes;
    for (ElementReference element : elements) {
        // Elements of other kinds and those without a shape are skipped, so the result can be
        // shorter than the selection and doesn't tell which box belongs to which element.
        const TableShape* table = element.kind == ElementKind::table ? FindTable(element.id) : nullptr;
        const NoteShape* note = element.kind == ElementKind::note ? FindNote(element.id) : nullptr;
        if (table) boxes.push_back(table->Box());
        if (note) boxes.push_back(note->Box());
    }
    return boxes;
}

std::optional<DrawingBox> StructureDrawing::BoxAround(const reporting::Selection& elements) const {
    std::vector<DrawingBox> boxes = BoxesOf(elements);
    for (ElementReference element : elements) {
        const JoinShape* join = element.kind == ElementKind::join ? FindJoin(element.id) : nullptr;
        if (!join) continue;
        for (const JoinShape::End& end : join->ends) boxes.push_back(tables[end.table].Box());
    }
    if (boxes.empty()) return std::nullopt;
    // The sum starts with the first box and not with an empty one, so that no point outside the
    // elements gets into the result.
    return std::accumulate(boxes.begin() + 1, boxes.end(), boxes.front(),
                           [](const DrawingBox& one, const DrawingBox& other) { return one.With(other); });
}

// The pointer leads into tables, so it must not be kept beyond a Refresh that may rebuild them.
const TableShape* StructureDrawing::FindTable(ElementId id) const {
    auto found = tablePlaces.find(id);
    return found == tablePlaces.end() ? nullptr : &tables[found->second];
}

const JoinShape* StructureDrawing::FindJoin(ElementId id) const {
    auto found = joinPlaces.find(id);
    return found == joinPlaces.end() ? nullptr : &joins[found->second];
}

const NoteShape* StructureDrawing::FindNote(ElementId id) const {
    auto found = std::ranges::find(notes, id, &NoteShape::id);
    return found == notes.end() ? nullptr : &*found;
}

// Shapes are searched from the last to the first. The first hit is remembered, but the search goes
// on for a selected one: if B lies over A and only A is selected, A is returned. A selected note
// is likewise found under a table that isn't selected.
std::optional<ElementReference> StructureDrawing::ElementAt(DrawingPoint point) const {
    std::optional<ElementReference> uppermost;
    auto isSelectedOne = [&](ElementReference element) {
        if (!uppermost) uppermost = element;
        return IsSelected(element);
    };
    for (auto table = tables.rbegin(); table != tables.rend(); ++table) {
        ElementReference element{ElementKind::table, table->id};
        if (table->Box().Contains(point) && isSelectedOne(element)) return element;
    }
    for (auto note = notes.rbegin(); note != notes.rend(); ++note) {
        ElementReference element{ElementKind::note, note->id};
        if (note->Box().Contains(point) && isSelectedOne(element)) return element;
    }
    if (uppermost) return uppermost;  // it hides the joins behind it
    for (auto join = joins.rbegin(); join != joins.rend(); ++join) {
        ElementReference element{ElementKind::join, join->id};
        if (join->IsNear(point, int(settings.gridUnit)) && isSelectedOne(element)) return element;
    }
    return uppermost;
}

// Only what has a shape is included: no contexts, and no joins whose table is missing.
reporting::Selection StructureDrawing::AllElements() const {
    reporting::Selection all;
    for (const TableShape& table : tables) all.insert({ElementKind::table, table.id});
    for (const JoinShape& join : joins) all.insert({ElementKind::join, join.id});
    for (const NoteShape& note : notes) all.insert({ElementKind::note, note.id});
    return all;
}

reporting::Selection StructureDrawing::ElementsIn(const DrawingBox& box) const {
    reporting::Selection found;
    auto take = [&](ElementKind kind, const auto& shapes) {
        for (const auto& shape : shapes) {
            // For a join this is the centre of its surrounding box, which needn't lie on its line.
            if (box.Contains(shape.Box().Centre())) found.insert({kind, shape.id});
        }
    };
    take(ElementKind::table, tables);
    take(ElementKind::join, joins);
    take(ElementKind::note, notes);
    return found;
}
