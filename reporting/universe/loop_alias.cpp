/*
 * Adds aliases of tables with the joins that they need, and finds names for them. Which keys to
 * copy or move is worked out as ids before the first alias is added, so that new joins aren't
 * taken for old ones. AliasMaker then makes the changes and remembers which table got which alias.
 * It rewrites a join with the aliases made so far, so the order of calls decides where the join
 * leads. Names made here avoid those of tables and whatever the caller's isTaken refuses.
 */
#include "reporting/universe/loop_alias.h"

#include <algorithm>
#include <map>

#include "platform/character_kinds.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/key_names.h"
#include "reporting/universe/names.h"
#include "reporting/universe/restrictions.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/table_roles.h"

namespace reporting {

namespace {

// Creates aliases of tables, and joins that lead to them in place of the tables.
class AliasMaker {
public:
    explicit AliasMaker(Universe& changedUniverse) : universe(changedUniverse) {}

    // The alias has no place yet: the drawing puts it beside the tables that it is joined with.
    ElementId Add(ElementId table, const std::string& name) {
        ElementId alias = universe.Tables()
                              .Add({.name = name.empty() ? freeAliasName(universe, table) : name,
                                    .aliasOf = sourceOfAlias(universe, table)})
                              .Id();
        // Must precede the copying of restrictions: TextFor takes the names from this map, and
        // without the entry the copies would still name the table.
        aliases[table] = alias;
        for (const Join* join : restrictionsOf(universe, table)) Copy(join->Id());
        return alias;
    }

    // Copies a join to the alias, also in the contexts of the join.
    void Copy(ElementId id) {
        const JoinValues& original = **universe.Joins().Find(id);
        JoinValues copy = makeJoin(universe, TextFor(original), original.cardinality);
        // makeJoin is given only text and cardinality, so this is carried over separately.
        copy.optionalEnd = original.optionalEnd;
        ElementId added = universe.Joins().Add(std::move(copy)).Id();
        // Ids are gathered first, so that no context is modified while the list is being gone
        // through.
        std::vector<ElementId> contexts;
        for (const Context* context : universe.Contexts()) {
            if (std::ranges::find((*context)->joins, id) != (*context)->joins.end())
                contexts.push_back(context->Id());
        }
        for (ElementId context : contexts)
            universe.Contexts().Modify(context,
                                       [&](ContextValues& values) { values.joins.push_back(added); });
    }

    // Leads the join itself to the alias: player.town_id=town.id becomes player.town_id=town2.id.
    // Its id stays, so contexts that have the join need no change. Text and ends must change
    // together, as both tell the table.
    void Move(ElementId id) {
        universe.Joins().Modify(id, [&](JoinValues& join) {
            join.text = TextFor(join);
            for (JoinEnd& end : join.ends) {
                if (auto alias = aliases.find(end.table); alias != aliases.end()) end.table = alias->second;
            }
        });
    }

private:
    std::string TextFor(const JoinValues& join) const {
        std::map<ElementId, std::string> names;
        // Uses all aliases made so far, so a join between a table and its companion gets both new
        // names once both have one.
        for (auto [table, alias] : aliases) names[table] = (*universe.Tables().Find(alias))->name;
        return replaceTables(universe, join.text, names);
    }

