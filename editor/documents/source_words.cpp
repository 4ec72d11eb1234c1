#include "editor/documents/source_words.h"

#include <algorithm>

#include "platform/letter_case.h"

static constexpr std::string_view blanks = " \t";
static constexpr std::string_view behindNames = " \t%&!#@$(:'";

void SourceWords::SkipBlanks() {
    rest.remove_prefix(std::min(rest.find_first_not_of(blanks), rest.size()));
}

bool SourceWords::Take(std::string_view word) {
    SkipBlanks();
    std::string_view next = rest.substr(0, rest.find_first_of(behindNames));
    if (!platform::equalNoCase(next, word)) return false;
    rest.remove_prefix(word.size());
    return true;
}

std::string_view SourceWords::TakeName() {
    SkipBlanks();
    std::string_view name = rest.substr(0, rest.find_first_of(behindNames));
    rest.remove_prefix(name.size());
    return name;
}

bool SourceWords::TakeProcedure() {
    while (Take("private") || Take("static")) continue;
    return Take("sub") || Take("function");
}

bool beginsMain(std::string_view line) {
    SourceWords words(line);
    return words.TakeProcedure() && words.Take("main");
}
