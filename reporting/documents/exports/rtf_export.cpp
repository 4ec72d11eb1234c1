/*
 * Writes tables as one RTF document. exportAsRtf first makes a TableLook for each table, which
 * lays out its page and turns the formats of its columns into control words; meanwhile Styles
 * collects the fonts and colours to which these words refer by number. Only then is the head of
 * the document written, as it holds the complete lists of both. After it, each table is a section
 * of its own with its page size, header and footer, followed by its rows. Titles, names and values
 * pass through escapedRtf, so that they can't be read as control words.
 */
#include "reporting/documents/exports/rtf_export.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>

#include "platform/text.h"
#include "reporting/documents/exports/column_widths.h"

namespace reporting {

namespace {

// ---- Texts

// A character outside ASCII: a byte of code page 1252, or UTF-16 with "?" for readers that lack Unicode.
std::string escapedCharacter(std::string_view utf8) {
    const std::string ansi = platform::fromUtf8(utf8);
    char code[32];
    // Here "?" means that the code page lacks the character. A real question mark is ASCII and
    // doesn't get here.
    if (ansi != "?") {
        std::snprintf(code, sizeof code, "\\'%02x", static_cast<unsigned char>(ansi.front()));
        return code;
    }
    std::uint32_t number = static_cast<unsigned char>(utf8.front()) & (0x7f >> utf8.size());
    for (char c : utf8.substr(1)) number = number << 6 | (c & 0x3f);
    if (number < 0x10000) {
        // These numbers are signed and have 16 bits, so U+FB1D becomes -1251.
        std::snprintf(code, sizeof code, "\\u%d?", static_cast<std::int16_t>(number));
    } else {
        // A surrogate pair. 0xd7c0 is 0xd800 less the 0x40 that 0x10000 >> 10 would add. U+1F600
        // gives d83d and de00, written as -10179 and -8704.
        std::snprintf(code, sizeof code, "\\u%d?\\u%d?", static_cast<std::int16_t>(0xd7c0 + (number >> 10)),
                      static_cast<std::int16_t>(0xdc00 + (number & 0x3ff)));
    }
    return code;
}

std::string escapedRtf(std::string_view text) {
    std::string escaped;
    for (std::size_t start = 0; start < text.size();) {
        std::size_t end = start + 1;
        while (end < text.size() && (text[end] & 0xc0) == 0x80) ++end;
        // Control characters other than line breaks and tabs are left out. The blank behind \line
        // and \tab only ends the control word and isn't shown.
        char c = text[start];
        if (static_cast<unsigned char>(c) >= 0x80) {
            escaped += escapedCharacter(text.substr(start, end - start));
        } else if (c == '\n') {
            escaped += "\\line ";
        } else if (c == '\t') {
            escaped += "\\tab ";
        } else if (static_cast<unsigned char>(c) >= ' ') {
            if (c == '\\' || c == '{' || c == '}') escaped += '\\';
            escaped += c;
        }
        start = end;
    }
    return escaped;
}

// Whether the first letter belongs to a right-to-left script, such as Arabic or Hebrew.
bool isRightToLeft(std::string_view text) {
    for (std::size_t i = 0; i < text.size(); i++) {
        const auto byte = static_cast<unsigned char>(text[i]);
        const auto next = static_cast<unsigned char>(i + 1 < text.size() ? text[i + 1] : 0);
        const bool isLatin = (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z');
        // Digits, ASCII signs and following bytes decide nothing, nor do c2 and e2, which mostly
        // begin signs such as dashes and quotes. In a text of "12", a blank and a Hebrew word, the
        // first byte of that word decides.
        const bool isNoLetter = byte < 0x80 || (byte & 0xc0) == 0x80 || byte == 0xc2 || byte == 0xe2;
        if (isLatin) return false;
        if (isNoLetter) continue;
        // U+0590 to U+08FF, and their presentation forms from U+FB1D on.
        return (byte >= 0xd6 && byte <= 0xdf) || (byte == 0xe0 && next >= 0xa0 && next <= 0xa3) ||
               (byte == 0xef && next >= 0xac && next <= 0xbb);
    }
    return false;
}

// ---- Formats

constexpr const char* sideWords[] = {"\\clbrdrt", "\\clbrdrl", "\\clbrdrb", "\\clbrdrr"};  // as borderSides
constexpr const char* borderWords[] = {"\\brdrnil",        "\\brdrs\\brdrw10", "\\brdrs\\brdrw30",
                                       "\\brdrs\\brdrw60", "\\brdrdb",         "\\brdrdash",
                                       "\\brdrdot"};
// The place of each word is the number of its HorizontalAlignment. An empty one leaves the choice
// to paragraphWords.
constexpr const char* horizontalWords[] = {"", "", "\\ql ", "\\qc ", "\\qr ", "\\qj "};
constexpr const char* verticalWords[] = {"", "\\clvertalt", "\\clvertalc", "\\clvertalb", "\\clvertalt"};

template <class Words, class Code>
const char* wordFor(const Words& words, Code code) {
    return std::size_t(code) < std::size(words) ? words[std::size_t(code)] : "";
}

std::string inTwips(double points) {
    constexpr double perPoint = 20;
    return std::to_string(std::lround(points * perPoint));
}

// Rounded down, so that texts fit into the widths that were computed for them.
std::string inHalfPoints(double fontSize) {
    // Keeps a size such as 8.99 at 18 half points, which would be 17 without it, while 5.4 points
    // still become 10. A size of 0 is raised to 1.
    constexpr double tolerance = 0.1;
    return std::to_string(std::max(int(2 * fontSize + tolerance), 1));
}

// Control words for formats, and the tables of fonts and colours to which they refer by number.
class Styles {
public:
    std::string CellWords(const ObjectFormat& format, double scale);
    std::string FontWords(const ObjectFormat& format, double scale);  // empty: as the rest of the document
    std::string Tables() const;

private:
    std::string ColourNumber(const Colour& colour);

    // The first one is the font of the document, to which \deff0 and \f0 refer.
    std::vector<std::string> fonts{"Arial"};
    std::vector<Colour> colours;  // their numbers begin with 1
};

std::string Styles::ColourNumber(const Colour& colour) {
    if (colour.isAutomatic) return "0";
    auto known = std::ranges::find(colours, colour);
    // The index is taken before push_back, which may make known invalid. For a new colour it is
    // the place behind the last one, where the colour is then put.
    std::size_t index = std::size_t(known - colours.begin());
    if (known == colours.end()) colours.push_back(colour);
    return std::to_string(index + 1);
}

std::string Styles::CellWords(const ObjectFormat& format, double scale) {
    constexpr double defaultWidth = 0.5;
    // Shrinks with the page: 10 twips at scale 1, 6 at 0.6. The widths in borderWords stay as they
    // are.
    const std::string defaultBorder = "\\brdrs\\brdrw" + inTwips(defaultWidth * scale);
    std::string words;
    for (std::size_t i = 0; i < std::size(borderSides); i++) {
        const auto& [name, style, colour] = borderSides[i];
        words += sideWords[i];
        words += format.*style ? wordFor(borderWords, *(format.*style)) : defaultBorder;
        if (!(format.*style) || format.*colour)
            words += "\\brdrcf" + ColourNumber((format.*colour).value_or(defaultBorderColour));
    }
    if (format.vertical) words += wordFor(verticalWords, *format.vertical);
    if (format.wrapsWords == false) words += "\\clNoWrap";
    if (const std::optional<Colour> fill = format.Fill()) words += "\\clcbpat" + ColourNumber(*fill);
    return words;
}

std::string Styles::FontWords(const ObjectFormat& format, double scale) {
    std::string words;
    if (format.fontName) {
        auto known = std::ranges::find(fonts, *format.fontName);
        words += "\\f" + std::to_string(known - fonts.begin());
        if (known == fonts.end()) fonts.push_back(*format.fontName);
    }
    if (format.fontSize) words += "\\fs" + inHalfPoints(*format.fontSize * scale);
    if (format.isBold == true) words += "\\b";
    if (format.isItalic == true) words += "\\i";
    if (format.isUnderlined == true) words += "\\ul";
    if (format.isStruckOut == true) words += "\\strike";
    if (format.textColour) words += "\\cf" + ColourNumber(*format.textColour);
    return words;
}

std::string Styles::Tables() const {
    std::string text = "{\\fonttbl";
    for (std::size_t number = 0; number < fonts.size(); number++) {
        std::string name = fonts[number];
        // A semicolon ends the entry of a font, so the name can't contain one.
        std::erase(name, ';');
        text += "{\\f" + std::to_string(number) + "\\fswiss " + escapedRtf(name) + ";}";
    }
    text += '}';
    if (colours.empty()) return text;
    // The semicolon right at the start makes an empty entry 0, the automatic colour, so that the
    // others begin with 1.
    text += "{\\colortbl;";
    for (const Colour& colour : colours)
        text += "\\red" + std::to_string(colour.red) + "\\green" + std::to_string(colour.green) + "\\blue" +
                std::to_string(colour.blue) + ';';
    return text + '}';
}

std::string paragraphWords(const ResultColumn& column, const std::string& text) {
    const bool isReversed = isRightToLeft(text);
    std::string alignment =
        column.format.horizontal ? wordFor(horizontalWords, *column.format.horizontal) : "";
    // Where the format doesn't choose a side, numbers and right-to-left texts stand at the right.
    // The name of a column follows the type of its values.
    if (alignment.empty()) alignment = isReversed || column.Type() == ValueType::number ? "\\qr " : "\\ql ";
    return (isReversed ? "\\pard\\intbl\\rtlpar" : "\\pard\\intbl") + alignment;
}

// Right-to-left scripts have a font size of their own.
std::string defaultFont(double size) {
    const std::string halfPoints = inHalfPoints(size);
    return "\\plain\\rtlch\\af0\\afs" + halfPoints + "\\ltrch\\f0\\fs" + halfPoints + ' ';
}

// ---- Tables

// The layout and the formats of a table, which are found for all tables before the first one is written.
struct TableLook {
    PageLayout page;
    std::string headerCells, valueCells;             // definitions of the cells of a row
    // A start may open a group that only the end of the same column closes, so both must come from
    // the same font words.
    std::vector<std::string> valueStarts, cellEnds;  // of each column

    TableLook(const ExportTable& table, Styles& styles);
};

constexpr double horizontalPadding = 3, verticalPadding = 1;

PageLayout layOut(const ExportTable& table) {
    constexpr double longestSide = 1584;  // the limit of word processors
    return pageFor(estimatedWidths(table, 2 * horizontalPadding), longestSide);
}

TableLook::TableLook(const ExportTable& table, Styles& styles) : page(layOut(table)) {
    const std::string padding = inTwips(verticalPadding * page.scale);
    // The 3 says that the padding is in twips.
    headerCells = valueCells = "\\trgaph" + inTwips(horizontalPadding * page.scale) + "\\trpaddt" + padding +
                               "\\trpaddft3\\trpaddb" + padding + "\\trpaddfb3";
    // \cellx takes the right edge of a cell, not its width. Adding up in points and rounding only
    // the sum keeps errors from growing: three columns of 33.33 points end at 667, 1333 and 2000.
    double right = 0;
    for (std::size_t i = 0; i < table.columns.size(); i++) {
        const ObjectFormat& format = table.columns[i]->format;
        right += page.columns[i];
        headerCells += styles.CellWords(headerFormat, page.scale) + "\\cellx" + inTwips(right);
        valueCells += styles.CellWords(format, page.scale) + "\\cellx" + inTwips(right);
        const std::string font = styles.FontWords(format, page.scale);
        valueStarts.push_back(font.empty() ? "" : '{' + font + ' ');
        cellEnds.push_back(font.empty() ? "\\cell " : "}\\cell ");
    }
}

std::string headerRow(const ExportTable& table, const TableLook& look) {
    if (table.columns.empty()) return "";
    // This font also holds for the rows of values that follow in writeTable, except where their
    // own font words differ.
    std::string row = defaultFont(defaultFontSize * look.page.scale) + "\\trowd\\trkeep" + look.headerCells;
    for (const ResultColumn* column : table.columns)
        row += paragraphWords(*column, column->Name()) + "{\\b " + escapedRtf(column->Name()) + "}\\cell ";
    return row + "\\row\r\n";
}

// The braces keep the tiny letters from reaching the rows that follow.
constexpr const char* tableEnd = "{\\pard\\sl-20\\slmult0\\fs2\\par}\r\n";  // a paragraph of 1 point

// The header of the following pages has the names of the columns, as LibreOffice ignores \trhdr, which would
// repeat the first row.
void beginSection(std::ostream& output, const ExportTable& table, const TableLook& look) {
    constexpr double footerSize = 8;
    const PageLayout& page = look.page;
    const std::string margin = inTwips(PageLayout::margin),
                      footer =
                          "\\pard\\tqc\\tx" + inTwips(page.PrintableWidth() / 2) + defaultFont(footerSize),
                      number = "\\tab Page \\chpgn\\par}\r\n";
    // With \titlepg, the first page has the footer of \footerf and no header, since writeTable
    // shows the names there. Later pages have the header, and a footer with the title. The text in
    // number closes the group of each footer.
    output << "\\sectd\\pgwsxn" << inTwips(page.width) << "\\pghsxn" << inTwips(page.height)
           << (page.IsLandscape() ? "\\lndscpsxn" : "") << "\\marglsxn" << margin << "\\margrsxn" << margin
           << "\\margtsxn" << margin << "\\margbsxn" << margin << "\\headery" << margin << "\\footery"
           << inTwips(PageLayout::margin / 2) << "\r\n\\titlepg{\\header " << headerRow(table, look)
           << tableEnd << "}\r\n{\\footerf " << footer << number << "{\\footer " << footer
           << escapedRtf(table.title) << number;
}

void writeTable(std::ostream& output, const ExportTable& table, const TableLook& look) {
    constexpr double titleSize = 16, gapBelowTitle = 4;
    output << "\\pard\\sa" << inTwips(gapBelowTitle) << "{\\b\\fs" << inHalfPoints(titleSize) << ' '
           << escapedRtf(table.title) << "\\par}\r\n"
           << headerRow(table, look);
    // LibreOffice 7.4 needs a minute for 20,000 rows in tables of this size, and more than five for a single
    // table.
    constexpr std::size_t mostRows = 500;
    std::size_t written = 0;
    for (const std::size_t row : table.rows) {
        // Ends one table and lets the next row begin another: 1200 rows become tables of 500, 500
        // and 200.
        if (written > 0 && written % mostRows == 0) output << tableEnd;
        written++;
        output << "\\trowd\\trkeep" << look.valueCells;
        for (std::size_t i = 0; i < table.columns.size(); i++) {
            const std::string text = table.ShownText(i, row);
            output << paragraphWords(*table.columns[i], text) << look.valueStarts[i] << escapedRtf(text)
                   << look.cellEnds[i];
        }
        output << "\\row\r\n";
    }
    output << tableEnd;  // a paragraph of ordinary height would need a new page behind a full one
}

}  // namespace

void exportAsRtf(std::ostream& output, const std::vector<ExportTable>& tables) {
    Styles styles;
    std::vector<TableLook> looks;
    // Has to be done for all tables before Tables is called, which lists only the fonts and
    // colours met so far.
    for (const ExportTable& table : tables) looks.emplace_back(table, styles);
    output << "{\\rtf1\\ansi\\ansicpg1252\\deff0" << styles.Tables() << "\r\n";
    for (std::size_t i = 0; i < tables.size(); i++) {
        // Ends the section of the table before, so the first table needs none.
        if (i > 0) output << "\\sect";
        beginSection(output, tables[i], looks[i]);
        writeTable(output, tables[i], looks[i]);
    }
    output << "}\r\n";
}

}  // namespace reporting
