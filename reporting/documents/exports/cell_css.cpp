#include "reporting/documents/exports/cell_css.h"

#include <array>
#include <charconv>
#include <cstdio>
#include <iterator>

#include "platform/character_kinds.h"
#include "reporting/documents/exports/cell_fill.h"
#include "reporting/documents/exports/page_layout.h"
#include "reporting/universe/format_names.h"

namespace reporting {

namespace {

constexpr Colour black{}, white{255, 255, 255};

constexpr std::array horizontalNames = {"", "", "left", "center", "right", "justify"};
constexpr std::array verticalNames = {"", "top", "middle", "bottom", "top"};
constexpr std::array borderLines = {"none",       "1px solid",  "2px solid", "3px solid",
                                    "3px double", "1px dashed", "1px dotted"};

template <class Names, class Code>
std::string nameFor(const Names& names, Code code) {
    return std::size_t(code) < names.size() ? names[std::size_t(code)] : "";
}

std::string text(const Colour& colour, const Colour& automatic) {
    const Colour& shown = colour.isAutomatic ? automatic : colour;
    char text[8];
    std::snprintf(text, sizeof text, "#%02x%02x%02x", shown.red, shown.green, shown.blue);
    return text;
}

// Lines 9 to 14 are horizontal, vertical, falling, rising, a grid and a slanting grid; 15 to 20 the same,
// thicker.
std::string lines(int shading, const std::string& colour) {
    constexpr int firstLines = 9, kinds = 6;
    constexpr std::array<std::array<int, 2>, kinds> angles = {
        {{0, -1}, {90, -1}, {45, -1}, {135, -1}, {0, 90}, {45, 135}}};
    int kind = (shading - firstLines) % kinds;
    std::string width = shading < firstLines + kinds ? "1px" : "2px", images;
    for (int angle : angles[std::size_t(kind)]) {
        if (angle < 0) continue;
        images += (images.empty() ? "" : ", ") + ("repeating-linear-gradient(" + std::to_string(angle)) +
                  "deg, " + colour + " 0 " + width + ", transparent " + width + " 5px)";
    }
    return "background-image: " + images + "; ";
}

std::string shadingCss(const ObjectFormat& format) {
    std::optional<Colour> fill = cellFill(format);
    std::string css = fill ? "background-color: " + text(*fill, white) + "; " : "";
    std::size_t shading = format.shading.value_or(0);
    if (shading < shadingShares.size() || shading > largestShading) return css;
    return css + lines(int(shading), text(format.shadingColour.value_or(black), black));
}

// A universe may come from anybody: nothing in a name ends the text or the element around it.
std::string cssText(std::string_view text) {
    std::string quoted = "\"";
    for (char c : text) {
        char code[8];
        bool isSafe = static_cast<signed char>(c) < 0 || platform::isLetterOrDigit(c);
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
    if (format.isUnderlined || format.isStruckOut) {
        std::string lines = format.isUnderlined == true ? " underline" : "";
        if (format.isStruckOut == true) lines += " line-through";
        css += "text-decoration:" + (lines.empty() ? " none" : lines) + "; ";
    }
    if (format.textColour) css += "color: " + text(*format.textColour, black) + "; ";
    return css;
}

}  // namespace

std::string cssNumber(double number) {
    char text[32];
    return {text, std::to_chars(text, std::end(text), number, std::chars_format::fixed, 2).ptr};
}

std::string cellCss(const ObjectFormat& format) {
    std::string css;
    std::string horizontal = format.horizontal ? nameFor(horizontalNames, *format.horizontal) : "";
    if (!horizontal.empty()) css += "text-align: " + horizontal + "; ";
    if (format.vertical) css += "vertical-align: " + nameFor(verticalNames, *format.vertical) + "; ";
    if (format.wrapsWords) css += *format.wrapsWords ? "white-space: pre-wrap; " : "white-space: pre; ";
    css += fontCss(format) + shadingCss(format);
    for (const auto& [name, style, colour] : borderSides) {
        std::string border = std::string("border-") + name;
        if (format.*style) css += border + ": " + nameFor(borderLines, *(format.*style)) + "; ";
        if (format.*colour) css += border + "-color: " + text(*(format.*colour), black) + "; ";
    }
    return css;
}

}  // namespace reporting
