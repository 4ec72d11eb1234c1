/*
 * Goes through the UTF-8 bytes without decoding them: digits, blanks and other signs are passed
 * over, and the first letter settles the answer.
 */
#include "reporting/documents/exports/text_direction.h"

#include <cstddef>

namespace reporting {

bool isRightToLeft(std::string_view text) {
    for (std::size_t i = 0; i < text.size(); i++) {
        const auto byte = static_cast<unsigned char>(text[i]);
        const auto next = static_cast<unsigned char>(i + 1 < text.size() ? text[i + 1] : 0);
        const bool isLatin = (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z');
        // Continuation bytes count as signs since the loop moves by single bytes: behind the 0xe2
        // of a dash, 0x80 and 0x93 are passed over, too.
        const bool isSign = byte < 0x80 || (byte & 0xc0) == 0x80 || byte == 0xc2 || byte == 0xe2;
        if (isLatin) return false;
        if (isSign) continue;
        // U+0590 to U+08FF, and the forms of these letters from U+FB1D on.
        return (byte >= 0xd6 && byte <= 0xdf) || (byte == 0xe0 && next >= 0xa0 && next <= 0xa3) ||
               (byte == 0xef && next >= 0xac && next <= 0xbb);
    }
    return false;
}

}  // namespace reporting
