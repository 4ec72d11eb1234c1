#pragma once

#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "designeragent/structure/structure_caret.h"

// A column of a table.
struct ColumnReference {
    reporting::ElementId table = 0;
    int column = 0;

    bool operator==(const ColumnReference&) const = default;
};

// What a user has drawn a line between: two columns, or a join and a column that it shall compare as well.
struct DrawnLink {
    std::optional<ColumnReference> from, to;
    reporting::ElementId join = 0;     // 0: two columns
    std::array<bool, 2> leavesLeft{};  // the tables, where the line began and ended
};

// What the mouse does in the drawing, from the press of its button to the release: it selects, moves,
// resizes, links columns and marks text. The keyboard does the same from the caret.
class StructureMouse {
public:
    StructureMouse(UniverseDocument& changedDocument, const StructureDrawing& shownDrawing,
                   const DesignerSettings& drawingSettings, StructureCaret& textCaret)
        : document(changedDocument), drawing(shownDrawing), settings(drawingSettings), caret(textCaret) {}

    struct Keys {
        bool switches = false;  // Ctrl: what is clicked is selected or no longer selected
        bool adds = false;      // Shift
    };
    void Press(DrawingPoint point, Keys keys);
    void MoveTo(DrawingPoint point);
    // A link is left to the caller.
    std::optional<DrawnLink> Release();
    void Cancel() { drag = Drag::none; }

    // By the keyboard, in grid units and rows. A join that is selected alone moves its parts: the vertical
    // one beside its first or its second table. What is done until EndKeys is one command.
    void MoveSelected(DrawingPoint units, bool isBesideSecond = false);
    void ResizeSelected(int rows);
    void EndKeys() { isKeyHeld = isFurtherKey = false; }

    bool IsPressed() const { return drag != Drag::none; }
    bool IsMoved() const { return IsPressed() && current != pressed; }
    bool MovesElements() const { return drag == Drag::move; }
    DrawingPoint Pressed() const { return pressed; }  // by the last press
    DrawingPoint Current() const { return current; }
    std::optional<ColumnReference> ColumnAt(DrawingPoint point) const;

    enum class Pointer { usual, text, item, movable, upAndDown, leftAndRight, link };
    Pointer PointerAt(DrawingPoint point) const;

    // What lies above the drawing meanwhile.
    struct Layer {
        std::vector<DrawingBox> frames{};
        std::vector<std::vector<DrawingPoint>> lines{};
        std::vector<DrawingBox> columns{};  // that are being joined
        std::optional<DrawingBox> band{};
    };
    Layer OnTop(const DrawingBox& visible) const;

private:
    enum class Drag { none, click, band, move, resize, route, link, text };

    Drag DragOfTable(const TableShape& table) const;
    Drag DragOfJoin(const JoinShape& join) const;
    Drag DragOf(reporting::ElementReference element) const;
    bool IsOnlySelected(reporting::ElementReference element) const;
    void Change(const char* commandName, const std::function<void(reporting::Universe&)>& change);
    void Click();
    void SelectBand();
    void MoveElements(const reporting::Selection& elements, DrawingPoint wish);
    void Resize(reporting::ElementId table, int rows);
    void StoreRoute(const JoinShape& join);
    JoinShape LedJoin() const;
    DrawingPoint Distance() const;  // in whole grid units
    int ResizedRows() const;
    std::optional<DrawnLink> Link() const;
    JoinShape JoinOf(const DrawnLink& link) const;
    void BandOnTop(Layer& layer) const;
    void LinkOnTop(Layer& layer) const;
    void MoveOnTop(Layer& layer, const DrawingBox& visible) const;
    struct LineEnd {
        DrawingPoint edge, outside;  // of the table, and a grid unit before it
    };
    LineEnd EndBeside(ColumnReference column, DrawingPoint point) const;

    UniverseDocument& document;
    const StructureDrawing& drawing;
    const DesignerSettings& settings;
    StructureCaret& caret;
    Drag drag = Drag::none;
    Keys keys;
    DrawingPoint pressed, current;
    std::optional<reporting::ElementReference> element;  // that was pressed
    reporting::Selection moved;
    bool isKeyHeld = false;     // Shift
    bool isFurtherKey = false;  // what it does belongs to the last command
};
