#include "services/keys/key_text.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "core/errors/error.h"
#include "platform/letter_case.h"

namespace {

constexpr uint16_t shift = 16, control = 17, alt = 18, enter = 13;

struct NamedKey {
    std::string_view name;
    uint16_t code;
};
constexpr NamedKey namedKeys[] = {
    {"CAPSLOCK", 20}, {"NUMLOCK", 144}, {"SCROLLOCK", 145}, {"ESCAPE", 27}, {"ESC", 27},    {"ENTER", 13},
    {"HELP", 47},     {"PRTSC", 44},    {"TAB", 9},         {"BREAK", 3},   {"CLEAR", 12},  {"BACKSPACE", 8},
    {"BS", 8},        {"BKSP", 8},      {"DELETE", 46},     {"DEL", 46},    {"INSERT", 45}, {"LEFT", 37},
    {"RIGHT", 39},    {"UP", 38},       {"DOWN", 40},       {"PGUP", 33},   {"PGDN", 34},   {"HOME", 36},
    {"END", 35},      {"F1", 112},      {"F2", 113},        {"F3", 114},    {"F4", 115},    {"F5", 116},
    {"F6", 117},      {"F7", 118},      {"F8", 119},        {"F9", 120},    {"F10", 121},   {"F11", 122},
    {"F12", 123},     {"F13", 124},     {"F14", 125},       {"F15", 126},   {"F16", 127},
};

// The keys of the US layout that aren't letters, with their characters without and with Shift.
struct LayoutKey {
    char plain;
    char shifted;
    uint16_t code;
};
constexpr LayoutKey layout[] = {
    {'0', ')', 48},  {'1', '!', 49},       {'2', '@', 50},  {'3', '#', 51},   {'4', '$', 52},
    {'5', '%', 53},  {'6', '^', 54},       {'7', '&', 55},  {'8', '*', 56},   {'9', '(', 57},
    {' ', ' ', 32},  {';', ':', 186},      {'=', '+', 187}, {',', '<', 188},  {'-', '_', 189},
    {'.', '>', 190}, {'/', '?', 191},      {'`', '~', 192}, {'[', '{', 219},  {'\\', '|', 220},
    {']', '}', 221}, {'\'', '"', 222},     {'\t', '\t', 9}, {'\r', '\r', 13}, {'\n', '\n', 13},
    {'\b', '\b', 8}, {'\x1b', '\x1b', 27},
};

struct Key {
    QueuedKey queued;
    bool needsShift = false;
};

// A character that the layout lacks has no key code, and is typed directly.
Key keyOf(char character) {
    auto typed = uint8_t(character);
    char upper = platform::toUpper(character);
    if (upper >= 'A' && upper <= 'Z') return {{uint16_t(upper), typed}, character == upper};
    for (const LayoutKey& key : layout) {
        if (character == key.plain) return {{key.code, typed}};
        if (character == key.shifted) return {{key.code, typed}, true};
    }
    return {{0, typed}};
}

bool isLetter(QueuedKey key) {
    return key.character && key.code >= 'A' && key.code <= 'Z';
}

uint8_t withShift(uint8_t character) {
    for (const LayoutKey& key : layout)
        if (char(character) == key.plain) return uint8_t(key.shifted);
    return uint8_t(platform::toUpper(char(character)));
}

class Parser {
public:
    Parser(std::string_view keyText, std::vector<QueuedKey>& keyQueue) : text(keyText), queue(keyQueue) {}

    KeyTextError Parse() {
        while (!text.empty()) {
            char character = text.front();
            text.remove_prefix(1);
            if (uint16_t modifier = ModifierOf(character)) {
                Add({modifier});
                open.push_back(modifier);
                continue;
            }
            if (character == '(') {
                open.push_back(group);
                continue;
            }
            if (character == ')' && std::ranges::find(open, group) != open.end()) {
                ReleaseModifiers();
                open.pop_back();
            } else if (character == '{') {
                if (KeyTextError error = ParseBraces(); error != KeyTextError::None) return error;
            } else if (character == '~') {
                Add({enter});
            } else {
                Type(keyOf(character), 1);
            }
            ReleaseModifiers();
        }
        ReleaseModifiers();
        return open.empty() ? KeyTextError::None : KeyTextError::OpenGroup;
    }

private:
    static constexpr uint16_t group = 0;

    static uint16_t ModifierOf(char character) {
        switch (character) {
            case '+': return shift;
            case '^': return control;
            case '%': return alt;
            default: return 0;
        }
    }

    // Releases modifiers whose key or group has ended.
    void ReleaseModifiers() {
        while (!open.empty() && open.back() != group) {
            Add({open.back()});
            open.pop_back();
        }
    }

    void Add(QueuedKey key, std::size_t count = 1) {
        constexpr std::size_t most = 1'000'000;
        if (count > most || queue.size() + count > most) throw orxError(Message::OutOfMemory);
        queue.insert(queue.end(), count, key);
    }

    // "%N" is Alt+N without Shift.
    void Type(Key key, std::size_t count) {
        bool isCommand =
            std::ranges::any_of(open, [](uint16_t held) { return held == control || held == alt; });
        if (isCommand && isLetter(key.queued)) {
            key.needsShift = false;
            key.queued.character = uint8_t(platform::toLower(char(key.queued.character)));
        }
        if (key.needsShift) Add({shift});
        Add(key.queued, count);
        if (key.needsShift) Add({shift});
    }

    // A name of one character is that character.
    static bool LookUp(std::string_view name, Key& key) {
        for (const NamedKey& named : namedKeys) {
            if (platform::compareNoCase(named.name, name) != 0) continue;
            key = {{named.code}};
            return true;
        }
        if (name.size() != 1) return false;
        key = keyOf(name[0]);
        return true;
    }

    KeyTextError ParseBraces() {
        Key key;
        bool isLiteral = !text.empty() && (text.front() == '}' || text.front() == ' ');
        if (isLiteral) {
            key = keyOf(text.front());
            text.remove_prefix(1);
        }
        std::size_t end = text.find_first_of(" }");
        if (end == text.npos) return KeyTextError::OpenBrace;
        if (!isLiteral && !LookUp(text.substr(0, end), key)) return KeyTextError::UnknownKey;

        long count = text[end] == '}' ? 1 : std::strtol(std::string(text.substr(end)).c_str(), nullptr, 10);
        if (count <= 0) return KeyTextError::BadCount;
        std::size_t close = text.find('}', end);
        if (close == text.npos) return KeyTextError::OpenBrace;
        Type(key, std::size_t(count));
        text.remove_prefix(close + 1);
        return KeyTextError::None;
    }

    std::string_view text;
    std::vector<QueuedKey>& queue;
    std::vector<uint16_t> open;  // modifiers that are held, and groups
};

}  // namespace

KeyTextError preprocessKeys(std::string_view text, std::vector<QueuedKey>& queue) {
    return Parser(text, queue).Parse();
}

std::vector<ORX_KEY> keyEvents(const std::vector<QueuedKey>& queue) {
    std::vector<ORX_KEY> events;
    bool isHeld[3] = {};  // Shift, Ctrl and Alt
    for (const QueuedKey& key : queue) {
        if (key.code >= shift && key.code <= alt) {
            bool& held = isHeld[key.code - shift];
            held = !held;
            events.push_back({key.code, 0, held});
            continue;
        }
        uint8_t character = isHeld[0] && key.character ? withShift(key.character) : key.character;
        events.push_back({key.code, character, 1});
        events.push_back({key.code, character, 0});
    }
    return events;
}
