#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "designeragent/structure/join_shape.h"
#include "designeragent/structure/note_shape.h"
#include "designeragent/structure/text_widths.h"
#include "reporting/universe/universe.h"

// The shapes of a universe's tables, joins and notes, as they are drawn. Moves are written to the universe
// (drawing_changes.h), from which Refresh updates the shapes. Tables without a place are put below the
// others; if no table has one, all are arranged.
class StructureDrawing {
public:
    StructureDrawing(const reporting::Universe& shownUniverse, const DesignerSettings& drawingSettings,
                     TextWidth textWidth);

    void Refresh();  // after the universe or the settings have changed

    const DesignerSettings& Settings() const { return settings; }
    const std::vector<TableShape>& Tables() const { return tables; }
    const std::vector<JoinShape>& Joins() const { return joins; }
    const std::vector<NoteShape>& Notes() const { return notes; }
    // Joins that the universe doesn't have yet.
    const std::vector<JoinShape>& ProposedJoins() const { return proposedJoins; }
    void Propose(std::vector<reporting::JoinValues> proposals);  // in place of the former ones
    DrawingBox Bounds() const;
    bool IsSelected(reporting::ElementReference element) const {
        return universe.Selected().contains(element);
    }

    const reporting::Selection& Selected() const { return universe.Selected(); }
    bool HasSelection() const;
    std::vector<DrawingBox> BoxesOf(const reporting::Selection& elements) const;  // of the tables and notes
    // The box around the elements, with both tables of each join. Nothing: no element is drawn.
    std::optional<DrawingBox> BoxAround(const reporting::Selection& elements) const;
    std::optional<DrawingBox> BoxOfSelection() const { return BoxAround(universe.Selected()); }

    // The uppermost element at a point. Tables and notes are above joins, selected elements above others of
    // their kind.
    std::optional<reporting::ElementReference> ElementAt(DrawingPoint point) const;
    reporting::Selection AllElements() const;
    reporting::Selection ElementsIn(const DrawingBox& box) const;  // whose centres are in the box
    const TableShape* FindTable(reporting::ElementId id) const;
    const JoinShape* FindJoin(reporting::ElementId id) const;
    const NoteShape* FindNote(reporting::ElementId id) const;

    std::optional<JoinShape> ShapeOf(const reporting::JoinValues& join) const;  // nothing: a table is missing

    // Scrolling a table doesn't change the universe. Universe::view keeps the text.
    void ScrollTable(reporting::ElementId id, int firstColumn);
    std::string FirstColumnsText() const;

private:
    void Rebuild();
    bool UpdateTables(const reporting::UniverseSnapshot& present);
    bool UpdateJoins(const reporting::UniverseSnapshot& present);
    void LoadTables();
    void LoadJoins();
    void LoadNotes();
    void PlaceTables();
    void RouteProposedJoins();
    int PlaceOfColumn(const TableShape& table, const std::string& name) const;  // -1: it is gone
    void UpdateJoinsOf(const std::vector<std::size_t>& movedTables);
    TableShape ShapeOf(const reporting::Table& table);

    const reporting::Universe& universe;
    const DesignerSettings& settings;
    TextWidths widths;
    std::unordered_map<reporting::ElementId, int> firstColumns;  // of tables that were scrolled
    std::vector<TableShape> tables;
    std::vector<JoinShape> joins;
    std::vector<NoteShape> notes;
    std::vector<reporting::JoinValues> proposed;
    std::vector<JoinShape> proposedJoins;
    std::unordered_map<reporting::ElementId, std::size_t> tablePlaces, joinPlaces;

    reporting::UniverseSnapshot drawn;
    DesignerSettings drawnSettings;
};

// The offset that puts the tables of a linked universe below the tables of this one.
reporting::GridPoint distanceOfLinked(const reporting::Universe& universe);
