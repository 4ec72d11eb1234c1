#include "designeragent/structure/structure_drawing.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <utility>

#include "designeragent/structure/arrangement.h"

using mavik::ElementKind;
using mavik::ElementReference;

StructureDrawing::StructureDrawing(const mavik::Universe& shownUniverse,
                                   const DesignerSettings& drawingSettings, TextWidth textWidth)
    : universe(shownUniverse), settings(drawingSettings), width(std::move(textWidth)) {
    Reload();
}

void StructureDrawing::Reload() {
    LoadTables();
    LoadJoins();
    int unit = int(settings.gridUnit);
    notes.clear();
    for (const mavik::Note* note : universe.Notes()) notes.emplace_back(*note, unit, width);
    bool hasPlaces = std::ranges::any_of(tables, &TableShape::isPlaced);
    // One new table must not throw the others' arrangement away.
    if (hasPlaces) {
        placeNewTables(tables, unit);
    } else {
        arrangeTables(tables, joins, unit);
    }
    for (JoinShape& join : joins) {
        const mavik::Join& known = *universe.Joins().Find(join.id);
        if (!known->handle) join.Reroute(tables, settings);
        join.Relayout(tables, settings);
    }
    RouteProposedJoins();
}

void StructureDrawing::Propose(std::vector<mavik::JoinValues> proposals) {
    proposed = std::move(proposals);
    RouteProposedJoins();
}

void StructureDrawing::RouteProposedJoins() {
    proposedJoins.clear();
    for (const mavik::JoinValues& join : proposed) {
        std::optional<JoinShape> shape = ShapeOf(join);
        if (!shape) continue;
        shape->Reroute(tables, settings);
        shape->Relayout(tables, settings);
        proposedJoins.push_back(std::move(*shape));
    }
}

void StructureDrawing::LoadTables() {
    tables.clear();
    tablePlaces.clear();
    for (const mavik::Table* table : universe.Tables()) {
        tablePlaces[table->Id()] = tables.size();
        tables.emplace_back(universe, *table, settings, width);
    }
}

void StructureDrawing::LoadJoins() {
    joins.clear();
    for (const mavik::Join* join : universe.Joins()) {
        std::optional<JoinShape> shape = ShapeOf(**join);
        if (!shape) continue;
        shape->id = join->Id();
        shape->isOwn = join->IsOwn();
        for (const JoinShape::End& end : shape->ends) {
            for (int column : end.columns)
                tables[end.table].joinsAtColumn[std::size_t(column)].push_back(joins.size());
        }
        joins.push_back(std::move(*shape));
    }
}

// Nothing: a table or column is missing.
std::optional<JoinShape> StructureDrawing::ShapeOf(const mavik::JoinValues& join) const {
    JoinShape shape;
    shape.isDotted = join.isDotted;
    shape.cardinality = join.cardinality;
    shape.optionalEnd = join.optionalEnd;
    int unit = int(settings.gridUnit);
    if (join.handle) shape.handle = {join.handle->x * unit, join.handle->y * unit};
    for (std::size_t end : {0, 1}) {
        const mavik::JoinEnd& known = join.ends[end];
        auto place = tablePlaces.find(known.table ? known.table : join.ends[0].table);
        if (place == tablePlaces.end()) return std::nullopt;
        JoinShape::End& drawn = shape.ends[end];
        drawn.table = place->second;
        drawn.leavesLeft = join.leavesLeft[end];
        drawn.elbow = join.elbows[end] * unit;
        const std::vector<mavik::TableColumn>& columns = tables[drawn.table].columns;
        const std::vector<std::string>& names = known.table ? known.columns : join.ends[0].columns;
        for (const std::string& name : names) {
            auto found = std::ranges::find_if(columns, [&](const mavik::TableColumn& column) {
                return universe.IsSameName(column.name, name);
            });
            if (found == columns.end()) return std::nullopt;
            drawn.columns.push_back(int(found - columns.begin()));
        }
        if (drawn.columns.empty()) return std::nullopt;
    }
    return shape;
}

DrawingBox StructureDrawing::Bounds() const {
    DrawingBox bounds;
    for (const TableShape& table : tables) bounds = bounds.With(table.Box());
    for (const NoteShape& note : notes) bounds = bounds.With(note.Box());
    for (const JoinShape& join : joins) {
        for (const auto& line : join.Lines(tables, settings)) {
            for (DrawingPoint point : line) bounds = bounds.With({point.x, point.y, point.x, point.y});
        }
    }
    return bounds;
}

bool StructureDrawing::HasSelection() const {
    return std::ranges::any_of(universe.Selected(), [](ElementReference element) {
        return element.kind == ElementKind::table || element.kind == ElementKind::join ||
               element.kind == ElementKind::note;
    });
}

