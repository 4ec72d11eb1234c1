#include "reporting/universe/key_joins.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <set>
#include <string>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "reporting/universe/primary_keys.h"
#include "reporting/universe/restrictions.h"
#include "reporting/universe/sql_tables.h"

namespace reporting {

namespace {

using ColumnPair = std::array<std::string, 2>;  // in the order of KeyJoin::tables

// The columns that a text compares as a.x=b.x and a.y=b.y; empty: it does something else.
std::vector<ColumnPair> equalColumns(const Universe& universe, const KeyJoin& keyJoin,
                                     std::string_view text) {
    std::vector<ColumnPair> pairs;
    std::vector<SqlToken> tokens = tokenizeSql(text);
    for (std::size_t i = 0; i < tokens.size(); i += 4) {
        if (i + 2 >= tokens.size() || tokens[i + 1].In(text) != "=") return {};
        if (i + 3 < tokens.size() && !tokens[i + 3].IsWord("and")) return {};
        const Table* left = findTableIn(universe, tokens[i]);
        const Table* right = findTableIn(universe, tokens[i + 2]);
        if (!left || !right || left == right) return {};
        ColumnPair pair{tokens[i].parts.back(), tokens[i + 2].parts.back()};
        if (left->Id() != keyJoin.tables[0]) std::swap(pair[0], pair[1]);
        pairs.push_back(std::move(pair));
    }
    return pairs;
}

// Columns that have the same value in joined rows.
class EqualColumns {
public:
    using Column = std::pair<ElementId, std::string>;

    explicit EqualColumns(const Universe& usedUniverse) : universe(usedUniverse) {}

    void Add(const Column& one, const Column& other) {
        std::size_t kept = GroupOf(one), joined = GroupOf(other);
        for (std::size_t& group : groups) {
            if (group == joined) group = kept;
        }
    }
    bool AreEqual(const Column& one, const Column& other) { return GroupOf(one) == GroupOf(other); }

private:
    std::size_t GroupOf(const Column& column) {
        auto isSame = [&](const Column& known) {
            return known.first == column.first && universe.IsSameName(known.second, column.second);
        };
        auto known = std::ranges::find_if(columns, isSame);
        if (known != columns.end()) return groups[static_cast<std::size_t>(known - columns.begin())];
        columns.push_back(column);
        groups.push_back(groups.size());
        return groups.back();
    }

