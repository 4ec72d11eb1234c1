#include "compiler/advice/similar_names.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "compiler/source/reserved_words.h"
#include "core/codes/builtins.h"
#include "core/symbols/name_scopes.h"
#include "platform/letter_case.h"

using platform::equalNoCase;

size_t differingLetters(std::string_view left, std::string_view right) {
    std::vector<size_t> older, last(right.size() + 1), row(right.size() + 1);
    std::iota(last.begin(), last.end(), 0);
    auto isSame = [&](size_t i, size_t j) {
        return platform::toLower(left[i]) == platform::toLower(right[j]);
    };
    for (size_t i = 0; i < left.size(); i++) {
        row[0] = i + 1;
        for (size_t j = 0; j < right.size(); j++) {
            row[j + 1] = std::min({last[j] + !isSame(i, j), row[j] + 1, last[j + 1] + 1});
            if (i > 0 && j > 0 && isSame(i, j - 1) && isSame(i - 1, j))
                row[j + 1] = std::min(row[j + 1], older[j - 1] + 1);
        }
        older = last;
        last = row;
    }
    return last.back();
}

std::string similarName(const NameScopes& names, std::string_view name, bool isType) {
    constexpr size_t shortestName = 3;
    if (name.size() < shortestName) return "";
    size_t best = std::max<size_t>(name.size() / 3, 1) + 1;
    std::string found;
    auto consider = [&](std::string_view other) {
        size_t longer = std::max(other.size(), name.size()), shorter = std::min(other.size(), name.size());
        if (other.find('_') != other.npos || longer - shorter >= best || equalNoCase(other, name)) return;
        if (size_t distance = differingLetters(name, other); distance < best) {
            best = distance;
            found = other;
        }
    };
    auto considerAll = [&](const SymbolTable& table) {
        for (const Symbol* symbol = table.First(); symbol; symbol = symbol->next) consider(symbol->name);
    };
    if (isType) {
        considerAll(names.unitTypes);
    } else {
        considerAll(names.localNames);
        considerAll(names.unitNames);
        for (const Builtin& row : builtinTable) consider(row.name);
    }
    for (const ReservedWord& word : allReservedWords()) {
        if (differingLetters(name, word.name) > 1) continue;
        std::string written(word.name);
        written[0] = platform::toUpper(written[0]);
        consider(written);
    }
    return found;
}
