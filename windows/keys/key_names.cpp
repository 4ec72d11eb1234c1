/*
 * Translates a key of the engine into what Qt and the X server call it. namesOfKey tries the table
 * of named keys first, then the range of function keys, and takes what is left as a character. The
 * order matters: a key in the table keeps its name even if it also carries a character.
 */
#include "windows/keys/key_names.h"

#include <algorithm>

#include "windows/engine_text.h"

namespace {

struct NamedKey {
    uint16_t code;
    Qt::Key qtKey;
    std::uint32_t x11Key;
    const char* text = "";
};

constexpr NamedKey namedKeys[] = {
    {3, Qt::Key_Cancel, 0xff6b},
    {8, Qt::Key_Backspace, 0xff08, "\b"},
    {9, Qt::Key_Tab, 0xff09, "\t"},
    {12, Qt::Key_Clear, 0xff0b},
    {13, Qt::Key_Return, 0xff0d, "\r"},
    {16, Qt::Key_Shift, 0xffe1},
    {17, Qt::Key_Control, 0xffe3},
    {18, Qt::Key_Alt, 0xffe9},
    {20, Qt::Key_CapsLock, 0xffe5},
    {27, Qt::Key_Escape, 0xff1b, "\x1b"},
    {33, Qt::Key_PageUp, 0xff55},
    {34, Qt::Key_PageDown, 0xff56},
    {35, Qt::Key_End, 0xff57},
    {36, Qt::Key_Home, 0xff50},
    {37, Qt::Key_Left, 0xff51},
    {38, Qt::Key_Up, 0xff52},
    {39, Qt::Key_Right, 0xff53},
    {40, Qt::Key_Down, 0xff54},
    {44, Qt::Key_Print, 0xff61},
    {45, Qt::Key_Insert, 0xff63},
    {46, Qt::Key_Delete, 0xffff, "\x7f"},
    {47, Qt::Key_Help, 0xff6a},
    {144, Qt::Key_NumLock, 0xff7f},
    {145, Qt::Key_ScrollLock, 0xff14},
};

constexpr uint16_t f1 = 112;
constexpr uint16_t f16 = 127;
constexpr std::uint32_t x11F1 = 0xffbe;

// X11 keysyms equal the character code below 0x100; others are the Unicode value plus 0x01000000,
// so 0x20ac gives 0x010020ac.
std::uint32_t x11KeyOf(char16_t character) {
    constexpr std::uint32_t otherCharacters = 0x01000000;
    return character < 0x100 ? character : otherCharacters + character;
}

}  // namespace

KeyNames namesOfKey(const ORX_KEY& key) {
    const auto named = std::find_if(std::begin(namedKeys), std::end(namedKeys),
                                    [&](const NamedKey& any) { return any.code == key.code; });
    if (named != std::end(namedKeys)) return {named->qtKey, named->x11Key, named->text, false};
    // Both systems number these keys in sequence, so the distance from F1 carries over: 113 is F2,
    // or 0xffbf.
    if (key.code >= f1 && key.code <= f16)
        return {Qt::Key_F1 + key.code - f1, x11F1 + key.code - f1, "", false};

    // Without a character, the code stands in for it: 65 gives Qt's key "A" but 0x61, the small
    // "a", for the X server, which applies Shift itself.
    const char typed = key.character ? static_cast<char>(key.character) : static_cast<char>(key.code);
    const QString text = fromEngineText({&typed, 1});
    const QChar plain = key.character ? text[0] : text[0].toLower();
    return {text.toUpper()[0].unicode(), x11KeyOf(plain.unicode()), text, key.character != 0};
}
