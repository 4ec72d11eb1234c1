#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "designeragent/structure/join_shape.h"
#include "designeragent/structure/note_shape.h"
#include "designeragent/structure/text_widths.h"
#include "reporting/universe/universe.h"

// The drawing of a universe's tables and joins. After each change it builds anew what the change touched. It
// holds nothing that the universe doesn't: drawing_changes.h writes moves there. Tables without a place are
// put below the others, or all are arranged where none has one.
class StructureDrawing {
public:
    StructureDrawing(const reporting::Universe& shownUniverse, const DesignerSettings& drawingSettings,
                     TextWidth textWidth);

    void Reload();  // after the universe or the settings have changed

    const DesignerSettings& Settings() const { return settings; }
    const std::vector<TableShape>& Tables() const { return tables; }
    const std::vector<JoinShape>& Joins() const { return joins; }
    const std::vector<NoteShape>& Notes() const { return notes; }
    // Joins that the universe doesn't have, or not yet.
    const std::vector<JoinShape>& ProposedJoins() const { return proposedJoins; }
    void Propose(std::vector<reporting::JoinValues> proposals);  // in place of the former ones
    DrawingBox Bounds() const;
    bool IsSelected(reporting::ElementReference element) const {
        return universe.Selected().contains(element);
    }

    const reporting::Selection& Selected() const { return universe.Selected(); }
    bool HasSelection() const;
    std::vector<DrawingBox> BoxesOf(const reporting::Selection& elements) const;  // of the tables and notes
    // That of a join reaches around both of its tables. Nothing: none of the elements is drawn.
    std::optional<DrawingBox> BoxAround(const reporting::Selection& elements) const;
    std::optional<DrawingBox> BoxOfSelection() const { return BoxAround(universe.Selected()); }

    // What is seen at a point: tables and notes lie above all joins, and what is selected above its like.
    std::optional<reporting::ElementReference> ElementAt(DrawingPoint point) const;
    reporting::Selection AllElements() const;
    reporting::Selection ElementsIn(const DrawingBox& box) const;  // with their centres
    const TableShape* FindTable(reporting::ElementId id) const;
    const JoinShape* FindJoin(reporting::ElementId id) const;
    const NoteShape* FindNote(reporting::ElementId id) const;

    std::optional<JoinShape> ShapeOf(const reporting::JoinValues& join) const;  // nothing: a table is missing

    // No change of the universe, which keeps the text, so that all drawings agree.
    void ScrollTable(reporting::ElementId id, int firstColumn);
    std::string FirstColumnsText() const;

private:
    void ReloadAll();
    bool FollowTables(const reporting::UniverseSnapshot& present);
    bool FollowJoins(const reporting::UniverseSnapshot& present);
    void LoadTables();
    void LoadJoins();
    void LoadNotes();
    void PlaceTables();
    void RouteProposedJoins();
    int PlaceOfColumn(const TableShape& table, const std::string& name) const;  // -1: it is gone
    void FollowAt(const std::vector<std::size_t>& movedTables);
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

// How far the tables of a linked universe move to stand below those that are here.
reporting::GridPoint distanceOfLinked(const reporting::Universe& universe);
