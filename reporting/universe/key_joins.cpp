/*
 * Groups the joins of a universe into foreign keys and settles which end of each has at most one
 * row. Join texts are first read as pairs of equal columns, and everything else rests on these
 * pairs: whether two joins fit into one key, whether a primary key is covered, and whether some
 * joins follow from others. For each key, cardinalities are read first, primary keys fill in what
 * they leave open, and aliases are marked last, when the joins of each key are final. Key joins
 * point to the joins of the universe, so they must not outlive them.
 */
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

using ColumnPair = std::array<std::string, 2>;

// The columns that a text compares as a.x=b.x and a.y=b.y, those of the table `first` first. Empty: it does
// something else.
std::vector<ColumnPair> equalColumns(const Universe& universe, ElementId first, std::string_view text) {
    // Tokens come in fours: a column, the equals sign, a column and the word "and". A single other
    // token, or a comparison within one table, discards the pairs found so far too, since half a
    // condition would look like a whole key.
    std::vector<ColumnPair> pairs;
    std::vector<SqlToken> tokens = tokenizeSql(text);
    for (std::size_t i = 0; i < tokens.size(); i += 4) {
        if (i + 2 >= tokens.size() || tokens[i + 1].In(text) != "=") return {};
        if (i + 3 < tokens.size() && !tokens[i + 3].IsWord("and")) return {};
        const Table* left = findTableIn(universe, tokens[i]);
        const Table* right = findTableIn(universe, tokens[i + 2]);
        if (!left || !right || left == right) return {};
        ColumnPair pair{tokens[i].parts.back(), tokens[i + 2].parts.back()};
        // The text may name the tables in either order: with orders as the first table,
        // "customers.id=orders.customer" gives the pair customer, id. Callers rely on this to
        // compare pairs position by position.
        if (left->Id() != first) std::swap(pair[0], pair[1]);
        pairs.push_back(std::move(pair));
    }
    return pairs;
}

// Columns that have the same value in joined rows.
class EqualColumns {
public:
    using Column = std::pair<ElementId, std::string>;

    explicit EqualColumns(const Universe& usedUniverse) : universe(usedUniverse) {}

