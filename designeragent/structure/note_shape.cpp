/*
 * Measures a note's text line by line for its box, and turns a point of the drawing into a line
 * and an offset in that text.
 */
#include "designeragent/structure/note_shape.h"

#include <algorithm>

NoteShape::NoteShape(const reporting::Note& note, int unit, const TextWidth& textWidth)
    : id(note.Id()),
      isOwn(note.IsOwn()),
      x(note->place.x * unit),
      y(note->place.y * unit),
      text(note->text),
      gridUnit(unit),
      width(unit / 2),
      height(0) {
    // With `<=`, an empty text still has one line, and a final line break opens another.
    for (std::size_t start = 0; start <= text.size();) {
        std::size_t end = std::min(text.find('\n', start), text.size());
        width = std::max(width, textWidth(std::string_view(text).substr(start, end - start)));
        height += unit;
        start = end + 1;
    }
}

TextEditor::Place NoteShape::PlaceInText(DrawingPoint point) const {
    return {point.x - x, std::max(0, point.y - Box().top) / gridUnit};
}
