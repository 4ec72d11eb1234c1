#pragma once

#include <algorithm>
#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

using TextWidth = std::function<int(std::string_view text)>;

enum class CaretMove { left, right, up, down, wordLeft, wordRight, lineStart, lineEnd };

// A text of several lines with a caret. The selection reaches from the anchor to the caret. Indexes are in
// bytes of UTF-8, always at the beginning of a character.
class TextEditor {
public:
    TextEditor(std::string editedText, TextWidth textWidth);

    const std::string& Text() const { return text; }
    void Replace(std::string other);  // the caret keeps its index if the text is long enough

    std::size_t Caret() const { return caret; }
    std::size_t SelectionStart() const { return std::min(caret, anchor); }
    std::size_t SelectionEnd() const { return std::max(caret, anchor); }
    bool HasSelection() const { return caret != anchor; }
    std::string Selected() const { return text.substr(SelectionStart(), SelectionEnd() - SelectionStart()); }

    struct Place {
        int x;  // from the left edge of the text
        int line;
    };
    Place PlaceOf(std::size_t index) const;
    std::size_t IndexAt(Place place) const;  // of the nearest character

    void PutCaret(std::size_t index, bool extendsSelection = false);
    void SelectWord();
    void SelectAll();
    // False: the text ends in this direction, and the caret stays.
    bool Move(CaretMove move, bool extendsSelection);

    void Insert(std::string_view typed);  // in place of what is selected
    void DeleteNext();                    // or what is selected
    void DeletePrevious();

private:
    std::size_t Next(std::size_t index) const;
    std::size_t Previous(std::size_t index) const;
    std::size_t LineStart(std::size_t index) const;
    std::size_t LineEnd(std::size_t index) const;
    bool IsWordAt(std::size_t index) const;
    bool IsWordStart(std::size_t index) const;
    std::size_t Target(CaretMove move, bool crossesLines) const;  // npos: out of the text
    std::size_t LineAway(int lines) const;

    std::string text;
    TextWidth width;
    std::size_t caret = 0;
    std::size_t anchor = 0;
};
