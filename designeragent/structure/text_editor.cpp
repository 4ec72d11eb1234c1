/*
 * Keeps a text, a caret and an anchor, and turns key moves, points and typed text into changes of
 * these three. Moves first work out a target index and then go through PutCaret, which also
 * decides whether the anchor follows. Both ways of deleting are an insertion of nothing over a
 * selection. Next and Previous step over whole UTF-8 characters, so that no index ends up inside
 * one. Lines aren't stored but found from the line breaks at each call.
 */
#include "designeragent/structure/text_editor.h"

#include <algorithm>
#include <utility>

#include "platform/character_kinds.h"

static constexpr std::size_t outside = std::string::npos;

static bool continuesCharacter(char byte) {
    // Bytes after the first of a UTF-8 character have the form 10xxxxxx.
    return (static_cast<unsigned char>(byte) & 0xC0) == 0x80;
}

TextEditor::TextEditor(std::string editedText, TextWidth textWidth)
    : text(std::move(editedText)), width(std::move(textWidth)) {}

void TextEditor::Replace(std::string other) {
    text = std::move(other);
    // The old index may be behind the end of the new text or inside one of its characters, so it
    // is moved back to a valid place. The selection is dropped.
    std::size_t place = std::min(caret, text.size());
    while (place > 0 && place < text.size() && continuesCharacter(text[place])) place--;
    PutCaret(place);
}

// ---- Places

std::size_t TextEditor::Next(std::size_t index) const {
    if (index < text.size()) index++;
    while (index < text.size() && continuesCharacter(text[index])) index++;
    return index;
}

std::size_t TextEditor::Previous(std::size_t index) const {
    if (index > 0) index--;
    while (index > 0 && continuesCharacter(text[index])) index--;
    return index;
}

std::size_t TextEditor::LineStart(std::size_t index) const {
    // A line break belongs to the line it ends: in "ab\ncd", index 2 gives 0 and index 3 gives 3.
    // Index 0 is handled apart, since index - 1 would wrap around.
    std::size_t lineBreak = index == 0 ? outside : text.rfind('\n', index - 1);
    return lineBreak == outside ? 0 : lineBreak + 1;
}

std::size_t TextEditor::LineEnd(std::size_t index) const {
    // Without a further line break, find returns npos, the largest value, and the size of the text
    // is taken.
    return std::min(text.find('\n', index), text.size());
}

TextEditor::Place TextEditor::PlaceOf(std::size_t index) const {
    std::size_t start = LineStart(index);
    auto lines = std::count(text.begin(), text.begin() + std::ptrdiff_t(start), '\n');
    return {width(std::string_view(text).substr(start, index - start)), int(lines)};
}

std::size_t TextEditor::IndexAt(Place place) const {
    std::size_t start = 0;
    // A line below the last one gives the last line, and a negative one gives the first.
    for (int line = 0; line < place.line && LineEnd(start) < text.size(); line++) start = LineEnd(start) + 1;
    std::size_t end = LineEnd(start);
    auto widthTo = [&](std::size_t index) {
        return width(std::string_view(text).substr(start, index - start));
    };
    std::size_t from = start, to = end;  // the last character that begins left of the place
    while (from < to) {
        std::size_t middle = from + (to - from + 1) / 2;
        while (middle > from && middle < text.size() && continuesCharacter(text[middle])) middle--;
        // If stepping back to the beginning of a character ended at from, the next character is
        // tried, so that the range shrinks in each round.
        if (middle == from) middle = Next(from);
        if (widthTo(middle) <= place.x) {
            from = middle;
        } else {
            to = Previous(middle);
        }
    }
    std::size_t next = Next(from);
    // With characters 10 wide, x 14 gives index 1 and 16 gives 2, while the exact middle, 15,
    // stays at 1. At the end of the line, next would already be on the following line, hence the
    // check of from.
    bool isNearerToNext = from < end && place.x - widthTo(from) > widthTo(next) - place.x;
    return isNearerToNext ? next : from;
}

// ---- Caret

void TextEditor::PutCaret(std::size_t index, bool extendsSelection) {
    caret = index;
    if (!extendsSelection) anchor = index;
}

bool TextEditor::IsWordAt(std::size_t index) const {
    if (index >= text.size()) return false;
    char byte = text[index];
    // All characters beyond ASCII count as parts of words.
    return platform::isLetter(byte) || byte == '_' || (byte & 0x80);
}

bool TextEditor::IsWordStart(std::size_t index) const {
    return IsWordAt(index) && (index == 0 || !IsWordAt(Previous(index)));
}

void TextEditor::SelectWord() {
    // Goes back to the closest beginning of a word, so a caret in the space behind a word selects
    // that word. Without one, it stops at 0.
    std::size_t start = caret, end;
    while (start > 0 && !IsWordStart(start)) start = Previous(start);
    for (end = start; IsWordAt(end);) end = Next(end);
    anchor = start;
    caret = end;
}

void TextEditor::SelectAll() {
    anchor = 0;
    caret = text.size();
}

std::size_t TextEditor::LineAway(int lines) const {
    auto [x, line] = PlaceOf(caret);
    auto last = std::count(text.begin(), text.end(), '\n');
    // Checked here because IndexAt would settle for the first or last line instead of reporting
    // that there is none.
    return line + lines < 0 || line + lines > last ? outside : IndexAt({x, line + lines});
}

std::size_t TextEditor::Target(CaretMove move, bool crossesLines) const {
    std::size_t index = caret;
    switch (move) {
        case CaretMove::left:
            if (caret == 0) return outside;
            return caret == LineStart(caret) && !crossesLines ? outside : Previous(caret);
        case CaretMove::right:
            if (caret == text.size()) return outside;
            return text[caret] == '\n' && !crossesLines ? outside : Next(caret);
        case CaretMove::wordLeft:
            if (caret == 0) return outside;
            // Steps before it tests, so that a caret already at the beginning of a word leaves it.
            // Unlike single steps, moves by words cross line breaks in any case.
            do index = Previous(index);
            while (index > 0 && !IsWordStart(index));
            return index;
        case CaretMove::wordRight:
            if (caret == text.size()) return outside;
            do index = Next(index);
            while (index < text.size() && !IsWordStart(index));
            return index;
        case CaretMove::up: return LineAway(-1);
        case CaretMove::down: return LineAway(1);
        case CaretMove::lineStart: return LineStart(caret);
        case CaretMove::lineEnd: return LineEnd(caret);
    }
    return caret;
}

bool TextEditor::Move(CaretMove move, bool extendsSelection) {
    // Only an extended selection lets left and right cross a line break: in "ab\ncd" with the
    // caret at 2, a plain move right returns false, an extending one goes to 3. While extending,
    // the result is true even if the caret can't move.
    std::size_t index = Target(move, extendsSelection);
    if (index != outside) PutCaret(index, extendsSelection);
    return index != outside || extendsSelection;
}

// ---- Text

void TextEditor::Insert(std::string_view typed) {
    std::size_t start = SelectionStart();
    text.replace(start, SelectionEnd() - start, typed);
    PutCaret(start + typed.size());
}

void TextEditor::DeleteNext() {
    // Selects the next character for Insert to remove. At the end of the text Next returns the
    // caret itself, and nothing is deleted.
    if (!HasSelection()) anchor = Next(caret);
    Insert("");
}

void TextEditor::DeletePrevious() {
    if (!HasSelection()) anchor = Previous(caret);
    Insert("");
}
