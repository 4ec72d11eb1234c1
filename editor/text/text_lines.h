#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "editor/text/text_position.h"

// What an owner sees on a line; the highest bit decides its colour.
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
    std::size_t LongestLine() const { return lengths.rbegin()->first; }  // as it is shown
    std::size_t Length() const { return OffsetOf(End()); }
    TextPosition End() const { return {lines.size() - 1, lines.back().text.size()}; }
    TextPosition Limited(TextPosition position) const;  // the nearest place that exists

    std::string TextIn(TextRange range, std::string_view lineEnd = "\r\n") const;
    std::size_t OffsetOf(TextPosition position) const;
    std::vector<std::string> Texts() const;  // of all lines

    // Text as whole lines. Returns where it ends.
    TextPosition Insert(TextPosition position, std::vector<std::string> pieces);
    void Remove(TextRange range);

    void SetMarks(std::size_t line, std::uint8_t marks) { lines[line].marks = marks; }
    void ClearMarks(std::uint8_t marks);  // and all tags

    // By its tag an owner finds a line again, wherever edits have moved it.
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
    mutable std::vector<std::size_t> starts;     // offsets of the first lines, as far as they are known
};

// How many lines of two texts are equal.
struct EqualLines {
    EqualLines(const TextLines& one, const TextLines& other);

    std::size_t atStart = 0, atEnd = 0;
};
