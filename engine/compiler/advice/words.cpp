#include "compiler/advice/words.h"

#include <algorithm>

#include "compiler/advice/foreign_words.h"
#include "compiler/source/reserved_words.h"
#include "platform/character_kinds.h"
#include "platform/letter_case.h"
#include "platform/text_parts.h"

using platform::equalNoCase;

std::string_view trimmed(std::string_view text) {
    return platform::trimmed(text, " \t\r\n\x1a");
}

static bool isOfWord(char c) {
    bool isLetter = platform::toLower(c) != platform::toUpper(c);
    return isLetter || platform::isDigit(c) || c == '_';
}

std::string_view takeWord(std::string_view& text) {
    text = trimmed(text);
    auto end = std::ranges::find_if_not(text, isOfWord);
    std::string_view word = text.substr(0, size_t(end - text.begin()));
    text.remove_prefix(word.size());
    return word;
}

std::string_view lastWord(std::string_view text) {
    size_t begin = text.size();
    while (begin > 0 && isOfWord(text[begin - 1])) begin--;
    return text.substr(begin);
}

bool hasWord(std::string_view text, std::string_view word) {
    while (!text.empty()) {
        if (equalNoCase(takeWord(text), word)) return true;
        text.remove_prefix(std::min<size_t>(text.size(), 1));
    }
    return false;
}

bool isOneOf(std::string_view word, std::initializer_list<std::string_view> words) {
    return platform::isOneOfNoCase(word, words);
}

bool setsVariable(std::string_view line, std::string_view variable) {
    if (!hasWord(line, variable)) return false;
    std::string_view rest = line, before = takeWord(rest);
    if (isOneOf(before, {"input", "line", "get", "redim", "dim", "static", "global", "const"})) return true;
    bool beginsStatement = true;
    for (rest = line; !rest.empty();) {
        std::string_view word = takeWord(rest);
        if (word.empty()) {
            if (!rest.empty()) beginsStatement = rest[0] == ':';
            rest.remove_prefix(std::min<size_t>(rest.size(), 1));
            continue;
        }
        if (beginsStatement && equalNoCase(word, variable) && trimmed(rest).starts_with('=')) return true;
        beginsStatement = isOneOf(word, {"then", "else", "let", "set", "for"});
    }
    return false;
}

bool beginsArgument(std::string_view behindName) {
    bool isApart = behindName.starts_with(' ') || behindName.starts_with('\t');
    std::string_view argument = trimmed(behindName), rest = argument, word = takeWord(rest);
    if (argument.starts_with('"')) return true;
    if (isApart && argument.size() > 1 && argument[0] == '-') return isOfWord(argument[1]);
    return isApart && !word.empty() && (!lookupReservedWord(word) || isReservedFunction(word));
}
