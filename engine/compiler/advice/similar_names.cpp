#include "compiler/advice/similar_names.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "compiler/source/reserved_words.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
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

namespace {

// Finds the name that is most like another one.
class Likeness {
public:
    explicit Likeness(std::string_view name)
        : name(name), best(name.size() < shortestName ? 0 : std::max<size_t>(name.size() / 3, 1) + 1) {}

    void Consider(std::string_view other) {
        size_t longer = std::max(other.size(), name.size()), shorter = std::min(other.size(), name.size());
        if (other.find('_') != other.npos || longer - shorter >= best || equalNoCase(other, name)) return;
        if (size_t distance = differingLetters(name, other); distance < best) {
            best = distance;
            found = other;
        }
    }
    void Consider(const SymbolTable& table) {
        for (const Symbol* symbol = table.First(); symbol; symbol = symbol->next)
            if (symbol->kind != SymbolKind::Placeholder) Consider(symbol->name);
    }
    void ConsiderReservedWords() {
        for (const ReservedWord& word : allReservedWords()) {
            if (!best || differingLetters(name, word.name) > 1) continue;
            std::string written(word.name);
            written[0] = platform::toUpper(written[0]);
            Consider(written);
        }
    }

    std::string found;

private:
    static constexpr size_t shortestName = 3;

    std::string_view name;
    size_t best;  // fewer letters have to differ
};

}  // namespace

std::string similarName(const NameScopes& names, std::string_view name) {
    Likeness likeness(name);
    for (const SymbolTable* table :
         {&names.localNames, &names.unitNames, &names.temporaryNames, &names.registeredNames})
        likeness.Consider(*table);
    likeness.ConsiderReservedWords();
    return likeness.found;
}

std::string similarVariable(const NameScopes& names, std::string_view name) {
    Likeness likeness(name);
    likeness.Consider(names.localNames);
    likeness.Consider(names.unitNames);
    return likeness.found;
}

std::string similarType(const NameScopes& names, std::string_view name) {
    Likeness likeness(name);
    likeness.Consider(names.unitTypes);
    for (const SymbolTable* table : {&names.temporaryTypes, &names.registeredTypes})
        for (const Symbol* type = table->First(); type; type = type->next)
            if (getNamedTypeWord(names.owner, type->name, false)) likeness.Consider(type->name);
    for (const char* type :
         {"Integer", "Long", "Single", "Double", "Currency", "String", "Variant", "Object"})
        likeness.Consider(type);
    return likeness.found;
}

std::string similarMember(const HostClass& type, std::string_view name) {
    Likeness likeness(name);
    for (const HostClass* owner = &type; owner; owner = owner->parent) likeness.Consider(owner->members);
    return likeness.found;
}
