#pragma once

#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "designeragent/structure/structure_caret.h"

struct ColumnReference {
    reporting::ElementId table = 0;
    int column = 0;

    bool operator==(const ColumnReference&) const = default;
};

// The ends of a line that a user has drawn: two columns to join, or a join and a further column for it.
struct DrawnLink {
    std::optional<ColumnReference> from, to;
    reporting::ElementId join = 0;     // 0: two columns
    std::array<bool, 2> leavesLeft{};  // whether each end is in the left half of its table
};

// Mouse actions in the drawing, from the press of the button to its release: selecting, moving, resizing,
// joining columns and selecting text. Keys can move and resize the selection as well.
class StructureMouse {
public:
    StructureMouse(UniverseDocument& changedDocument, const StructureDrawing& shownDrawing,
                   const DesignerSettings& drawingSettings, StructureCaret& textCaret)
        : document(changedDocument), drawing(shownDrawing), settings(drawingSettings), caret(textCaret) {}

    struct Keys {
        bool switches = false;  // Ctrl: a click selects an element, or deselects it
        bool adds = false;      // Shift: a click adds an element to the selection
    };
    void Press(DrawingPoint point, Keys keys);
    void MoveTo(DrawingPoint point);
    // Returns the line that was drawn, whose ends the caller joins.
    std::optional<DrawnLink> Release();
    void Cancel() { drag = Drag::none; }

    // Moves by the keyboard, in grid units and rows. If only a join is selected, its vertical part beside the
    // first or the second table moves. All moves until EndKeys are one command.
    void MoveSelected(DrawingPoint units, bool isBesideSecond = false);
    void ResizeSelected(int rows);
    void EndKeys() { isKeyHeld = isFurtherKey = false; }

    bool IsPressed() const { return drag != Drag::none; }
    bool IsMoved() const { return IsPressed() && current != pressed; }
    bool MovesElements() const { return drag == Drag::move; }
    DrawingPoint Pressed() const { return pressed; }  // where the button was pressed last
    DrawingPoint Current() const { return current; }
    std::optional<ColumnReference> ColumnAt(DrawingPoint point) const;

    enum class Pointer { usual, text, item, movable, upAndDown, leftAndRight, link };
    Pointer PointerAt(DrawingPoint point) const;

    // What is drawn above the shapes during a drag.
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
    JoinShape RoutedJoin() const;
    DrawingPoint Distance() const;  // in whole grid units
    int ResizedRows() const;
    std::optional<DrawnLink> Link() const;
    JoinShape JoinOf(const DrawnLink& link) const;
    void BandOnTop(Layer& layer) const;
    void LinkOnTop(Layer& layer) const;
    void MoveOnTop(Layer& layer, const DrawingBox& visible) const;
    struct LineEnd {
        DrawingPoint edge, outside;  // at the table, and a grid unit beside it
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
    bool isKeyHeld = false;     // the moves since EndKeys are one command
    bool isFurtherKey = false;  // the next move belongs to the last command
};
