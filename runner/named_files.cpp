/*
 * Collects the quoted file names that stand behind BasicLib or an include instruction, line by
 * line, without looking whether the files exist.
 */
#include "runner/named_files.h"

#include <algorithm>

#include "platform/include_instruction.h"
#include "platform/letter_case.h"
#include "platform/text_parts.h"

// Behind the word, if the line has it outside of texts and comments.
static std::string_view behindBasicLib(std::string_view line) {
    constexpr std::string_view word = "basiclib";
    for (std::size_t i = 0; i < line.size() && line[i] != '\''; i++) {
        // Jumps to the closing quote, so the word and apostrophes in texts don't count; an
        // unclosed text runs to the end of the line.
        if (line[i] == '"') i = std::min(line.find('"', i + 1), line.size() - 1);
        if (platform::equalNoCase(line.substr(i, word.size()), word)) return line.substr(i + word.size());
    }
    return {};
}

static void addQuoted(std::vector<std::string>& names, std::string_view text) {
    std::size_t start = text.find_first_of("\"'");
    if (start == std::string_view::npos) return;
    // The closing mark must equal the opening one; a name without it is dropped.
    std::size_t end = text.find(text[start], start + 1);
    if (end != std::string_view::npos) names.emplace_back(text.substr(start + 1, end - start - 1));
}

NamedFiles namedFilesIn(std::string_view source) {
    NamedFiles named;
    while (!source.empty()) {
        const std::string_view line = platform::takeUntil(source, "\r\n");
        addQuoted(named.modules, behindBasicLib(line));
        addQuoted(named.includes, platform::behindInclude(line));
    }
    return named;
}
