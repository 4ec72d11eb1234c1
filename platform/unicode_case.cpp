#include "platform/unicode_case.h"

#include <locale.h>
#include <wctype.h>

#include <algorithm>

#include "platform/letter_case.h"

namespace {

bool isAscii(std::string_view text) {
    return std::ranges::all_of(text, [](char c) { return static_cast<unsigned char>(c) < 0x80; });
}

// Reads one character and moves behind it; a byte that begins none stands for itself.
wint_t nextCharacter(std::string_view text, std::size_t& at, std::size_t& length) {
    auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    unsigned char first = byte(at);
    length = 1;
    for (unsigned char least : {0xc0, 0xe0, 0xf0})
        if (first >= least) length++;
    if (at + length > text.size()) length = 1;
    wint_t character = length == 1 ? first : first & (0x7f >> length);
    for (std::size_t i = 1; i < length; i++) character = character << 6 | (byte(at + i) & 0x3f);
    at += length;
    return character;
}

void append(std::string& text, wint_t character, std::size_t length) {
    if (length == 1) {
        text += static_cast<char>(character);
        return;
    }
    std::size_t start = text.size();
    text.resize(start + length);
    for (std::size_t i = length - 1; i > 0; i--, character >>= 6)
        text[start + i] = static_cast<char>(0x80 | (character & 0x3f));
    text[start] = static_cast<char>((0xf00 >> length & 0xff) | character);
}

std::size_t encodedLength(wint_t character) {
    if (character < 0x80) return 1;
    if (character < 0x800) return 2;
    return character < 0x10000 ? 3 : 4;
}

std::string changed(std::string_view text, char (*changeAscii)(char), wint_t (*change)(wint_t, locale_t)) {
    std::string changed(text);
    if (isAscii(text)) {
        std::ranges::transform(changed, changed.begin(), changeAscii);
        return changed;
    }
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    changed.clear();
    for (std::size_t at = 0, length = 1; at < text.size();) {
        wint_t character = nextCharacter(text, at, length);
        bool isByte = length == 1 && character >= 0x80;
        if (!isByte && unicode) character = change(character, unicode);
        append(changed, character, isByte ? 1 : encodedLength(character));
    }
    return changed;
}

}  // namespace

std::string platform::toLowerUnicode(std::string_view text) {
    return changed(text, platform::toLower, towlower_l);
}

std::string platform::toUpperUnicode(std::string_view text) {
    return changed(text, platform::toUpper, towupper_l);
}
