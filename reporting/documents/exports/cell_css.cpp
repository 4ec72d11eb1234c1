/*
 * Writes a cell format as a row of CSS declarations, each ending in "; " so that they can simply
 * be joined. A property that the format leaves unset yields no declaration, and the page decides.
 * Codes become words through the tables, colours become hexadecimal, and cellFill works out the
 * background.
 */
#include "reporting/documents/exports/cell_css.h"

#include <array>
#include <charconv>
#include <cstdio>
#include <iterator>

#include "platform/character_kinds.h"
#include "reporting/documents/exports/cell_fill.h"
#include "reporting/documents/exports/page_layout.h"

namespace reporting {

namespace {

// The position is the code in the format. An empty word for the first two codes means that cellCss
// writes no text-align.
constexpr std::array horizontalNames = {"", "", "left", "center", "right", "justify"};
constexpr std::array verticalNames = {"", "top", "middle", "bottom", "top"};
constexpr std::array borderLines = {"none",       "1px solid",  "2px solid", "3px solid",
                                    "3px double", "1px dashed", "1px dotted"};

template <class Names, class Code>
std::string nameFor(const Names& names, Code code) {
    // A negative code becomes a huge number in the conversion, so this one comparison covers both
    // ends. Unknown codes give an empty word.
    return std::size_t(code) < names.size() ? names[std::size_t(code)] : "";
}

std::string text(const Colour& colour) {
    const Colour shown = colour.isAutomatic ? Colour() : colour;
    // Room for "#", six digits and the closing zero.
    char text[8];
    std::snprintf(text, sizeof text, "#%02x%02x%02x", shown.red, shown.green, shown.blue);
    return text;
}

// A universe may come from anybody: nothing in a name ends the text or the element around it.
std::string cssText(std::string_view text) {
    std::string quoted = "\"";
    for (char c : text) {
        char code[8];
        // Bytes from 0x80 on are negative as signed char and pass unchanged, which keeps UTF-8
        // letters whole.
        bool isSafe = static_cast<signed char>(c) < 0 || platform::isLetterOrDigit(c);
        // The blank ends the escape; without it, a following letter such as "b" would be read as
        // another hexadecimal digit. A quotation mark between A and b gives A\22 b.
        std::snprintf(code, sizeof code, "\\%x ", static_cast<unsigned char>(c));
        quoted += isSafe ? std::string(1, c) : code;
    }
    return quoted + '"';
}

std::string fontCss(const ObjectFormat& format) {
    std::string css;
    if (format.fontName) css += "font-family: " + cssText(*format.fontName) + ", sans-serif; ";
    if (format.fontSize) css += "font-size: " + cssNumber(*format.fontSize / usualLetterSize) + "em; ";
    if (format.isBold) css += *format.isBold ? "font-weight: bold; " : "font-weight: normal; ";
    if (format.isItalic) css += *format.isItalic ? "font-style: italic; " : "font-style: normal; ";
    // Both lines share one CSS property, and a second declaration would replace the first, so they
    // are collected before writing. If one is set but neither is true, "none" is written.
    if (format.isUnderlined || format.isStruckOut) {
        std::string lines = format.isUnderlined == true ? " underline" : "";
        if (format.isStruckOut == true) lines += " line-through";
        css += "text-decoration:" + (lines.empty() ? " none" : lines) + "; ";
    }
    if (format.textColour) css += "color: " + text(*format.textColour) + "; ";
    return css;
}

}  // namespace

std::string cssNumber(double number) {
    char text[32];
    // to_chars ignores the locale, so the decimal sign is a point as CSS needs it: 1.5 gives
    // "1.50".
    return {text, std::to_chars(text, std::end(text), number, std::chars_format::fixed, 2).ptr};
}

std::string cellCss(const ObjectFormat& format) {
    std::string css;
    std::string horizontal = format.horizontal ? nameFor(horizontalNames, *format.horizontal) : "";
    if (!horizontal.empty()) css += "text-align: " + horizontal + "; ";
    if (format.vertical) css += "vertical-align: " + nameFor(verticalNames, *format.vertical) + "; ";
    if (format.wrapsWords) css += *format.wrapsWords ? "white-space: pre-wrap; " : "white-space: pre; ";
    css += fontCss(format);
    if (const std::optional<Colour> fill = cellFill(format)) css += "background-color: " + text(*fill) + "; ";
    for (const auto& [name, style, colour] : borderSides) {
        std::string border = std::string("border-") + name;
        // The shorthand also resets the colour of the border, so the colour has to come after it.
        if (format.*style) css += border + ": " + nameFor(borderLines, *(format.*style)) + "; ";
        if (format.*colour) css += border + "-color: " + text(*(format.*colour)) + "; ";
    }
    return css;
}

}  // namespace reporting
