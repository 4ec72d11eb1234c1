#pragma once

#include "designeragent/structure/structure_mouse.h"

class ColumnScrollBar;
class QKeyEvent;
class StructureCanvas;

// What the keyboard does in a view of the drawing: it types at the caret, and works on what is selected.
class StructureKeyboard {
public:
    StructureKeyboard(StructureCanvas& shownCanvas, StructureMouse& ledMouse,
                      ColumnScrollBar& scrolledColumns, UniverseDocument& changedDocument,
                      const DesignerSettings& drawingSettings);

    bool Press(const QKeyEvent& event);  // false: the key isn't one of its own
    bool leadsMouse = false;             // from the free caret, as long as Shift is pressed

private:
    bool PressCaretKey(const QKeyEvent& event);
    bool PressLetter(const QKeyEvent& event);
    bool PressPageKey(const QKeyEvent& event);
    void PressArrow(DrawingPoint direction, const QKeyEvent& event);
    bool PressOtherKey(const QKeyEvent& event);
    void LeadMouse(DrawingPoint direction);
    void SelectNext(bool backwards);
    void LeaveSelection(DrawingPoint direction);  // with a free caret beside it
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
