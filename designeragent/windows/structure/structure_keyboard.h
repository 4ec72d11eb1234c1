#pragma once

#include "designeragent/structure/structure_mouse.h"

class ColumnScrollBar;
class QKeyEvent;
class StructureCanvas;

// Handles the keys of a drawing: typing at the caret, and commands for the selection.
class StructureKeyboard {
public:
    StructureKeyboard(StructureCanvas& shownCanvas, StructureMouse& canvasMouse,
                      ColumnScrollBar& scrolledColumns, UniverseDocument& changedDocument,
                      const DesignerSettings& drawingSettings);

    bool Press(QKeyEvent& event);  // false: the key isn't one of its own

    // True while Shift and the arrows drag from the free caret, as a pressed mouse button does.
    bool isDragging = false;

private:
    bool PressCaretKey(const QKeyEvent& event);
    bool TypeCharacter(const QKeyEvent& event);
    bool PressPageKey(const QKeyEvent& event);
    void PressArrow(DrawingPoint direction, const QKeyEvent& event);
    bool PressOtherKey(const QKeyEvent& event);
    void DragMouse(DrawingPoint direction);
    void SelectNext(bool backwards);
    void LeaveSelection(DrawingPoint direction);  // shows a free caret beside it
    void OpenSelected();
    void EditNote(reporting::ElementId id);

    StructureCanvas& canvas;
    const StructureDrawing& drawing;
    StructureCaret& caret;
    StructureMouse& mouse;
    ColumnScrollBar& columnBar;
    UniverseDocument& document;
    const DesignerSettings& settings;
};
