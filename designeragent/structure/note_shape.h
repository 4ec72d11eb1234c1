#pragma once

#include <string>

#include "designeragent/structure/drawing_geometry.h"
#include "designeragent/structure/text_editor.h"
#include "reporting/universe/universe.h"

// A text that stands on its own in the drawing. Each of its lines is a grid unit high.
class NoteShape {
public:
    NoteShape(const reporting::Note& note, int unit, const TextWidth& textWidth);

    reporting::ElementId id;
    bool isOwn;
    int x, y;  // the left end of the first line, halfway up
    std::string text;

    DrawingBox Box() const { return {x, y - gridUnit / 2, x + width, y - gridUnit / 2 + height}; }
    TextEditor::Place PlaceInText(DrawingPoint point) const;

private:
    int gridUnit;
    int width, height;
};
