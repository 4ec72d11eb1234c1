#include "designeragent/loops/loop_aliases.h"

#include <algorithm>
#include <unordered_set>

#include "platform/unicode_case.h"
#include "reporting/universe/names.h"

using namespace reporting;

LoopAliases::LoopAliases(const Universe& ofUniverse) : universe(ofUniverse) {
    std::unordered_set<ElementId> moved;
    auto takeName = [this](ElementId table) {
        std::string name = freeAliasName(universe, table, [this](const std::string& wish) {
            return names.contains(platform::toLowerUnicode(wish));
        });
        names.insert(platform::toLowerUnicode(name));
        return name;
    };
    for (std::optional<LoopAlias>& found : findLoopAliases(universe, JoinGraph(universe).Loops())) {
        if (!found || !moved.insert(found->join).second) continue;
        LoopAlias& alias = aliases.emplace_back(std::move(*found));
        alias.name = takeName(alias.table);
        for (LoopAlias::Entailed& entailed : alias.entailed) entailed.name = takeName(entailed.table);
    }
}

std::vector<ElementId> LoopAliases::Tables() const {
    std::vector<ElementId> tables;
    for (const LoopAlias& alias : aliases) {
        if (std::ranges::find(tables, alias.table) == tables.end()) tables.push_back(alias.table);
    }
    return tables;
}

void LoopAliases::Rename(std::size_t alias, const std::string& typed) {
    std::string name = checkName(universe, {ElementKind::table, 0}, typed);
    names.erase(platform::toLowerUnicode(aliases[alias].name));
    bool isFree = names.insert(platform::toLowerUnicode(name)).second;
    if (isFree) aliases[alias].name = name;
    names.insert(platform::toLowerUnicode(aliases[alias].name));
    if (!isFree) throw UniverseError("Another alias is to be called " + name + " already.");
}

void createLoopAliases(Universe& universe, const std::vector<LoopAlias>& chosen, bool withEntailed) {
    Selection added;
    for (LoopAlias alias : chosen) {
        if (!withEntailed) alias.entailed.clear();
        for (ElementId table : addLoopAlias(universe, alias)) added.insert({ElementKind::table, table});
    }
    universe.Select(std::move(added));
}
