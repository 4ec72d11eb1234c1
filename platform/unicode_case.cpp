#include "platform/unicode_case.h"

#include <locale.h>
#include <wctype.h>

#include <algorithm>

#include "platform/letter_case.h"
#include "platform/utf8.h"

namespace {

bool isAscii(std::string_view text) {
    return std::ranges::all_of(text, [](char c) { return static_cast<unsigned char>(c) < 0x80; });
}

std::string changed(std::string_view text, char (*changeAscii)(char), wint_t (*change)(wint_t, locale_t)) {
    std::string changed(text);
    if (isAscii(text)) {
        std::ranges::transform(changed, changed.begin(), changeAscii);
        return changed;
    }
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    changed.clear();
    while (!text.empty()) {
        std::string_view bytes = text;
        const char32_t character = platform::takeCharacter(text);
        bytes.remove_suffix(text.size());
        if (character == platform::noCharacter || !unicode)
            changed += bytes;
        else
            platform::appendUtf8(changed, change(character, unicode));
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