    const Universe& universe;
    std::vector<Column> columns;
    std::vector<std::size_t> groups;  // of each column
};

std::optional<bool> joinPrimaryKey(const Universe& universe, const KeyJoin& keyJoin,
                                   const std::vector<ColumnPair>& pairs, std::size_t end) {
    std::vector<std::string> columns;
    for (const ColumnPair& pair : pairs) columns.push_back(pair[end]);
    const std::optional<bool> haveKey = havePrimaryKey(universe, keyJoin.tables[end], columns);
    if (haveKey != false) return haveKey;
    // Restrictions of the table may settle the rest of its key.
    std::ranges::move(constantColumns(universe, keyJoin.tables[end]), std::back_inserter(columns));
    return havePrimaryKey(universe, keyJoin.tables[end], columns);
}

// KeyJoin::isOne by the keys of the tables.
std::array<bool, 2> findOneByKeys(const Universe& universe, const KeyJoin& keyJoin) {
    std::vector<ColumnPair> pairs;
    for (const Join* join : keyJoin.joins)
        std::ranges::move(equalColumns(universe, keyJoin, (*join)->text), std::back_inserter(pairs));
    const std::optional<bool> one = joinPrimaryKey(universe, keyJoin, pairs, 0),
                              other = joinPrimaryKey(universe, keyJoin, pairs, 1);
    // If only one is known, a join without the key of that table has the key of the other one.
    return {one.value_or(other == false), other.value_or(one == false)};
}

std::pair<ElementId, ElementId> tablesOf(const JoinValues& join) {
    return std::minmax(join.ends[0].table, join.ends[1].table);
}

bool shareOneEnd(const Universe& universe, const std::vector<ColumnPair>& pairs,
                 const std::vector<ColumnPair>& others) {
    return std::ranges::any_of(pairs, [&](const ColumnPair& one) {
        return std::ranges::any_of(others, [&](const ColumnPair& other) {
            return universe.IsSameName(one[0], other[0]) != universe.IsSameName(one[1], other[1]);
        });
    });
}

// Whether the columns contain the primary key, except for its columns in foreign keys.
bool joinsOwnKey(const Universe& universe, ElementId table, const std::vector<ColumnPair>& pairs,
                 std::size_t end) {
    bool hasKey = false;
    for (const TableColumn& column : universe.ColumnsOf(*universe.Tables().Find(table))) {
        if (column.key != ColumnKey::primary) continue;
        hasKey = std::ranges::any_of(
            pairs, [&](const ColumnPair& pair) { return universe.IsSameName(pair[end], column.name); });
        if (!hasKey) return false;
    }
    return hasKey;
}

// Decides which joins between two tables belong to the same key.
class JoinRoles {
public:
    JoinRoles(const Universe& usedUniverse, const std::vector<const JoinValues*>& joins)
        : universe(usedUniverse) {
        if (joins.size() < 2) return;
        between.tables = {joins[0]->ends[0].table, joins[0]->ends[1].table};
        for (std::size_t end : {0, 1}) partedKeys[end] = KeyInParts(joins, end);
    }

    // Whether two joins have one column in common, but not the other, or refer to different tables.
    bool AreDifferent(const JoinValues& one, const JoinValues& other) const {
        if (shareOneEnd(universe, PairsOf(one), PairsOf(other))) return true;
        const ElementId table = TableReferredTo(one), otherTable = TableReferredTo(other);
        return table != 0 && otherTable != 0 && table != otherTable;
    }

    bool Fits(const KeyJoin& keyJoin, const Join& join) const {
        return std::ranges::none_of(keyJoin.joins,
                                    [&](const Join* known) { return AreDifferent(**known, *join); });
    }

private:
    using Columns = std::vector<std::string>;

    std::vector<ColumnPair> PairsOf(const JoinValues& join) const {
        return equalColumns(universe, between, join.text);
    }

    Columns ColumnsOf(const JoinValues& join, std::size_t end) const {
        Columns columns;
        for (const ColumnPair& pair : PairsOf(join)) columns.push_back(pair[end]);
        return columns;
    }

    bool HaveCommon(const Columns& some, const Columns& others) const {
        return std::ranges::any_of(some, [&](const std::string& one) {
            return std::ranges::any_of(
                others, [&](const std::string& other) { return universe.IsSameName(one, other); });
        });
    }

    // The table's primary key, if only several joins together have all of its columns. Empty: not so, or a
    // file of a former version doesn't tell all columns of the key.
    Columns KeyInParts(const std::vector<const JoinValues*>& joins, std::size_t end) const {
        const Table& table = *universe.Tables().Find(between.tables[end]);
        const Columns key = primaryKeyOf(universe, table.Id());
        const bool isKnown = std::ranges::all_of(key, [&](const std::string& name) {
            const TableColumn& column = *universe.FindColumn(table, name);
            return column.key == ColumnKey::primary || column.isPrimaryToo.value_or(false);
        });
        Columns all;
        for (const JoinValues* join : joins) {
            const Columns columns = ColumnsOf(*join, end);
            if (HaveWholeKey(end, columns)) return {};
            all.insert(all.end(), columns.begin(), columns.end());
        }
        return isKnown && HaveWholeKey(end, all) ? key : Columns();
    }

    bool HaveWholeKey(std::size_t end, const Columns& columns) const {
        return havePrimaryKey(universe, between.tables[end], columns).value_or(false);
    }

