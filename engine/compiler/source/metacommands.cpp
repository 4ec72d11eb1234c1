/*
 * Carries out metacommands: they include a file, switch C escapes in string literals or set the
 * order of dates. Metacommand takes the first word off the text, and the helpers read on from what
 * is left of the same view. The switch and its saved values last between calls. ApplyCStrings
 * doesn't look at the switch, so its caller has to.
 */
#include "compiler/source/metacommands.h"

#include <charconv>
#include <string>

#include "compiler/parser.h"
#include "core/codes/keyword_ids.h"
#include "core/values/international.h"
#include "platform/letter_case.h"
#include "platform/text_parts.h"

namespace {

constexpr std::string_view blanks = " \t\f\v";

std::string_view withoutBlanks(std::string_view text) {
    return platform::trimmed(text, blanks);
}

// The character that ended the word stays at the front of text. Without one, the whole text is the
// word and text becomes empty.
std::string_view takeWord(std::string_view& text, std::string_view ends) {
    std::string_view word = text.substr(0, text.find_first_of(ends));
    text.remove_prefix(word.size());
    return word;
}

bool isEmptyOrComment(std::string_view text) {
    text = withoutBlanks(text);
    return text.empty() || text[0] == '\'';
}

// Between two quotation marks of one kind, with nothing but a comment behind them. Empty for anything else.
std::string_view quotedName(std::string_view text) {
    size_t first = text.find_first_of("'\"");
    if (first == std::string_view::npos) return {};
    // Only the same mark closes the name, so "it's.txt" in double marks keeps its apostrophe.
    size_t last = text.find(text[first], first + 1);
    if (last == std::string_view::npos || !isEmptyOrComment(text.substr(last + 1))) return {};
    return withoutBlanks(text.substr(first + 1, last - first - 1));
}

// At most three digits; hexadecimal ones stop before the value gets too large for a character. -1 without
// any.
int takeDigits(std::string_view& text, int base) {
    int value = -1;
    for (int count = 0; count < 3 && !text.empty(); count++) {
        int digit = 0;
        if (std::from_chars(text.data(), text.data() + 1, digit, base).ec != std::errc()) break;
        int next = (count ? value * base : 0) + digit;
        // For 1FF the value goes from 1 to 31, and 511 would be too large, so the last F stays in
        // the text as an ordinary character.
        if (base == 16 && next > 255) break;
        value = next;
        text.remove_prefix(1);
    }
    return value;
}

}  // namespace

void Metacommands::Metacommand(std::string_view text) {
    // Quotation marks end the word too, so include:'a.txt' needs no blank before the name.
    std::string_view word = takeWord(text, " \t\f\v'\"");
    if (platform::equalNoCase(word, "include") || platform::equalNoCase(word, "include:"))
        return Include(text);
    if (platform::equalNoCase(word, "cstrings")) return CStrings(true, text);
    if (platform::equalNoCase(word, "nocstrings")) return CStrings(false, text);
    // Exactly one character is dropped between the colon and the order. A second blank, or an
    // order that isn't known, ends in the error below.
    if (platform::equalNoCase(word, "option:") && !text.empty() && SetDateOrder(text.substr(1))) return;
    compiler.errors.RaiseError(Message::InvalidMetacommand);
}

void Metacommands::Include(std::string_view rest) {
    if (!compiler.IsEnabled(keywordId::Include)) return compiler.CheckEnabled(keywordId::Include);
    std::string name(quotedName(rest));
    if (name.empty()) compiler.errors.Stop(compiler.errors.Raise(Message::BadFileName));
    compiler.source.OpenInclude(name);
}

void Metacommands::CStrings(bool on, std::string_view rest) {
    if (isEmptyOrComment(rest)) {
        cStrings = on;
        return;
    }
    rest = withoutBlanks(rest);
    std::string_view word = takeWord(rest, blanks);
    bool saves = platform::equalNoCase(word, "save");
    // Only cstrings can restore; nocstrings restore is an error.
    bool restores = on && platform::equalNoCase(word, "restore");
    if (saves) SaveCStrings(on);
    if (restores) RestoreCStrings();
    if (!(saves || restores) || !isEmptyOrComment(rest))
        compiler.errors.RaiseError(Message::InvalidMetacommand);
}

void Metacommands::SaveCStrings(bool on) {
    constexpr size_t mostSaved = 32;
    // With 32 values saved, a further save is refused and the switch keeps its value.
    if (savedCStrings.size() == mostSaved) {
        compiler.errors.RaiseError(Message::CStringsNestedTooDeeply);
        return;
    }
    savedCStrings.push_back(cStrings);
    cStrings = on;
}

void Metacommands::RestoreCStrings() {
    if (savedCStrings.empty()) {
        compiler.errors.RaiseError(Message::RestoreWithoutSave);
        return;
    }
    cStrings = savedCStrings.back();
    savedCStrings.pop_back();
}

// What stands behind a backslash. A character that has no meaning there stands for itself.
char Metacommands::TakeEscape(std::string_view& text) {
    constexpr std::string_view letters = "abfnrtv", characters = "\a\b\f\n\r\t\v";
    // The text must not be empty, which ApplyCStrings sees to.
    char first = text[0];
    if (first == 'x') text.remove_prefix(1);
    int value = takeDigits(text, first == 'x' ? 16 : 8);
    // Only octal digits can get past 255: 777 gives 511. Hexadecimal ones stop earlier, but at
    // least one has to follow the x.
    if (value > 255 || (first == 'x' && value < 0))
        compiler.errors.RaiseError(Message::InvalidEscapeSequence);
    if (value >= 0) return char(value);
    if (first == 'x') return first;
    text.remove_prefix(1);
    // Both strings have the same order: n is at index 3 of letters, and the line feed at index 3
    // of characters.
    size_t letter = letters.find(first);
    return letter == std::string_view::npos ? first : characters[letter];
}

void Metacommands::ApplyCStrings(std::string& literal) {
    // The result is built apart, because rest is a view into literal and would be spoiled by
    // changes to it.
    std::string applied;
    for (std::string_view rest = literal; !rest.empty();) {
        char character = rest[0];
        rest.remove_prefix(1);
        // A backslash at the very end has nothing to escape and stays as it is.
        applied += character == '\\' && !rest.empty() ? TakeEscape(rest) : character;
    }
    literal = applied;
}

bool Metacommands::SetDateOrder(std::string_view order) {
    if (order == "restore") {
        reloadInternationalSettings(compiler.instance);
        return true;
    }
    if (order != "ym" && order != "yd" && order != "my" && order != "dy") return false;
    compiler.instance.international->yearFirst = order[0] == 'y';
    // One of the two letters is always missing, and find gives npos for it, which is larger than
    // any position. So ym and my put the month first, and yd and dy the day.
    compiler.instance.international->monthBeforeDay = order.find('m') < order.find('d');
    return true;
}