    // Merges two groups by giving all members of one the number of the other. Equality thus passes
    // on: after adding a=b and b=c, a and c are in one group.
    void Add(const Column& one, const Column& other) {
        std::size_t kept = GroupOf(one), joined = GroupOf(other);
        for (std::size_t& group : groups) {
            if (group == joined) group = kept;
        }
    }
    bool AreEqual(const Column& one, const Column& other) { return GroupOf(one) == GroupOf(other); }

private:
    // A column not seen before gets a group of its own, numbered by its position, so even a mere
    // question about equality can add columns. Such a column is equal to nothing but itself.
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

// Whether the columns of one end find a single row. Restrictions of the table may settle a part of its key.
bool joinPrimaryKey(const Universe& universe, ElementId table, const std::vector<ColumnPair>& pairs,
                    std::size_t end) {
    // For a key of company and number, a join by number alone finds a single row if a restriction
    // fixes the company.
    std::vector<std::string> columns = constantColumns(universe, table);
    for (const ColumnPair& pair : pairs) columns.push_back(pair[end]);
    return havePrimaryKey(universe, table, columns);
}

// The smaller id comes first, so joins written in opposite directions between two tables give the
// same pair.
std::pair<ElementId, ElementId> tablesOf(const JoinValues& join) {
    return std::minmax(join.ends[0].table, join.ends[1].table);
}

// The table whose key a join uses. Where a key has several columns, a join with one of them tells it too, but
// not if the column is in the keys of both tables, as a company is in keys of company and number. 0: unknown.
ElementId tableOfKey(const Universe& universe, const JoinValues& join) {
    const std::vector<ColumnPair> pairs = equalColumns(universe, join.ends[0].table, join.text);
    std::array<bool, 2> hasColumn{}, hasPart{};
    for (std::size_t end : {0, 1}) {
        const Table& table = *universe.Tables().Find(join.ends[end].table);
        hasColumn[end] = std::ranges::any_of(pairs, [&](const ColumnPair& pair) {
            const TableColumn* column = universe.FindColumn(table, pair[end]);
            return column && isPrimary(*column);
        });
        // A part means that the join names some column of the primary key, but that these columns,
        // even with the restricted ones, don't make up the whole key.
        hasPart[end] = hasColumn[end] && !joinPrimaryKey(universe, table.Id(), pairs, end);
    }
    if (!hasPart[0] && !hasPart[1]) return tableReferredTo(universe, join);
    // At least one end has a part of its key here. If orders have a key of company and number, and
    // lines name only the number, which isn't in their own key, the result is orders.
    return hasColumn[0] && hasColumn[1] ? 0 : join.ends[hasPart[1]].table;
}

// Whether two joins between the same tables belong to different keys: they have one column in common, but not
// the other, or use the keys of different tables.
bool areDifferentKeys(const Universe& universe, const JoinValues& one, const JoinValues& other) {
    // Both texts are read with the same table first, even if the other join is stored the other
    // way round. Otherwise columns of different tables would be compared.
    const ElementId first = one.ends[0].table;
    for (const ColumnPair& pair : equalColumns(universe, first, one.text)) {
        for (const ColumnPair& another : equalColumns(universe, first, other.text)) {
            // orders.ordered=days.day and orders.shipped=days.day share only the day, so they are
            // two keys. Joins by company and by number share nothing, and can be two columns of
            // one key.
            if (universe.IsSameName(pair[0], another[0]) != universe.IsSameName(pair[1], another[1]))
                return true;
        }
    }
    const ElementId table = tableOfKey(universe, one), otherTable = tableOfKey(universe, other);
    return table != 0 && otherTable != 0 && table != otherTable;
}

// A join must fit each join that the key already has, not just one of them. An empty key accepts
// any join.
bool belongsTo(const Universe& universe, const std::vector<const Join*>& key, const JoinValues& join) {
    return std::ranges::none_of(key,
                                [&](const Join* known) { return areDifferentKeys(universe, **known, join); });
}

// Sets isAliasBeside. Where the same columns lead to a table and its aliases, the table counts, or else the
// first alias.
void findAliasesBeside(const Universe& universe, std::vector<KeyJoin>& keyJoins) {
    using Columns = std::vector<std::string>;
    std::set<std::tuple<ElementId, Columns, ElementId, Columns>> known;
    // Tables go first, so that their entries are known before those of aliases, which are entered
    // under the id of their table. If orders.customer leads to customers and to an alias of them,
    // the alias finds the entry taken and is marked. Without the table, the first alias makes the
    // entry and stays unmarked.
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

void readCardinalities(KeyJoin& keyJoin) {
    for (const Join* join : keyJoin.joins) {
        const Cardinality cardinality = (*join)->cardinality;
        for (std::size_t end : {0, 1}) {
            // The joins of a key may be stored in different directions, so each is matched to the
            // ends by its table. A many-to-one join from orders to customers sets isOne for
            // customers, whichever of the two comes first in the key.
            bool isLeft = (*join)->ends[0].table == keyJoin.tables[end];
            keyJoin.isOne[end] = keyJoin.isOne[end] || cardinality == Cardinality::oneToOne ||
                                 cardinality == (isLeft ? Cardinality::oneToMany : Cardinality::manyToOne);
        }
        keyJoin.isKnown = keyJoin.isKnown || cardinality != Cardinality::unknown;
    }
}

// A join that fits all keys between its tables belongs to each of them: that of the company, in keys of
// company and number.
void shareJoins(const Universe& universe, const std::vector<KeyJoin*>& keys) {
    // Suppose joins by company, by billing number and by shipping number lead to the same
    // invoices. The first two form one key and the third another, since both numbers meet the same
    // column. The company fits both keys, so each ends up with its number and the company.
    std::vector<const Join*> shared;
    auto isShared = [&](const Join* join) {
        return std::ranges::all_of(
            keys, [&](const KeyJoin* key) { return belongsTo(universe, key->joins, **join); });
    };
    for (const KeyJoin* key : keys) std::ranges::copy_if(key->joins, std::back_inserter(shared), isShared);
    for (KeyJoin* key : keys) {
        std::erase_if(key->joins, [&](const Join* join) { return std::ranges::count(shared, join) > 0; });
        // This must happen between removing the shared joins and adding them again: their
        // cardinality would otherwise count for each of the keys.
        readCardinalities(*key);  // those of its own joins
        key->joins.insert(key->joins.end(), shared.begin(), shared.end());
    }
}

// Each join of a key with several columns may find several rows alone, so the primary keys decide for them.
void usePrimaryKeys(const Universe& universe, KeyJoin& keyJoin) {
    auto isUnknown = [](const Join* join) { return (*join)->cardinality == Cardinality::unknown; };
    // A single join with a cardinality is settled by it, and primary keys can't overrule that.
    if (keyJoin.joins.size() == 1 && !isUnknown(keyJoin.joins[0])) return;
    std::vector<ColumnPair> pairs;
    // The columns of all joins are put together before the check, since a key of company and
    // number is only complete with both.
    for (const Join* join : keyJoin.joins)
        std::ranges::move(equalColumns(universe, keyJoin.tables[0], (*join)->text),
                          std::back_inserter(pairs));
    for (std::size_t end : {0, 1}) {
        keyJoin.isOne[end] = keyJoin.isOne[end] || joinPrimaryKey(universe, keyJoin.tables[end], pairs, end);
        keyJoin.isKnown = keyJoin.isKnown || keyJoin.isOne[end];
    }
    if (keyJoin.isOne[0] || keyJoin.isOne[1]) return;
    // If only one table has a known key, a join without it uses the key of the other table.
    for (std::size_t end : {0, 1}) {
        // If lines have a key of order and position, and orders have no known key, a join by order
        // alone doesn't complete the key of lines. Orders then count as the end with one row. If
        // both tables have keys, or neither has, nothing is set.
        keyJoin.isOne[end] = primaryKeyOf(universe, keyJoin.tables[end]).empty() &&
                             !primaryKeyOf(universe, keyJoin.tables[1 - end]).empty();
        keyJoin.isKnown = keyJoin.isKnown || keyJoin.isOne[end];
    }
}

}  // namespace

// The id 0 stands for an end without a table. A join of a table with itself doesn't count either,
// while one with its alias does, as that has its own id.
bool connectsTables(const JoinValues& join) {
    return join.ends[0].table != 0 && join.ends[1].table != 0 && join.ends[0].table != join.ends[1].table;
}

std::vector<std::string> KeyJoin::ColumnsOf(ElementId table) const {
    std::vector<std::string> columns;
    for (const Join* join : joins) {
        // The comparison picks the second end whenever the first isn't this table, so the table
        // must be one of the two.
        const JoinEnd& end = (*join)->ends[(*join)->ends[0].table != table];
        columns.insert(columns.end(), end.columns.begin(), end.columns.end());
    }
    return columns;
}

std::vector<KeyJoin> keyJoinsOf(const Universe& universe) {
    // Indexes are kept here because the vector of key joins still grows, which would make pointers
    // to its elements invalid. Pointers are taken only in the next loop, when it is complete.
    std::map<std::pair<ElementId, ElementId>, std::vector<std::size_t>> between;  // indexes of key joins
    std::vector<KeyJoin> keyJoins;
    for (const Join* join : universe.Joins()) {
        if (!connectsTables(**join)) continue;
        std::vector<std::size_t>& known = between[tablesOf(**join)];
        // The first key that the join fits takes it, so the order of the joins in the universe can
        // decide the grouping.
        auto same = std::ranges::find_if(
            known, [&](std::size_t index) { return belongsTo(universe, keyJoins[index].joins, **join); });
        if (same == known.end()) {
            same = known.insert(same, keyJoins.size());
            keyJoins.push_back({{(*join)->ends[0].table, (*join)->ends[1].table}});
        }
        keyJoins[*same].joins.push_back(join);
    }
    for (const auto& [tables, indexes] : between) {
        std::vector<KeyJoin*> keys;
        for (std::size_t index : indexes) keys.push_back(&keyJoins[index]);
        if (keys.size() > 1)
            shareJoins(universe, keys);
        else
            readCardinalities(*keys[0]);
    }
    for (KeyJoin& keyJoin : keyJoins) usePrimaryKeys(universe, keyJoin);
    findAliasesBeside(universe, keyJoins);
    return keyJoins;
}

// The list serves as result and as queue: the given tables stay in front, and each new one is
// appended and followed in turn. The set of known tables ends the search where keys form a circle,
// as one-to-one joins do.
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
            for (const ColumnPair& pair : equalColumns(universe, keyJoin.tables[0], (*join)->text))
                equal.Add({keyJoin.tables[0], pair[0]}, {keyJoin.tables[1], pair[1]});
        }
    }
    auto isImplied = [&](const KeyJoin& other, const Join* join) {
        std::vector<ColumnPair> pairs = equalColumns(universe, other.tables[0], (*join)->text);
        // A text that isn't made of equal columns has no pairs, and would count as implied without
        // the first test. Such a join can only be matched by a key with the very same joins, which
        // is looked for below.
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
    const auto [first, second] = std::pair(join.ends[0].table, join.ends[1].table);
    const std::vector<ColumnPair> pairs = equalColumns(universe, first, join.text);
    const bool isFirstOne = joinPrimaryKey(universe, first, pairs, 0);
    // If both ends find a single row, or neither does, the keys give no direction.
    if (isFirstOne == joinPrimaryKey(universe, second, pairs, 1)) return 0;
    return isFirstOne ? first : second;
}

std::vector<const Join*> joinsBeside(const Universe& universe, const JoinValues& join, ElementId replaced) {
    if (!connectsTables(join)) return {};
    std::vector<const Join*> beside;
    for (const Join* other : universe.Joins()) {
        // Joins found earlier restrict later ones: beside a join by company, that by billing
        // number is taken, and that by shipping number no longer fits. Joins with the same values
        // as this one are left out.
        if (other->Id() != replaced && tablesOf(**other) == tablesOf(join) && **other != join &&
            !areDifferentKeys(universe, join, **other) && belongsTo(universe, beside, **other))
            beside.push_back(other);
    }
    return beside;
}

}  // namespace reporting
