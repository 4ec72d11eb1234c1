/*
 * Proposes alias tables for the joins and tables of open loops, and creates those that are chosen.
 * The constructor merges the proposals of all loops into one list and names them as it goes, since
 * a name has to be free in the universe and also differ from the names given before it. All names
 * are held in lower case in one set, which Rename has to keep in step with the list. When the
 * proposals are built anew, TakeTypedNames carries a user's names over from the former object.
 */
#include "designeragent/loops/loop_aliases.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <utility>

#include "designeragent/catalogue/table_classes.h"
#include "platform/unicode_case.h"
#include "reporting/universe/names.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/table_roles.h"

using namespace reporting;

LoopAliases::LoopAliases(const Universe& ofUniverse) : LoopAliases(ofUniverse, findOpenLoops(ofUniverse)) {}

LoopAliases::LoopAliases(const Universe& ofUniverse, std::vector<OpenLoop> loops) : universe(ofUniverse) {
    std::set<std::pair<ElementId, ElementId>> known;
    auto isTaken = [this](const std::string& wish) { return names.contains(platform::toLowerUnicode(wish)); };
    auto take = [this](std::string name) {
        names.insert(platform::toLowerUnicode(name));
        return name;
    };
    for (OpenLoop& loop : loops) {
        for (LoopAlias& found : loop.aliases) {
            // Several loops can propose an alias for the same join and table. The first proposal
            // is kept and the later ones are dropped, so this pair identifies an alias.
            if (!known.insert({found.join, found.table}).second) continue;
            LoopAlias& alias = aliases.emplace_back(std::move(found));
            alias.name =
                take(aliasNameByKey(universe, keyOf(universe, alias), alias.table, isTaken, alias.isBeside));
            for (LoopAlias::Companion& companion : alias.companions) {
                const std::string name =
                    alias.name + '_' +
                    splitTableName((*universe.Tables().Find(companion.table))->name).back();
                // With an alias Sales_2 and a companion table dbo.City, the wish is Sales_2_City.
                // If that is too long or in use, freeAliasName finds another.
                const bool isFree = name.size() <= longestName && !universe.FindTable(name) && !isTaken(name);
                companion.name = take(isFree ? name : freeAliasName(universe, companion.table, isTaken));
            }
        }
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
    // The alias gives up its own name first, so that a change from Orders to ORDERS doesn't
    // collide with itself.
    names.erase(platform::toLowerUnicode(aliases[alias].name));
    bool isFree = names.insert(platform::toLowerUnicode(name)).second;
    if (isFree) aliases[alias].name = name;
    // Puts the old name back if the new one was refused; otherwise the name is in the set already.
    names.insert(platform::toLowerUnicode(aliases[alias].name));
    if (!isFree) throw UniverseError("Another alias is to be called " + name + " already.");
    renamed.insert({aliases[alias].join, aliases[alias].table});
}

void LoopAliases::TakeTypedNames(const LoopAliases& former) {
    for (const LoopAlias& typed : former.aliases) {
        if (!former.renamed.contains({typed.join, typed.table})) continue;
        auto same = std::ranges::find_if(aliases, [&](const LoopAlias& alias) {
            return alias.join == typed.join && alias.table == typed.table;
        });
        if (same == aliases.end()) continue;
        try {
            // Rename also marks the alias as renamed here, so the name survives the next takeover
            // too. If it throws, the proposed name stays.
            Rename(std::size_t(same - aliases.begin()), typed.name);
        } catch (const UniverseError&) {
            // Another alias has this name now.
        }
    }
}

void createLoopAliases(Universe& universe, const std::vector<LoopAlias>& chosen) {
    std::vector<ElementId> tables;
    // One proposal can yield several tables, and all of them get classes and are selected.
    for (const LoopAlias& alias : chosen)
        std::ranges::copy(addLoopAlias(universe, alias), std::back_inserter(tables));
    addClassesOfTables(universe, tables, {});
    Selection added;
    for (ElementId table : tables) added.insert({ElementKind::table, table});
    universe.Select(std::move(added));
}
