/*
 * Writes an object's display format as a label with titled groups of properties beside and below
 * it. Each group checks its own optional properties and leaves out its title when it has nothing
 * to show. The label doesn't end its line, so the first text that follows stands beside it.
 */
#include "designeragent/print/format_description.h"

#include <utility>

#include "reporting/universe/format_names.h"

using namespace reporting;

namespace {

// Steps of indentation: values stand two steps inside their titles. PlainTextLines tests for 24 to
// indent values further, so a change here has to be made there too.
constexpr int titleColumn = 22, valueColumn = 24;

std::string textOf(const Colour& colour) {
    if (colour.isAutomatic) return "automatic";
    return '(' + std::to_string(colour.red) + ' ' + std::to_string(colour.green) + ' ' +
           std::to_string(colour.blue) + ')';
}

class FormatLines {
public:
    FormatLines(const ObjectFormat& described, PrintLines& printLines)
        : format(described), lines(printLines) {}

    void Write() {
        lines.AddText({.text = "Display format:", .indent = 4, .endsLine = false});
        WriteNumber();
        WriteAlignment();
        WriteFont();
        WriteShading();
        WriteBorders();
    }

private:
    void Title(const char* text) { lines.AddText({.text = text, .indent = titleColumn}); }
    void Value(const std::string& text, int column = valueColumn) {
        lines.AddText({.text = text, .indent = column});
    }

    void WriteNumber() {
        if (!format.numberFormat) return;
        Title("Number");
        Value("Format = " + *format.numberFormat);
    }

    void WriteAlignment() {
        if (!format.horizontal && !format.vertical) return;
        Title("Alignment");
        if (format.horizontal)
            Value(std::string("Horizontal = ") + formatName(horizontalAlignmentNames, *format.horizontal));
        if (format.vertical)
            Value(std::string("Vertical = ") + formatName(verticalAlignmentNames, *format.vertical));
    }

    void WriteFont() {
        // Each piece ends with a blank, and the last one is removed below: "Arial Size=10 bold "
        // becomes "Arial Size=10 bold".
        std::string font = format.fontName ? *format.fontName + ' ' : "";
        if (format.fontSize) font += "Size=" + std::to_string(*format.fontSize) + ' ';
        // The flags are optional. Comparing with true leaves out both an unset flag and one that
        // is false.
        if (format.isBold == true) font += "bold ";
        if (format.isItalic == true) font += "italic ";
        if (format.isUnderlined == true) font += "underlined ";
        if (format.isStruckOut == true) font += "struck out ";
        if (!font.empty()) {
            font.pop_back();
            Title("Font");
            Value(font);
        }
        if (format.textColour) Value("Colour " + textOf(*format.textColour));
        if (format.wrapsWords == true) Value("Long texts are wrapped");
    }

    void WriteShading() {
        // An unset pattern counts as 0, which is no pattern. After this test the optional can be
        // read without another check.
        bool hasPattern = format.shading.value_or(0) != 0;
        if (!format.shadingColour && !format.background && !hasPattern) return;
        Title("Shading");
        if (format.shadingColour) Value("Colour " + textOf(*format.shadingColour));
        if (format.background) Value("Background " + textOf(*format.background));
        if (hasPattern) Value(std::string("Pattern ") + formatName(shadingNames, *format.shading));
    }

    void WriteBorders() {
        bool hasTitle = false;
        for (const auto& [side, style, colour] : borderSides) {
            // Style and colour are pointers to members, so one loop serves all sides. A side
            // without a style is treated like one with no line.
            BorderStyle line = (format.*style).value_or(BorderStyle::none);
            if (line == BorderStyle::none) continue;
            // The exchange returns the former value, so the title is written once, before the
            // first side that has a line.
            if (!std::exchange(hasTitle, true)) Title("Borders");
            std::string ink = textOf((format.*colour).value_or(Colour{.isAutomatic = true}));
            // Borders stand in the column of the titles, unlike the other values.
            Value(std::string(side) + " = " + formatName(borderStyleNames, line) + "   Colour = " + ink,
                  titleColumn);
        }
    }

    const ObjectFormat& format;
    PrintLines& lines;
};

}  // namespace

void describeFormat(const ObjectFormat& format, PrintLines& lines) {
    // An empty format writes nothing, not even the label.
    if (!format.IsEmpty()) FormatLines(format, lines).Write();
}
