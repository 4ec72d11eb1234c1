#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "editor/text/text_position.h"

// The marks of a line. The highest bit decides its colour.
enum TextMark : std::uint8_t {
    valueMark = 0x01,
    breakpointMark = 0x02,
    errorMark = 0x04,
};

struct TextLine {
    std::string text;       // code page 1252, without line ends
    std::uint32_t tag = 0;  // 0: none
    std::uint8_t marks = 0;
};

// The lines of a text. There is always at least one. Offsets count every character and two for each line end.
class TextLines {
public:
    TextLines();

    std::size_t Count() const { return lines.size(); }
    const TextLine& operator[](std::size_t line) const { return lines[line]; }
    std::size_t LongestLine() const { return lengths.rbegin()->first; }  // in shown columns
    std::size_t Length() const { return OffsetOf(End()); }
    TextPosition End() const { return {lines.size() - 1, lines.back().text.size()}; }
    TextPosition Clamped(TextPosition position) const;  // the nearest position in the text

    std::string TextIn(TextRange range, std::string_view lineEnd = "\r\n") const;
    std::size_t OffsetOf(TextPosition position) const;
    std::vector<std::string> Texts() const;  // of all lines

    // Inserts a text that is divided into lines. Returns its end.
    TextPosition Insert(TextPosition position, std::vector<std::string> pieces);
    void Remove(TextRange range);

    void SetMarks(std::size_t line, std::uint8_t marks) { lines[line].marks = marks; }
    void ClearMarks(std::uint8_t marks);  // and all tags

    // The tag of a line finds it again after edits have moved it.
    void SetTag(std::size_t line, std::uint32_t tag) { lines[line].tag = tag; }
    std::optional<std::size_t> FindTag(std::uint32_t tag) const;
    TextPosition PositionAt(std::size_t offset) const;  // offsets beyond the text mean its end

private:
    void SetText(std::size_t line, std::string text);
    void CountLength(const std::string& text, int change);
    void ForgetStartsBehind(std::size_t line);
    const std::vector<std::size_t>& StartsUpTo(std::size_t line) const;

    std::vector<TextLine> lines;
    std::map<std::size_t, std::size_t> lengths;  // how many lines have each shown length
    mutable std::vector<std::size_t> starts;     // offsets of the first lines, computed on demand
};

// How many lines are equal at the start and at the end of two texts.
struct EqualLines {
    EqualLines(const TextLines& one, const TextLines& other);

    std::size_t atStart = 0, atEnd = 0;
};
