#include "reporting/documents/exports/text_width.h"

#include <cstddef>

namespace reporting {

namespace {

// Of the characters from the blank on, in thousandths.
constexpr int widths[] = {278, 278, 355, 556, 556, 889, 667, 191, 333, 333, 389, 584, 278,  333, 278,
                          278, 556, 556, 556, 556,  // to 3
                          556, 556, 556, 556, 556, 556, 278, 278, 584, 584, 584, 556, 1015, 667, 667,
                          722, 722, 667, 611, 778,  // to G
                          722, 278, 500, 667, 556, 833, 722, 778, 667, 778, 722, 667, 611,  722, 667,
                          944, 667, 667, 611, 278,  // to [
                          278, 278, 469, 556, 333, 556, 556, 500, 556, 556, 278, 556, 556,  222, 222,
                          500, 222, 833, 556, 556,  // to o
                          556, 556, 333, 500, 278, 556, 500, 722, 500, 500, 500, 334, 260,  334, 584};
constexpr double wholeWidth = 1000, otherLetter = 0.56, capital = 0.72, ideograph = 1, moreInBold = 0.056;

// Of the letters with accents, the Greek and the Cyrillic ones, which all have two bytes.
bool isOtherCapital(unsigned char first, unsigned char second) {
    return (first == 0xc3 && second < 0xa0) || (first == 0xce && second < 0xac) ||
           (first == 0xd0 && second < 0xb0);
}

}  // namespace

double textWidth(std::string_view text, bool isBold) {
    double width = 0;
    for (std::size_t i = 0; i < text.size(); i++) {
        const auto byte = static_cast<unsigned char>(text[i]),
                   next = static_cast<unsigned char>(i + 1 < text.size() ? text[i + 1] : 0);
        bool isAscii = byte >= ' ' && byte < 0x7f, beginsLetter = byte >= 0xc0;
        if (isAscii) width += widths[byte - ' '] / wholeWidth;
        if (beginsLetter)
            width += byte >= 0xe3 ? ideograph : isOtherCapital(byte, next) ? capital : otherLetter;
        if (isBold && (isAscii || beginsLetter)) width += moreInBold;
    }
    return width;
}

}  // namespace reporting
