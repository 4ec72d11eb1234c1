/*
 * Turns formats into the control words of RTF and numbers fonts and colours as they are first
 * used. Cell and letter words hold only these numbers, and Tables() lists the entries in the same
 * order, so entries may be added but not moved or removed. Tables() has to be called after the
 * last words are made, although its result belongs before them. The words for paragraphs and sizes
 * keep no state.
 */
#include "reporting/documents/exports/rtf_styles.h"

#include <algorithm>
#include <cmath>

#include "reporting/documents/exports/cell_fill.h"
#include "reporting/documents/exports/page_layout.h"
#include "reporting/documents/exports/rtf_text.h"
#include "reporting/documents/exports/text_direction.h"

namespace reporting {

namespace {

constexpr const char* sideWords[] = {"\\clbrdrt", "\\clbrdrl", "\\clbrdrb", "\\clbrdrr"};  // as borderSides
constexpr const char* borderWords[] = {"\\brdrnil",        "\\brdrs\\brdrw10", "\\brdrs\\brdrw30",
                                       "\\brdrs\\brdrw60", "\\brdrdb",         "\\brdrdash",
                                       "\\brdrdot"};
constexpr const char* horizontalWords[] = {"", "", "\\ql ", "\\qc ", "\\qr ", "\\qj "};
constexpr const char* verticalWords[] = {"", "\\clvertalt", "\\clvertalc", "\\clvertalb", "\\clvertalt"};
// A code beyond the list gives no word; a negative one becomes huge as size_t and does the same.
template <class Words, class Code>
const char* wordFor(const Words& words, Code code) {
    return std::size_t(code) < std::size(words) ? words[std::size_t(code)] : "";
}

}  // namespace

// Cuts off rather than rounds: 6.75 gives 13.5 + 0.1, so 13. The 0.1 only lifts products that fall
// just short of a whole number. Tiny sizes still give 1.
int halfPointsOf(double letterSize) {
    constexpr double rounding = 0.1;  // with more, numbers in narrow columns would take two lines
    return std::max(int(2 * letterSize + rounding), 1);
}

std::string inHalfPoints(double letterSize) {
    return std::to_string(halfPointsOf(letterSize));
}

std::string RtfStyles::ColourNumber(const Colour& colour) {
    if (colour.isAutomatic) return "0";
    auto known = std::ranges::find(colours, colour);
    // Taken before push_back, which may invalidate the iterator. A new colour gets the place it is
    // about to fill.
    std::size_t place = std::size_t(known - colours.begin());
    if (known == colours.end()) colours.push_back(colour);
    return std::to_string(place + 1);
}

// Lines that nobody chose are grey and get thinner with the letters.
std::string RtfStyles::CellWords(const ObjectFormat& format, double zoom) {
    constexpr double thin = 10;
    const std::string usual = "\\brdrs\\brdrw" + std::to_string(std::lround(thin * zoom));
    std::string words;
    for (std::size_t i = 0; i < std::size(borderSides); i++) {
        const auto& [name, style, colour] = borderSides[i];
        words += sideWords[i];
        words += format.*style ? wordFor(borderWords, *(format.*style)) : usual;
        // The usual line always names a colour, its own or usualLine; a chosen style names one
        // only if the format does.
        if (!(format.*style) || format.*colour)
            words += "\\brdrcf" + ColourNumber((format.*colour).value_or(usualLine));
    }
    if (format.vertical) words += wordFor(verticalWords, *format.vertical);
    if (format.wrapsWords == false) words += "\\clNoWrap";
    if (const std::optional<Colour> fill = cellFill(format)) words += "\\clcbpat" + ColourNumber(*fill);
    return words;
}

std::string RtfStyles::ParagraphWords(const ResultColumn& column, const std::string& text) {
    const bool isTurned = isRightToLeft(text);
    std::string side = column.format.horizontal ? wordFor(horizontalWords, *column.format.horizontal) : "";
    // Codes with an empty word land here too, like a missing choice: numbers and right-to-left
    // texts go right, others left.
    if (side.empty()) side = isTurned || column.Type() == ValueType::number ? "\\qr " : "\\ql ";
    return (isTurned ? "\\pard\\intbl\\rtlpar" : "\\pard\\intbl") + side;
}

std::string RtfStyles::LetterWords(const ObjectFormat& format, double zoom) {
    std::string words;
    if (format.fontName) {
        auto known = std::ranges::find(fonts, *format.fontName);
        // For a new font, end() - begin() is the number it gets once it is added below.
        words += "\\f" + std::to_string(known - fonts.begin());
        if (known == fonts.end()) fonts.push_back(*format.fontName);
    }
    if (format.fontSize) words += "\\fs" + inHalfPoints(*format.fontSize * zoom);
    // Unset and false both add nothing, so these words can't switch off what already applies.
    if (format.isBold == true) words += "\\b";
    if (format.isItalic == true) words += "\\i";
    if (format.isUnderlined == true) words += "\\ul";
    if (format.isStruckOut == true) words += "\\strike";
    if (format.textColour) words += "\\cf" + ColourNumber(*format.textColour);
    return words;
}

std::string RtfStyles::Tables() const {
    std::string text = "{\\fonttbl";
    for (std::size_t number = 0; number < fonts.size(); number++) {
        std::string name = fonts[number];
        // A semicolon ends an entry of the font table, so one within a name would cut it short.
        std::erase(name, ';');
        text += "{\\f" + std::to_string(number) + "\\fswiss " + escapedRtf(name) + ";}";
    }
    text += '}';
    if (colours.empty()) return text;
    // The empty entry before the first semicolon is number 0, the automatic colour, which is why
    // collected ones count from 1.
    text += "{\\colortbl;";
    for (const Colour& colour : colours)
        text += "\\red" + std::to_string(colour.red) + "\\green" + std::to_string(colour.green) + "\\blue" +
                std::to_string(colour.blue) + ';';
    return text + '}';
}

}  // namespace reporting
