#include "designeragent/loops/loop_aliases.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <unordered_set>

#include "designeragent/catalogue/table_classes.h"
#include "platform/unicode_case.h"
#include "reporting/universe/names.h"
#include "reporting/universe/open_loops.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

namespace {

// The end of the join that will lead to the alias.
const JoinEnd& keyOf(const Universe& universe, const LoopAlias& alias) {
    const auto& ends = (*universe.Joins().Find(alias.join))->ends;
    return ends[ends[0].table == alias.table];
}

// The names of a table's objects, measures first.
class ObjectNames {
public:
    explicit ObjectNames(const Universe& universe) {
        for (bool areMeasures : {true, false}) {
            for (const Object* object : universe.Objects()) {
                if (((*object)->qualification == Qualification::measure) != areMeasures) continue;
                for (ElementId table : tablesIn(universe, (*object)->select))
                    names[table].push_back((*object)->name);
            }
        }
    }

    // Empty: it has none.
    std::string Of(ElementId table) const {
        auto found = names.find(table);
        if (found == names.end()) return "";
        constexpr std::size_t most = 3;
        std::string text;
        for (std::size_t i = 0; i < std::min(found->second.size(), most); ++i)
            text += (i == 0 ? "" : ", ") + found->second[i];
        return found->second.size() > most ? text + " ..." : text;
    }

private:
    std::map<ElementId, std::vector<std::string>> names;
};

}  // namespace

LoopAliases::LoopAliases(const Universe& ofUniverse) : universe(ofUniverse) {
    std::unordered_set<ElementId> moved;
    auto isTaken = [this](const std::string& wish) { return names.contains(platform::toLowerUnicode(wish)); };
    auto take = [this](std::string name) {
        names.insert(platform::toLowerUnicode(name));
        return name;
    };
    for (std::optional<LoopAlias>& found : findLoopAliases(universe, findOpenLoops(universe))) {
        if (!found || !moved.insert(found->join).second) continue;
        LoopAlias& alias = aliases.emplace_back(std::move(*found));
        alias.name = take(aliasNameByKey(universe, keyOf(universe, alias), alias.table, isTaken));
        for (LoopAlias::Entailed& entailed : alias.entailed)
            entailed.name = take(freeAliasName(universe, entailed.table, isTaken));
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
    std::vector<ElementId> tables;
    for (LoopAlias alias : chosen) {
        if (!withEntailed) alias.entailed.clear();
        std::ranges::copy(addLoopAlias(universe, alias), std::back_inserter(tables));
    }
    addClassesOfTables(universe, tables, {});
    Selection added;
    for (ElementId table : tables) added.insert({ElementKind::table, table});
    universe.Select(std::move(added));
}

std::string textOfChangedMeanings(const Universe& universe, const std::vector<LoopAlias>& chosen) {
    ObjectNames names(universe);
    std::vector<std::string> lines;
    for (const LoopAlias& alias : chosen) {
        std::string objects = names.Of(keyOf(universe, alias).table), others = names.Of(alias.table);
        if (!objects.empty() && !others.empty()) lines.push_back(objects + " by " + others);
    }
    constexpr std::size_t most = 5;
    std::string text;
    for (std::size_t i = 0; i < std::min(lines.size(), most); ++i) text += "\n    " + lines[i];
    if (lines.size() > most) text += "\n    and " + std::to_string(lines.size() - most) + " more";
    if (lines.empty()) return "";
    return "These objects find other rows together then, or none, as their join leads to the alias. So do "
           "those of tables that lead to theirs. The class of the alias has what they mean now:" +
           text;
}