std::vector<DrawingBox> StructureDrawing::SelectedBoxes() const {
    std::vector<DrawingBox> boxes;
    for (const TableShape& table : tables) {
        if (IsSelected({ElementKind::table, table.id})) boxes.push_back(table.Box());
    }
    for (const NoteShape& note : notes) {
        if (IsSelected({ElementKind::note, note.id})) boxes.push_back(note.Box());
    }
    return boxes;
}

std::optional<DrawingBox> StructureDrawing::BoxOfSelection() const {
    std::vector<DrawingBox> boxes = SelectedBoxes();
    for (const JoinShape& join : joins) {
        if (!IsSelected({ElementKind::join, join.id})) continue;
        for (const JoinShape::End& end : join.ends) boxes.push_back(tables[end.table].Box());
    }
    if (boxes.empty()) return std::nullopt;
    return std::accumulate(boxes.begin() + 1, boxes.end(), boxes.front(),
                           [](const DrawingBox& one, const DrawingBox& other) { return one.With(other); });
}

const TableShape* StructureDrawing::FindTable(mavik::ElementId id) const {
    auto found = tablePlaces.find(id);
    return found == tablePlaces.end() ? nullptr : &tables[found->second];
}

const NoteShape* StructureDrawing::FindNote(mavik::ElementId id) const {
    auto found = std::ranges::find(notes, id, &NoteShape::id);
    return found == notes.end() ? nullptr : &*found;
}

std::optional<ElementReference> StructureDrawing::ElementAt(DrawingPoint point) const {
    for (auto table = tables.rbegin(); table != tables.rend(); ++table) {
        if (table->Box().Contains(point)) return ElementReference{ElementKind::table, table->id};
    }
    for (auto note = notes.rbegin(); note != notes.rend(); ++note) {
        if (note->Box().Contains(point)) return ElementReference{ElementKind::note, note->id};
    }
    for (const JoinShape& join : joins) {
        if (join.IsNear(point, tables, settings)) return ElementReference{ElementKind::join, join.id};
    }
    return std::nullopt;
}

mavik::Selection StructureDrawing::AllElements() const {
    mavik::Selection all;
    for (const TableShape& table : tables) all.insert({ElementKind::table, table.id});
    for (const JoinShape& join : joins) all.insert({ElementKind::join, join.id});
    for (const NoteShape& note : notes) all.insert({ElementKind::note, note.id});
    return all;
}

mavik::Selection StructureDrawing::ElementsIn(const DrawingBox& box) const {
    mavik::Selection found;
    for (const TableShape& table : tables) {
        if (table.Box().Meets(box)) found.insert({ElementKind::table, table.id});
    }
    for (const NoteShape& note : notes) {
        if (note.Box().Meets(box)) found.insert({ElementKind::note, note.id});
    }
    return found;
}

DrawingPoint StructureDrawing::LimitedMove(DrawingPoint wish) const {
    int unit = int(settings.gridUnit);
    DrawingPoint move{snapped(wish.x + unit / 2, unit), snapped(wish.y + unit / 2, unit)};
    int left = std::numeric_limits<int>::max(), top = left;
    for (const DrawingBox& box : SelectedBoxes()) {
        left = std::min(left, box.left);
        top = std::min(top, snapped(box.top + unit / 2, unit));
    }
    if (left == std::numeric_limits<int>::max()) return {};
    return {std::max(move.x, -left), std::max(move.y, -top)};
}

void StructureDrawing::MoveSelected(mavik::Universe& changed, DrawingPoint distance) const {
    int unit = int(settings.gridUnit);
    StorePlaces(changed);
    for (const TableShape& table : tables) {
        if (!IsSelected({ElementKind::table, table.id}) || !table.isOwn) continue;
        changed.Tables().Modify(table.id, [&](mavik::TableValues& values) {
            values.place->x += distance.x / unit;
            values.place->y += distance.y / unit;
        });
    }
    for (const NoteShape& note : notes) {
        if (!IsSelected({ElementKind::note, note.id}) || !note.isOwn) continue;
        changed.Notes().Modify(note.id, [&](mavik::NoteValues& values) {
            values.place.x += distance.x / unit;
            values.place.y += distance.y / unit;
        });
    }
}

void StructureDrawing::Arrange(mavik::Universe& changed) {
    arrangeTables(tables, joins, int(settings.gridUnit));
    StorePlaces(changed);
    for (const JoinShape& join : joins) {
        if (join.isOwn)
            changed.Joins().Modify(join.id, [](mavik::JoinValues& values) { values.handle.reset(); });
    }
}

// Places that were only proposed so far become part of the universe with the first change.
void StructureDrawing::StorePlaces(mavik::Universe& changed) const {
    int unit = int(settings.gridUnit);
    for (const TableShape& table : tables) {
        if (!table.isOwn) continue;
        changed.Tables().Modify(table.id, [&](mavik::TableValues& values) {
            values.place = mavik::GridPoint{table.x / unit, table.y / unit};
        });
    }
}