    Universe& universe;
    std::map<ElementId, ElementId> aliases;
};

std::vector<ElementId> idsOf(const std::vector<const Join*>& joins) {
    std::vector<ElementId> ids;
    for (const Join* join : joins) ids.push_back(join->Id());
    return ids;
}

// The joins of the key that this join belongs to.
std::vector<ElementId> joinsOfSameKey(const std::vector<KeyJoin>& keyJoins, ElementId join) {
    for (const KeyJoin& keyJoin : keyJoins) {
        const std::vector<ElementId> joins = idsOf(keyJoin.joins);
        if (has(joins, join)) return joins;
    }
    // With no key found for the join, the caller has nothing to move or copy for it.
    return {};
}

// The joins of a table's foreign keys, except those of a circle, where each alias would need another one.
std::vector<ElementId> foreignKeysOf(const Universe& universe, const std::vector<KeyJoin>& keyJoins,
                                     ElementId table) {
    std::vector<ElementId> keys;
    for (const KeyJoin& keyJoin : keyJoins) {
        // Keys of other tables that refer to this one are skipped as well; they stay with the
        // table.
        if (!keyJoin.Touches(table) || referredTable(universe, keyJoin) == table) continue;
        const ElementId other = keyJoin.Beside(table);
        if (keyJoin.LeadsToOne(other) && !keyJoin.LeadsToAliasBeside(other) &&
            !has(tablesAbove(keyJoins, {other}), table))
            addMissing(keys, idsOf(keyJoin.joins));
    }
    return keys;
}

}  // namespace

const JoinEnd& keyOf(const Universe& universe, const LoopAlias& alias) {
    const auto& ends = (*universe.Joins().Find(alias.join))->ends;
    // The comparison serves as the index: if the first end is the table that gets the alias, the
    // key is at end 1, otherwise at end 0. For player.town_id=town.id and town, that is end 0.
    return ends[ends[0].table == alias.table];
}

ElementId addAlias(Universe& universe, ElementId table, const std::string& name) {
    const std::vector<ElementId> keys = foreignKeysOf(universe, keyJoinsOf(universe), table);
    AliasMaker maker(universe);
    const ElementId added = maker.Add(table, name);
    for (ElementId join : keys) maker.Copy(join);
    return added;
}

std::vector<ElementId> addLoopAlias(Universe& universe, const LoopAlias& alias) {
    const std::vector<KeyJoin> keyJoins = keyJoinsOf(universe);
    // A key can consist of several joins. The proposal names one of them, and the others must go
    // the same way.
    const std::vector<ElementId> joins = joinsOfSameKey(keyJoins, alias.join),
                                 keys = foreignKeysOf(universe, keyJoins, alias.table);
    std::vector<std::vector<ElementId>> joinsOfCompanions;
    for (const LoopAlias::Companion& companion : alias.companions)
        joinsOfCompanions.push_back(joinsOfSameKey(keyJoins, companion.join));
    // A join that other keys use too stays with them, and the alias gets a copy.
    auto isShared = [&](ElementId join) {
        return std::ranges::count_if(keyJoins,
                                     [&](const KeyJoin& key) { return has(idsOf(key.joins), join); }) > 1;
    };
    std::vector<ElementId> moved;
    // With isBeside, nothing is moved and every join of the key gets a copy. Otherwise only shared
    // joins are copied. This is decided before the first change, while keyJoins still matches the
    // universe.
    if (!alias.isBeside) std::ranges::remove_copy_if(joins, std::back_inserter(moved), isShared);
    AliasMaker maker(universe);
    // The proposed alias comes first in the result; those of the companions follow in their order.
    std::vector<ElementId> added{maker.Add(alias.table, alias.name)};
    for (ElementId join : joins) {
        if (!has(moved, join))
            maker.Copy(join);
        else
            maker.Move(join);
    }
    for (ElementId join : keys) maker.Copy(join);
    for (std::size_t i = 0; i < joinsOfCompanions.size(); ++i) {
        // The companion's alias must exist before its joins are copied. As the first table's alias
        // is known too, a copy between the two joins alias with alias.
        added.push_back(maker.Add(alias.companions[i].table, alias.companions[i].name));
        for (ElementId join : joinsOfCompanions[i]) maker.Copy(join);
    }
    return added;
}

std::string freeAliasName(const Universe& universe, ElementId table, const IsTakenName& isTaken) {
    const Table& numbered = *universe.Tables().Find(table);
    std::string name = splitTableName(numbered->name).back();
    // Only an alias loses its digits, as those of other tables belong to the name: sales2024 gives
    // sales20242 if there is room.
    if (numbered->IsAlias())
        name.erase(name.find_last_not_of("0123456789") + 1);  // country2 becomes country3
    for (int number = 2;; number++) {
        std::string digits = std::to_string(number);
        // The name is cut to leave room for the digits: one character for 2 to 9, two from 10 on.
        std::string alias = std::string(firstCharacters(name, longestName - digits.size())) + digits;
        // An empty isTaken must not be called, as std::function would throw.
        if (!universe.FindTable(alias) && !(isTaken && isTaken(alias))) return alias;
    }
}

std::string aliasNameByKey(const Universe& universe, const JoinEnd& key, ElementId table,
                           const IsTakenName& isTaken, bool isWithTable) {
    // Several columns give no single word to name the alias after, so it gets a number.
    if (key.columns.size() != 1) return freeAliasName(universe, table, isTaken);
    auto nameOf = [&](ElementId id) { return splitTableName((*universe.Tables().Find(id))->name).back(); };
    const std::string& column = key.columns[0];
    // A column name that could be any key says nothing about the role, so the table's name serves
    // instead.
    std::string meaning = isNameOfAnyKey(column) ? nameOf(table) : meaningOfKey(column);
    if (meaning.empty()) meaning = column;  // closed_day
    const std::string longer = nameOf(key.table) + '_' + meaning;
    // For task.creator_id, "creator" is tried first and then "task_creator". Where the short name
    // isn't wanted, both entries are the longer one.
    for (const std::string& name :
         {isWithTable || isNameOfTable(meaning, nameOf(table)) ? longer : meaning, longer}) {
        auto isPlain = [](char c) { return platform::isLetterOrDigit(c) || c == '_'; };
        // A name that is too long or has other characters is passed over, not shortened or
        // altered.
        if (std::ranges::all_of(name, isPlain) && name.size() <= longestName && !universe.FindTable(name) &&
            !(isTaken && isTaken(name)))
            return name;
    }
    return freeAliasName(universe, table, isTaken);
}

}  // namespace reporting
