#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "designeragent/structure/join_shape.h"
#include "designeragent/structure/note_shape.h"
#include "outside/mavik/universe/universe.h"

// The drawing of a universe's tables and joins. It is made anew after each change, and holds nothing that the
// universe doesn't: moves are written there.
class StructureDrawing {
public:
    StructureDrawing(const mavik::Universe& shownUniverse, const DesignerSettings& drawingSettings,
                     TextWidth textWidth);

    void Reload();  // after the universe or the settings have changed

    const std::vector<TableShape>& Tables() const { return tables; }
    const std::vector<JoinShape>& Joins() const { return joins; }
    const std::vector<NoteShape>& Notes() const { return notes; }
    // Joins that the universe doesn't have, or not yet.
    const std::vector<JoinShape>& ProposedJoins() const { return proposedJoins; }
    void Propose(std::vector<mavik::JoinValues> proposals);  // in place of the former ones
    DrawingBox Bounds() const;
    bool IsSelected(mavik::ElementReference element) const { return universe.Selected().contains(element); }

    bool HasSelection() const;
    std::vector<DrawingBox> SelectedBoxes() const;     // of tables and notes
    std::optional<DrawingBox> BoxOfSelection() const;  // that of a join reaches around both of its tables

    // The uppermost table, note or join at a point.
    std::optional<mavik::ElementReference> ElementAt(DrawingPoint point) const;
    mavik::Selection AllElements() const;
    mavik::Selection ElementsIn(const DrawingBox& box) const;
    const TableShape* FindTable(mavik::ElementId id) const;
    const NoteShape* FindNote(mavik::ElementId id) const;

    // How far the selected tables and notes may be moved together: none leaves the drawing.
    DrawingPoint LimitedMove(DrawingPoint wish) const;

    // These change the universe, inside a command.
    void MoveSelected(mavik::Universe& changed, DrawingPoint distance) const;  // in whole grid units
    void Arrange(mavik::Universe& changed);
    void StorePlaces(mavik::Universe& changed) const;  // that were only proposed so far

private:
    void LoadTables();
    void LoadJoins();
    void RouteProposedJoins();
    std::optional<JoinShape> ShapeOf(const mavik::JoinValues& join) const;

    const mavik::Universe& universe;
    const DesignerSettings& settings;
    TextWidth width;
    std::vector<TableShape> tables;
    std::vector<JoinShape> joins;
    std::vector<NoteShape> notes;
    std::vector<mavik::JoinValues> proposed;
    std::vector<JoinShape> proposedJoins;
    std::unordered_map<mavik::ElementId, std::size_t> tablePlaces;
};
