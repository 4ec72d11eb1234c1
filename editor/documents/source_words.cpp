/*
 * Takes words off the front of a line; a word that doesn't match stays, so callers can try one
 * after another. The views point into the caller's line, which must outlive them.
 */
#include "editor/documents/source_words.h"

#include <algorithm>

#include "platform/letter_case.h"
#include "platform/macro_names.h"

static constexpr std::string_view blanks = " \t";

void SourceWords::SkipBlanks() {
    rest.remove_prefix(std::min(rest.find_first_not_of(blanks), rest.size()));
}

bool SourceWords::Take(std::string_view word) {
    SkipBlanks();
    // The whole name is compared, so "sub" isn't taken from "subtotal".
    if (!platform::equalNoCase(platform::macroNameAtStartOf(rest), word)) return false;
    rest.remove_prefix(word.size());
    return true;
}

std::string_view SourceWords::TakeName() {
    SkipBlanks();
    const std::string_view name = platform::macroNameAtStartOf(rest);
    rest.remove_prefix(name.size());
    return name;
}

bool SourceWords::TakeProcedure() {
    while (Take("private") || Take("static")) continue;
    return Take("sub") || Take("function");
}

std::string_view withoutRemark(std::string_view line) {
    if (SourceWords(line).Take("rem")) return {};
    bool isQuoted = false;
    for (std::size_t place = 0; place < line.size(); place++) {
        // A doubled quote switches twice, so the text stays quoted behind it.
        if (line[place] == '"') isQuoted = !isQuoted;
        if (line[place] == '\'' && !isQuoted) return line.substr(0, place);
    }
    return line;
}

bool endsWithContinuation(std::string_view line) {
    const std::string_view code = withoutRemark(line);
    // The blank before "_" is required, since a name may end in "_". A blank line gives an empty
    // view.
    return code.substr(0, code.find_last_not_of(" \t") + 1).ends_with(" _");
}
