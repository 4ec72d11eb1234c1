/*
 * Filters joins by comparing which tables their two columns refer to. The foreign keys of the
 * tables involved are fetched into DeclaredKeys, which the caller can pass again to save
 * questions. ReferredTables then combines them with the joins of the universe, and falls back on
 * column names where neither says anything. A join goes if both columns share a referred table and
 * neither refers to the table at the other end.
 */
#include "designeragent/joins/shared_keys.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <set>
#include <utility>

#include "designeragent/joins/join_detection.h"
#include "reporting/universe/key_names.h"
#include "reporting/universe/table_links.h"
#include "reporting/universe/table_roles.h"

using namespace reporting;

namespace {

// Which tables columns are the keys of, besides their own.
class ReferredTables {
public:
    ReferredTables(const Universe& usedUniverse, const std::vector<JoinValues>& keys)
        : universe(usedUniverse) {
        for (const Join* join : universe.Joins()) {
            if (!connectsTables(**join)) continue;
            // The index picks the end that isn't the referred table: if that is the first end, the
            // comparison gives 1 and so the second one.
            ElementId table = tableReferredTo(universe, **join);
            if (table != 0) Add((*join)->ends[(*join)->ends[0].table == table], table);
        }
        for (const JoinValues& key : keys) Add(key.ends[0], key.ends[1].table);
    }

    std::set<ElementId> Of(const JoinEnd& end) {
        // Only single columns are compared, so a join by several columns gets empty sets and is
        // never left out.
        if (end.columns.size() != 1) return {};
        auto known = declared.find({end.table, end.columns[0]});
        // A declared reference settles it, and names are not consulted as well.
        if (known != declared.end()) return known->second;
        // The tables that a name suggests are the same wherever the column is, so they are
        // searched once per name.
        auto [found, isNew] = named.try_emplace(end.columns[0]);
        if (isNew) found->second = TablesAbout(found->first);
        // Erasing from a copy keeps the cached set whole: vet_id in vet doesn't refer to vet, but
        // in visit it does.
        std::set<ElementId> others = found->second;
        others.erase(sourceOfAlias(universe, end.table));
        return others;
    }

private:
    void Add(const JoinEnd& key, ElementId table) {
        // Aliases are reduced to their source, so that two keys that lead to different roles of
        // one table still count as leading to the same one.
        if (key.columns.size() == 1)
            declared[{key.table, key.columns[0]}].insert(sourceOfAlias(universe, table));
    }

    // That which has the name, as film for film_id, or else the only one that has the column for its key.
    std::set<ElementId> TablesAbout(const std::string& column) const {
        std::set<ElementId> about, withKey;
        for (const Table* table : universe.Tables()) {
            if ((*table)->IsAlias()) continue;
            if (isNamedAfter(column, (*table)->name)) about.insert(table->Id());
            std::vector<std::string> key;
            for (const TableColumn& own : universe.ColumnsOf(*table)) {
                if (own.key == ColumnKey::primary) key.push_back(own.name);
            }
            // The column must be the entire primary key. In a table with the key vet_id and
            // skill_id, vet_id alone doesn't identify a row.
            if (key == std::vector{column}) withKey.insert(table->Id());
        }
        return about.empty() && withKey.size() == 1 ? withKey : about;
    }

    const Universe& universe;
    std::map<std::pair<ElementId, std::string>, std::set<ElementId>> declared;
    std::map<std::string, std::set<ElementId>> named;  // by columns
};

// Only such tables are asked for what their keys refer to, as each is a question to the database.
bool hasForeignKey(const Universe& universe, ElementId table) {
    return std::ranges::any_of(universe.ColumnsOf(*universe.Tables().Find(table)),
                               [](const TableColumn& column) { return column.key == ColumnKey::foreign; });
}

}  // namespace

void DeclaredKeys::Add(const Universe& universe, Connection& connection, const std::vector<ElementId>& more) {
    JoinSearch search{.strategy = JoinStrategy::foreignKeys};
    for (ElementId table : more) {
        // Inserting tells whether the table is new, so one asked about in an earlier call is not
        // asked about again. Tables without foreign keys are tested each time, which needs no
        // database.
        if (hasForeignKey(universe, table) && tables.insert(table).second) search.tables.push_back(table);
    }
    std::ranges::move(detectJoins(universe, connection, search), std::back_inserter(joins));
}

void leaveOutSharedKeys(const Universe& universe, Connection& connection, DeclaredKeys& declared,
                        std::vector<JoinValues>& joins) {
    if (joins.empty()) return;
    std::set<ElementId> tables;
    for (const JoinValues& join : joins) tables.insert({join.ends[0].table, join.ends[1].table});
    declared.Add(universe, connection, {tables.begin(), tables.end()});
    // Built after the keys are added, because the constructor reads them once and wouldn't notice
    // later ones.
    ReferredTables referred(universe, declared.joins);
    std::erase_if(joins, [&](const JoinValues& join) {
        const auto& [one, other] = join.ends;
        std::set<ElementId> byOne = referred.Of(one), byOther = referred.Of(other);
        // For visit.vet_id=vet.id, the first set is vet itself, so the join stays. For
        // visit.vet_id=vet_skill.vet_id, both sets are vet but neither end is, so the join goes.
        if (byOne.contains(other.table) || byOther.contains(one.table)) return false;
        return std::ranges::any_of(byOne, [&](ElementId table) { return byOther.contains(table); });
    });
}
