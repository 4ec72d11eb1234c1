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

namespace {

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

// Whether no other key of its rows leads to the table itself: there, tables refer to each other.
bool isOnlyKey(const Universe& universe, const LoopAlias& alias) {
    ElementId rows = keyOf(universe, alias).table;
    return std::ranges::none_of(linksOf(universe), [&](const TableLink& link) {
        return link.Touches(rows) && link.Touches(alias.table) &&
               referredTable(universe, link) == alias.table && link.joins.front()->Id() != alias.join;
    });
}

// "person_text" describes a person, and "author_text" the author. The county of library_town is that of the
// library. Where that is too long or taken, the alias gives fewer of its words. Empty: no such name is free.
std::string nameOfCompanion(const Universe& universe, const LoopAlias& alias, ElementId table,
                            const IsTakenName& isTaken) {
    auto nameOf = [&](ElementId id) { return splitTableName((*universe.Tables().Find(id))->name).back(); };
    const std::string described = nameOf(alias.table), name = nameOf(table);
    std::string words = alias.name, rest = '_' + name;
    if (name.size() > described.size() && name.starts_with(described))
        rest = name.substr(described.size());
    else if (words.ends_with('_' + described))
        words.resize(words.size() - described.size() - 1);
    for (;; words.resize(words.rfind('_'))) {
        std::string wish = words + rest;
        if (wish.size() <= longestName && !universe.FindTable(wish) && !isTaken(wish)) return wish;
        if (words.find('_') == words.npos) return "";
    }
}

std::string textOfLines(const std::vector<std::string>& lines) {
    constexpr std::size_t most = 5;
    std::string text;
    for (std::size_t i = 0; i < std::min(lines.size(), most); ++i) text += "\n    " + lines[i];
    if (lines.size() > most) text += "\n    and " + std::to_string(lines.size() - most) + " more";
    return text;
}

}  // namespace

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
            if (!known.insert({found.join, found.table}).second) continue;
            LoopAlias& alias = aliases.emplace_back(std::move(found));
            alias.name =
                take(aliasNameByKey(universe, keyOf(universe, alias), alias.table, isTaken, alias.isBeside));
            for (LoopAlias::Companion& companion : alias.companions) {
                std::string name = nameOfCompanion(universe, alias, companion.table, isTaken);
                companion.name =
                    take(name.empty() ? freeAliasName(universe, companion.table, isTaken) : name);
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
    names.erase(platform::toLowerUnicode(aliases[alias].name));
    bool isFree = names.insert(platform::toLowerUnicode(name)).second;
    if (isFree) aliases[alias].name = name;
    names.insert(platform::toLowerUnicode(aliases[alias].name));
    if (!isFree) throw UniverseError("Another alias is to be called " + name + " already.");
    renamed.insert({aliases[alias].join, aliases[alias].table});
}

std::vector<LoopAlias> LoopAliases::WithTypedNames() const {
    std::vector<LoopAlias> typed;
    std::ranges::copy_if(aliases, std::back_inserter(typed), [this](const LoopAlias& alias) {
        return renamed.contains({alias.join, alias.table});
    });
    return typed;
}

void LoopAliases::TakeTypedNames(const LoopAliases& former) {
    for (const LoopAlias& typed : former.WithTypedNames()) {
        auto same = std::ranges::find_if(aliases, [&](const LoopAlias& alias) {
            return alias.join == typed.join && alias.table == typed.table;
        });
        if (same == aliases.end()) continue;
        try {
            Rename(std::size_t(same - aliases.begin()), typed.name);
        } catch (const UniverseError&) {
            // Somebody has taken it meanwhile.
        }
    }
}

void createLoopAliases(Universe& universe, const std::vector<LoopAlias>& chosen) {
    std::vector<ElementId> tables;
    for (const LoopAlias& alias : chosen)
        std::ranges::copy(addLoopAlias(universe, alias), std::back_inserter(tables));
    addClassesOfTables(universe, tables, {});
    Selection added;
    for (ElementId table : tables) added.insert({ElementKind::table, table});
    universe.Select(std::move(added));
}

std::string textOfMovedKeys(const Universe& universe, const std::vector<LoopAlias>& chosen) {
    ObjectNames names(universe);
    std::vector<std::string> keys, changes;
    for (const LoopAlias& alias : chosen) {
        if (alias.isBeside) continue;
        const JoinEnd& key = keyOf(universe, alias);
        const std::string& rows = (*universe.Tables().Find(key.table))->name;
        keys.push_back(key.columns.empty() ? rows : rows + '.' + key.columns[0]);
        std::string objects = names.Of(key.table), others = names.Of(alias.table);
        if (isOnlyKey(universe, alias) && !objects.empty() && !others.empty())
            changes.push_back(objects + " by " + others);
    }
    if (keys.empty()) return "";
    std::string text = "From then on, the alias has what this key leads to, and no longer the table itself:";
    if (keys.size() > 1)
        text = "From then on, aliases have what these keys lead to, and no longer the tables themselves:";
    text += textOfLines(keys);
    if (!changes.empty())
        text +=
            "\n\nThese objects find other rows together then, or none, as their tables refer to each other. "
            "The class of the alias has what they mean now:" +
            textOfLines(changes);
    return text;
}
