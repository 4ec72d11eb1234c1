/*
 * Estimates the width of a UTF-8 text without any font file, by adding up a width for each
 * character that its first byte tells.
 */
#include "reporting/documents/exports/text_width.h"

#include <cstdint>

namespace reporting {

// From the blank on, in thousandths of their height, as Arial and the fonts in its place have them.
constexpr std::uint16_t asciiWidths[] = {
    278, 278, 355, 556, 556, 889, 667, 191, 333, 333, 389, 584, 278, 333,  278, 278, 556, 556, 556,
    556, 556, 556, 556, 556, 556, 556, 278, 278, 584, 584, 584, 556, 1015, 667, 667, 722, 722, 667,
    611, 778, 722, 278, 500, 667, 556, 833, 722, 778, 667, 778, 722, 667,  611, 722, 667, 944, 667,
    667, 611, 278, 278, 278, 469, 556, 333, 556, 556, 500, 556, 556, 278,  556, 556, 222, 222, 500,
    222, 833, 556, 556, 556, 556, 333, 500, 278, 556, 500, 722, 500, 500,  500, 334, 260, 334, 584};

double textWidth(std::string_view text, bool isBold) {
    constexpr double thousandth = 0.001, otherLetter = 0.6, ideograph = 1, wider = 1.08;
    // Bytes from 0x80 to 0xbf continue a character and match neither branch, so a letter of
    // several bytes counts once.
    constexpr unsigned char firstOfLetter = 0xc0, firstOfIdeograph = 0xe3;
    double width = 0;
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if (byte >= ' ' && byte < ' ' + std::size(asciiWidths))
            width += thousandth * asciiWidths[byte - ' '];
        else if (byte >= firstOfLetter)
            width += byte < firstOfIdeograph ? otherLetter : ideograph;
    }
    // "Aé" takes 0.667 + 0.6 = 1.267, and 1.08 times that, about 1.368, in bold.
    return isBold ? wider * width : width;
}

}  // namespace reporting
