/*
 * Writes export tables as one RTF document: a head with font and paper size, then for each table
 * its title, a heading row and the data rows. All text from outside passes through Escaped, so it
 * can't end a group or start a control word. The page is chosen once for the whole document, and
 * the cell widths follow from it.
 */
#include "outside/mavik/documents/exports/rtf_export.h"

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <string_view>

#include "platform/text.h"

namespace mavik {

namespace {

// Lengths are in twentieths of a point; the page is A4.
constexpr int shortSide = 11906, longSide = 16838, margin = 1134;
constexpr std::size_t mostColumnsUpright = 6;

// A character beyond ASCII: from code page 1252 where that has it, else by its number with "?" for old
// readers.
std::string EscapedLetter(std::string_view letter) {
    // The letter is never a question mark itself, so "?" can only mean that the code page lacks
    // it.
    std::string engineLetter = platform::fromUtf8(letter);
    char code[32];
    if (engineLetter != "?") {
        std::snprintf(code, sizeof code, "\\'%02x", static_cast<unsigned char>(engineLetter.front()));
        return code;
    }
    std::uint32_t number = static_cast<unsigned char>(letter.front()) & (0x7f >> letter.size());
    for (char c : letter.substr(1)) number = number << 6 | (c & 0x3f);
    if (number < 0x10000) {
        std::snprintf(code, sizeof code, "\\u%d?", static_cast<std::int16_t>(number));
    } else {
        // RTF takes signed 16-bit numbers, so larger ones go out as a surrogate pair. 0xd7c0 is
        // 0xd800 less 0x10000 >> 10: 1f600 gives d83d and de00, written as -10179 and -8704.
        std::snprintf(code, sizeof code, "\\u%d?\\u%d?", static_cast<std::int16_t>(0xd7c0 + (number >> 10)),
                      static_cast<std::int16_t>(0xdc00 + (number & 0x3ff)));
    }
    return code;
}

std::string Escaped(std::string_view text) {
    std::string escaped;
    for (std::size_t place = 0; place < text.size();) {
        // Continuation bytes have the form 10xxxxxx; they stay with their first byte, so that a
        // letter is never cut apart.
        std::size_t end = place + 1;
        while (end < text.size() && (text[end] & 0xc0) == 0x80) ++end;
        char c = text[place];
        if (static_cast<unsigned char>(c) >= 0x80) {
            escaped += EscapedLetter(text.substr(place, end - place));
        } else if (c == '\n') {
            // The blank ends the control word and isn't shown. Other control characters are
            // dropped, so "\r\n" gives a single break.
            escaped += "\\line ";
        } else if (static_cast<unsigned char>(c) >= ' ') {
            if (c == '\\' || c == '{' || c == '}') escaped += '\\';
            escaped += c;
        }
        place = end;
    }
    return escaped;
}

// How a row begins: the place where each of its cells ends.
std::string RowStart(std::size_t columnCount, int width, bool isHeading) {
    // \trhdr makes word processors repeat the heading row on each page that the table reaches.
    std::string text = isHeading ? "\\trowd\\trhdr\\trgaph80" : "\\trowd\\trgaph80";
    for (std::size_t column = 1; column <= columnCount; ++column) {
        // \cellx is a distance from the left edge, not a width. Multiplying before dividing keeps
        // rounding from adding up: three columns on 9638 end at 3212, 6425 and exactly 9638.
        text += "\\clbrdrt\\brdrs\\clbrdrl\\brdrs\\clbrdrb\\brdrs\\clbrdrr\\brdrs\\cellx" +
                std::to_string(static_cast<std::size_t>(width) * column / columnCount);
    }
    return text + "\r\n";
}

std::string TableText(const ExportTable& table, int width) {
    std::string text = "\\pard{\\b\\fs32 " + Escaped(table.title) + "\\par}\r\n";
    // Without columns there are no cells to make a row of, so only the title is written.
    if (table.columns.empty()) return text;
    text += RowStart(table.columns.size(), width, true);
    for (const ResultColumn* column : table.columns)
        text += "\\intbl{\\b " + Escaped(column->Name()) + "}\\cell ";
    text += "\\row\r\n";
    std::string rowStart = RowStart(table.columns.size(), width, false);
    for (std::size_t row : table.rows) {
        text += rowStart;
        for (const ResultColumn* column : table.columns) {
            text += column->Type() == ValueType::number ? "\\intbl\\qr " : "\\intbl\\ql ";
            text += Escaped(toText(column->At(row))) + "\\cell ";
        }
        text += "\\row\r\n";
    }
    // \pard leaves the table's paragraph settings, so what follows isn't taken for a cell.
    return text + "\\pard\\par\r\n";
}

}  // namespace

std::string exportAsRtf(const std::vector<ExportTable>& tables) {
    // One table with more than six columns lays all pages on their side, since the paper size
    // stands once in the head.
    auto fits = [](const ExportTable& table) { return table.columns.size() <= mostColumnsUpright; };
    bool isUpright = std::ranges::all_of(tables, fits);
    int pageWidth = isUpright ? shortSide : longSide;
    std::string text = "{\\rtf1\\ansi\\ansicpg1252\\deff0{\\fonttbl{\\f0\\fswiss Arial;}}\r\n\\paperw" +
                       std::to_string(pageWidth) + "\\paperh" +
                       std::to_string(isUpright ? longSide : shortSide) + (isUpright ? "" : "\\landscape") +
                       "\\margl" + std::to_string(margin) + "\\margr" + std::to_string(margin) +
                       "\\f0\\fs20\r\n";
    for (const ExportTable& table : tables) {
        // The loop's reference points into the vector, so its address tells the first table, which
        // needs no page break before it.
        if (&table != tables.data()) text += "\\page\r\n";
        // Cells share what the margins leave: 9638 upright, 14570 lying.
        text += TableText(table, pageWidth - 2 * margin);
    }
    return text + "}\r\n";
}

}  // namespace mavik
