#include "designeragent/loops/loop_aliases.h"

#include <algorithm>

#include "outside/mavik/universe/names.h"

using namespace mavik;

LoopAliases::LoopAliases(const Universe& ofUniverse) : universe(ofUniverse) {
    auto isTaken = [this](const std::string& name) { return IsProposed(name); };
    for (const JoinLoop& loop : JoinGraph(universe).Loops()) {
        std::optional<LoopAlias> found = findLoopAlias(universe, loop);
        if (!found || std::ranges::find(aliases, found->join, &LoopAlias::join) != aliases.end()) continue;
        LoopAlias& alias = aliases.emplace_back(std::move(*found));
        alias.name = freeAliasName(universe, alias.table, isTaken);
        for (LoopAlias::Entailed& entailed : alias.entailed)
            entailed.name = freeAliasName(universe, entailed.table, isTaken);
    }
}

bool LoopAliases::IsProposed(const std::string& name) const {
    auto isIt = [&](const auto& alias) { return universe.IsSameName(alias.name, name); };
    return std::ranges::any_of(aliases, [&](const LoopAlias& alias) {
        return isIt(alias) || std::ranges::any_of(alias.entailed, isIt);
    });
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
    if (!universe.IsSameName(aliases[alias].name, name) && IsProposed(name))
        throw UniverseError("Another alias is to be called " + name + " already.");
    aliases[alias].name = name;
}

void createLoopAliases(Universe& universe, const std::vector<LoopAlias>& chosen, bool withEntailed) {
    Selection added;
    for (LoopAlias alias : chosen) {
        if (!withEntailed) alias.entailed.clear();
        for (ElementId table : addLoopAlias(universe, alias)) added.insert({ElementKind::table, table});
    }
    universe.Select(std::move(added));
}
