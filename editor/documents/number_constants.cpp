/*
 * Collects constants as a text of "name=value" lines and looks values up in it. Names are put in
 * lower case on both sides, so letter case doesn't matter. Lines count only if they begin with
 * Const, or with Global and Const.
 */
#include "editor/documents/number_constants.h"

#include <algorithm>
#include <charconv>

#include "editor/documents/source_words.h"
#include "platform/letter_case.h"

static std::string lowerCase(std::string_view name) {
    std::string lower(name);
    std::ranges::transform(lower, lower.begin(), platform::toLower);
    return lower;
}

// Of "A = 1, B% = 2". What is computed is left out.
static void addConstants(std::string& constants, SourceWords words) {
    // "A = 1, B% = 2" adds "a=1" in the first round and "b=2" in the second; the % is passed over
    // in the search for the equals sign.
    while (true) {
        const std::string name = lowerCase(words.TakeName());
        const std::string_view rest = words.Rest();
        const std::size_t equals = rest.find('=');
        if (name.empty() || equals == std::string_view::npos) return;
        const std::size_t start = std::min(rest.find_first_not_of(" \t", equals + 1), rest.size());
        int value = 0;
        const auto [end, error] = std::from_chars(rest.data() + start, rest.data() + rest.size(), value);
        const std::string_view behind(end, rest.data() + rest.size());
        const std::size_t next = std::min(behind.find_first_not_of(" \t"), behind.size());
        // "2 * 3" and "1.5" begin with digits too, but what follows shows that they aren't whole
        // numbers, so they are left out.
        const bool isWhole =
            next == behind.size() || std::string_view(",:'").find(behind[next]) != std::string_view::npos;
        if (error == std::errc() && isWhole) constants += name + '=' + std::to_string(value) + '\n';
        const std::size_t comma = behind.find(',');
        if (comma == std::string_view::npos) return;
        words = SourceWords(behind.substr(comma + 1));
    }
}

std::string numberConstants(const TextLines& lines) {
    std::string constants;
    for (std::size_t line = 0; line < lines.Count(); line++) {
        SourceWords words(lines[line].text);
        words.Take("global");
        if (words.Take("const")) addConstants(constants, words);
    }
    return constants;
}

std::optional<int> constantNamed(std::string_view name, std::string_view constants) {
    // The line break and the equals sign keep "wide" from matching "awide=1" or "wider=1". Of
    // several equal names the first counts.
    const std::string wanted = '\n' + lowerCase(name) + '=';
    const std::string all = '\n' + std::string(constants);
    const std::size_t found = all.find(wanted);
    if (name.empty() || found == std::string::npos) return {};
    int value = 0;
    std::from_chars(all.data() + found + wanted.size(), all.data() + all.size(), value);
    return value;
}
