#include "reporting/documents/exports/text_width.h"

#include <cstddef>
#include <span>

#include "reporting/documents/exports/letter_widths.h"

namespace reporting {

namespace {

constexpr double wholeWidth = 1000, otherLetter = 0.56, ideograph = 1, moreInBold = 0.056;

constexpr struct {
    char32_t start;
    std::span<const std::uint16_t> widths;
} alphabets[] = {{asciiStart, asciiWidths},       {latinStart, latinWidths}, {greekStart, greekWidths},
                 {cyrillicStart, cyrillicWidths}, {dashesStart, dashWidths}, {signsStart, signWidths},
                 {arrowsStart, arrowWidths}};

double widthOf(char32_t letter) {
    constexpr char32_t firstAccent = 0x300, lastAccent = 0x36f;  // which stand above the letter before
    if (letter < asciiStart || (letter >= firstAccent && letter <= lastAccent)) return 0;
    for (const auto& [start, widths] : alphabets) {
        const std::size_t place = letter - start;
        if (letter >= start && place < widths.size() && widths[place] > 0) return widths[place] / wholeWidth;
    }
    return otherLetter;
}

}  // namespace

double textWidth(std::string_view text, bool isBold) {
    double width = 0;
    auto bits = [&](std::size_t i) { return i < text.size() ? text[i] & 0x3fU : 0; };
    for (std::size_t i = 0; i < text.size(); i++) {
        const auto byte = static_cast<unsigned char>(text[i]);
        if (byte >= 0x80 && byte < 0xc0) continue;
        const double letter = byte < 0x80   ? widthOf(byte)
                              : byte < 0xe0 ? widthOf((byte & 0x1fU) << 6 | bits(i + 1))
                              : byte < 0xe3 ? widthOf((byte & 0xfU) << 12 | bits(i + 1) << 6 | bits(i + 2))
                                            : ideograph;
        if (letter > 0) width += letter + (isBold ? moreInBold : 0);
    }
    return width;
}

}  // namespace reporting
