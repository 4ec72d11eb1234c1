/*
 * Searches symbol tables for the name that is the fewest edits away from an unknown one. Each
 * search feeds a single Likeness table by table; as only a strictly smaller distance replaces an
 * earlier find, the order of the tables decides between equals.
 */
#include "compiler/advice/similar_names.h"

#include <algorithm>

#include "compiler/source/reserved_words.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "platform/edit_distance.h"
#include "platform/letter_case.h"

using platform::editDistance, platform::equalNoCase;

namespace {

// Finds the name that is most like another one.
class Likeness {
public:
    // One edit is allowed for 3 to 5 letters, two for 6 to 8: with 7 letters, best starts at 7 / 3
    // + 1 = 3. Shorter names get 0, which no distance can go below, so they find nothing.
    explicit Likeness(std::string_view name)
        : name(name), best(name.size() < shortestName ? 0 : std::max<size_t>(name.size() / 3, 1) + 1) {}

    void Consider(std::string_view other) {
        // The distance is at least the difference in length, so hopeless names are dropped before
        // it is computed.
        size_t longer = std::max(other.size(), name.size()), shorter = std::min(other.size(), name.size());
        if (other.find('_') != other.npos || longer - shorter >= best || equalNoCase(other, name)) return;
        if (size_t distance = editDistance(name, other); distance < best) {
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
            // Reserved words have to be within one edit, however long the name is.
            if (!best || editDistance(name, word.name) > 1) continue;
            std::string written(word.name);
            written[0] = platform::toUpper(written[0]);
            Consider(written);
        }
    }

    // Has to be a copy, since ConsiderReservedWords passes a local string.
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
    // Types that getNamedTypeWord doesn't resolve for this owner are passed over, so they aren't
    // offered.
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
    // The class itself comes before its parents and so wins a tie.
    for (const HostClass* owner = &type; owner; owner = owner->parent) likeness.Consider(owner->members);
    return likeness.found;
}