    // The table that a join refers to. Part of a key counts like all of it. 0: it is unknown, or the column
    // is in keys of both tables, as the company is in keys of company and number.
    ElementId TableReferredTo(const JoinValues& join) const {
        std::array<bool, 2> isPart{}, isInKey{};
        for (std::size_t end : {0, 1}) {
            const Columns columns = ColumnsOf(join, end);
            isPart[end] = HaveCommon(columns, partedKeys[end]);
            isInKey[end] = isPart[end] || HaveWholeKey(end, columns);
        }
        if (!isPart[0] && !isPart[1]) return tableReferredTo(universe, join);
        return isInKey[0] && isInKey[1] ? 0 : between.tables[isPart[1]];
    }

    const Universe& universe;
    KeyJoin between;
    std::array<Columns, 2> partedKeys;
};

// A join that fits all keys belongs to each of them: that of the company in keys of company and number.
void shareJoins(const JoinRoles& rules, const std::vector<KeyJoin*>& roles) {
    std::vector<const Join*> shared;
    for (const KeyJoin* role : roles) {
        std::ranges::copy_if(role->joins, std::back_inserter(shared), [&](const Join* join) {
            return std::ranges::all_of(roles,
                                       [&](const KeyJoin* other) { return rules.Fits(*other, *join); });
        });
    }
    for (KeyJoin* role : roles) {
        std::erase_if(role->joins,
                      [&](const Join* join) { return std::ranges::find(shared, join) != shared.end(); });
        role->joins.insert(role->joins.end(), shared.begin(), shared.end());
        role->sharedJoins = shared.size();
    }
}

// Sets isAliasBeside. Where the same columns lead to a table and its aliases, the table counts, or else the
// first alias.
void findAliasesBeside(const Universe& universe, std::vector<KeyJoin>& keyJoins) {
    using Columns = std::vector<std::string>;
    std::set<std::tuple<ElementId, Columns, ElementId, Columns>> known;
    for (bool areAliases : {false, true}) {
        for (KeyJoin& keyJoin : keyJoins) {
            for (std::size_t end : {0, 1}) {
                const ElementId rows = keyJoin.tables[1 - end], id = keyJoin.tables[end];
                const TableValues& table = **universe.Tables().Find(id);
                if (table.IsAlias() != areAliases) continue;
                const bool isNew = known
                                       .insert({rows, keyJoin.ColumnsOf(rows),
                                                areAliases ? table.aliasOf : id, keyJoin.ColumnsOf(id)})
                                       .second;
                keyJoin.isAliasBeside[end] = areAliases && !isNew;
            }
        }
    }
}

void readCardinalities(const Universe& universe, KeyJoin& keyJoin) {
    bool isUnknown = false,
         isKeyOfSeveral = keyJoin.joins.size() > 1;  // each join alone may find several rows
    for (const Join* join : keyJoin.joins) {
        if (keyJoin.IsShared(join) && keyJoin.sharedJoins < keyJoin.joins.size())
            continue;  // it is of another key
        Cardinality cardinality = (*join)->cardinality;
        for (std::size_t end : {0, 1}) {
            bool isLeft = (*join)->ends[0].table == keyJoin.tables[end];
            keyJoin.isOne[end] = keyJoin.isOne[end] || cardinality == Cardinality::oneToOne ||
                                 cardinality == (isLeft ? Cardinality::oneToMany : Cardinality::manyToOne);
        }
        isUnknown = isUnknown || cardinality == Cardinality::unknown;
        keyJoin.isKnown = keyJoin.isKnown || cardinality != Cardinality::unknown;
    }
    if (!isUnknown && !isKeyOfSeveral) return;
    const std::array<bool, 2> isOneByKeys = findOneByKeys(universe, keyJoin);
    for (std::size_t end : {0, 1}) {
        keyJoin.isOne[end] = keyJoin.isOne[end] || isOneByKeys[end];
        keyJoin.isKnown = keyJoin.isKnown || keyJoin.isOne[end];
    }
}

}  // namespace

bool connectsTables(const JoinValues& join) {
    return join.ends[0].table != 0 && join.ends[1].table != 0 && join.ends[0].table != join.ends[1].table;
}

bool KeyJoin::IsShared(const Join* join) const {
    return std::ranges::find(joins.end() - std::ptrdiff_t(sharedJoins), joins.end(), join) != joins.end();
}

std::vector<std::string> KeyJoin::ColumnsOf(ElementId table) const {
    std::vector<std::string> columns;
    for (const Join* join : joins) {
        const JoinEnd& end = (*join)->ends[(*join)->ends[0].table != table];
        columns.insert(columns.end(), end.columns.begin(), end.columns.end());
    }
    return columns;
}

Cardinality KeyJoin::CardinalityOf(const JoinValues& join) const {
    if (join.cardinality == Cardinality::unknown) return Cardinality::unknown;
    const bool isSecondOne = LeadsToOne(join.ends[1].table);
    if (LeadsToOne(join.ends[0].table)) return isSecondOne ? Cardinality::oneToOne : Cardinality::oneToMany;
    return isSecondOne ? Cardinality::manyToOne : Cardinality::manyToMany;
}

std::vector<KeyJoin> keyJoinsOf(const Universe& universe, const std::vector<const Join*>& joins) {
    std::map<std::pair<ElementId, ElementId>, std::vector<const JoinValues*>> between;
    for (const Join* join : joins) {
        if (connectsTables(**join)) between[tablesOf(**join)].push_back(&**join);
    }
    struct Roles {
        JoinRoles rules;
        std::vector<std::size_t> indexes{};  // among the key joins
    };
    std::map<std::pair<ElementId, ElementId>, Roles> rolesOf;
    for (const auto& [tables, values] : between) rolesOf.emplace(tables, Roles{{universe, values}});
    std::vector<KeyJoin> keyJoins;
    for (const Join* join : joins) {
        if (!connectsTables(**join)) continue;
        auto& [rules, indexes] = rolesOf.at(tablesOf(**join));
        auto role = std::ranges::find_if(
            indexes, [&](std::size_t index) { return rules.Fits(keyJoins[index], *join); });
        if (role == indexes.end()) {
            role = indexes.insert(role, keyJoins.size());
            keyJoins.push_back({{(*join)->ends[0].table, (*join)->ends[1].table}});
        }
        keyJoins[*role].joins.push_back(join);
    }
    for (const auto& [tables, ofTables] : rolesOf) {
        if (ofTables.indexes.size() < 2) continue;
        std::vector<KeyJoin*> roles;
        for (std::size_t index : ofTables.indexes) roles.push_back(&keyJoins[index]);
        shareJoins(ofTables.rules, roles);
    }
    for (KeyJoin& keyJoin : keyJoins) readCardinalities(universe, keyJoin);
    findAliasesBeside(universe, keyJoins);
    return keyJoins;
}

std::vector<KeyJoin> keyJoinsOf(const Universe& universe) {
    return keyJoinsOf(universe, {universe.Joins().begin(), universe.Joins().end()});
}

KeyJoin keyJoinWith(const Universe& universe, ElementId join) {
    return keyJoinsWith(universe, join).front();
}

std::vector<KeyJoin> keyJoinsWith(const Universe& universe, ElementId id) {
    const Join* wanted = universe.Joins().Find(id);
    std::vector<const Join*> between;
    std::ranges::copy_if(universe.Joins(), std::back_inserter(between),
                         [&](const Join* join) { return tablesOf(**join) == tablesOf(**wanted); });
    std::vector<KeyJoin> keyJoins = keyJoinsOf(universe, between);
    std::erase_if(keyJoins, [&](const KeyJoin& keyJoin) {
        return std::ranges::find(keyJoin.joins, wanted) == keyJoin.joins.end();
    });
    return keyJoins;
}

std::vector<ElementId> tablesAbove(const std::vector<KeyJoin>& keyJoins, std::vector<ElementId> tables) {
    std::unordered_map<ElementId, std::vector<ElementId>> above;
    for (const KeyJoin& keyJoin : keyJoins) {
        for (ElementId table : keyJoin.tables) {
            if (keyJoin.LeadsToOne(table)) above[keyJoin.Beside(table)].push_back(table);
        }
    }
    std::set<ElementId> known(tables.begin(), tables.end());
    for (std::size_t next = 0; next < tables.size(); ++next) {
        for (ElementId table : above[tables[next]]) {
            if (known.insert(table).second) tables.push_back(table);
        }
    }
    return tables;
}

bool imply(const Universe& universe, const std::vector<KeyJoin>& keyJoins,
           const std::vector<KeyJoin>& others) {
    EqualColumns equal(universe);
    for (const KeyJoin& keyJoin : keyJoins) {
        for (const Join* join : keyJoin.joins) {
            for (const ColumnPair& pair : equalColumns(universe, keyJoin, (*join)->text))
                equal.Add({keyJoin.tables[0], pair[0]}, {keyJoin.tables[1], pair[1]});
        }
    }
    auto isImplied = [&](const KeyJoin& other, const Join* join) {
        std::vector<ColumnPair> pairs = equalColumns(universe, other, (*join)->text);
        return !pairs.empty() && std::ranges::all_of(pairs, [&](const ColumnPair& pair) {
            return equal.AreEqual({other.tables[0], pair[0]}, {other.tables[1], pair[1]});
        });
    };
    return std::ranges::all_of(others, [&](const KeyJoin& other) {
        return std::ranges::find(keyJoins, other.joins, &KeyJoin::joins) != keyJoins.end() ||
               std::ranges::all_of(other.joins, [&](const Join* join) { return isImplied(other, join); });
    });
}

ElementId tableReferredTo(const Universe& universe, const JoinValues& join) {
    if (join.cardinality == Cardinality::manyToOne) return join.ends[1].table;
    if (join.cardinality == Cardinality::oneToMany) return join.ends[0].table;
    KeyJoin keyJoin{{join.ends[0].table, join.ends[1].table}};
    const std::vector<ColumnPair> pairs = equalColumns(universe, keyJoin, join.text);
    const std::optional<bool> left = joinPrimaryKey(universe, keyJoin, pairs, 0),
                              right = joinPrimaryKey(universe, keyJoin, pairs, 1);
    if (left && right && left != right) return keyJoin.tables[*right];
    // If only one table is joined by a primary key that is no foreign key, that table is referred to:
    // persons, whose key students have.
    const bool isLeftOwn = joinsOwnKey(universe, keyJoin.tables[0], pairs, 0);
    if (isLeftOwn == joinsOwnKey(universe, keyJoin.tables[1], pairs, 1)) return 0;
    return keyJoin.tables[isLeftOwn ? 0 : 1];
}

std::vector<const Join*> joinsBeside(const Universe& universe, const JoinValues& join, ElementId replaced) {
    if (!connectsTables(join)) return {};
    std::vector<const Join*> others;
    std::ranges::copy_if(universe.Joins(), std::back_inserter(others), [&](const Join* other) {
        return other->Id() != replaced && tablesOf(**other) == tablesOf(join) && **other != join;
    });
    std::vector<const JoinValues*> all{&join};
    for (const Join* other : others) all.push_back(&**other);
    const JoinRoles roles(universe, all);
    KeyJoin keyJoin;
    for (const Join* other : others) {
        if (!roles.AreDifferent(join, **other) && roles.Fits(keyJoin, *other)) keyJoin.joins.push_back(other);
    }
    return keyJoin.joins;
}

}  // namespace reporting
