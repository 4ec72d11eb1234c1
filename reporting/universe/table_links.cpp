/*
 * Groups joins into links, one for each pair of tables, and reasons about the columns they
 * compare. Most of it rests on equalColumns, which reads a join's text as pairs of columns in the
 * order of the link's tables; a text of another form gives no pairs. From the pairs follow whether
 * a link finds one row, whether other links already imply it, and whether its joins play different
 * roles, as flight.from_id=airport.id and flight.to_id=airport.id do.
 */
#include "reporting/universe/table_links.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <string>
#include <utility>

#include "reporting/universe/sql_tables.h"

namespace reporting {

namespace {

using ColumnPair = std::array<std::string, 2>;  // in the order of the link's tables

// The columns that a text compares as a.x=b.x and a.y=b.y; empty: it does something else.
std::vector<ColumnPair> equalColumns(const Universe& universe, const TableLink& link, std::string_view text) {
    std::vector<ColumnPair> pairs;
    std::vector<SqlPiece> pieces = cutSql(text);
    // Pieces come in fours: a name, =, a name, "and". One that doesn't fit empties the whole
    // result, for some of the conditions would otherwise pass for all of them.
    for (std::size_t i = 0; i < pieces.size(); i += 4) {
        if (i + 2 >= pieces.size() || pieces[i + 1].In(text) != "=") return {};
        if (i + 3 < pieces.size() && !pieces[i + 3].IsWord("and")) return {};
        const Table* left = findTableIn(universe, pieces[i]);
        const Table* right = findTableIn(universe, pieces[i + 2]);
        if (!left || !right || left == right) return {};
        ColumnPair pair{pieces[i].parts.back(), pieces[i + 2].parts.back()};
        // For a link from a to b, the text b.x=a.y becomes {y, x}, so joins typed in either
        // direction can be compared.
        if (left->Id() != link.tables[0]) std::swap(pair[0], pair[1]);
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
        // Moves the whole group, not just one column: after a.id=b.id and b.id=c.id all three are
        // in group 0.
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
        // A column not met before starts its own group, numbered by its position. That number is
        // still free, since merging only spreads older ones.
        columns.push_back(column);
        groups.push_back(groups.size());
        return groups.back();
    }

    const Universe& universe;
    std::vector<Column> columns;
    std::vector<std::size_t> groups;  // of each column
};

// Files mark a column that is in two keys as a foreign one, so those may belong to the primary key.
bool joinsKey(const Universe& universe, const TableLink& link, std::size_t end) {
    std::vector<std::string> joined;
    for (const Join* join : link.joins) {
        for (const ColumnPair& pair : equalColumns(universe, link, (*join)->text))
            joined.push_back(pair[end]);
    }
    bool hasKey = false;
    for (const TableColumn& column : universe.ColumnsOf(*universe.Tables().Find(link.tables[end]))) {
        if (column.key != ColumnKey::primary && column.key != ColumnKey::foreign) continue;
        auto isColumn = [&](const std::string& name) { return universe.IsSameName(name, column.name); };
        // One key column left out is enough to fail: with order_id as primary and product_id as
        // foreign, joining order_id alone may find several rows.
        if (std::ranges::none_of(joined, isColumn)) return false;
        hasKey = hasKey || column.key == ColumnKey::primary;
    }
    return hasKey;
}

std::pair<ElementId, ElementId> tablesOf(const JoinValues& join) {
    // Tables 7 and 3 give (3, 7) from either side, so the direction of a join doesn't matter.
    return std::minmax(join.ends[0].table, join.ends[1].table);
}

bool shareOneEnd(const Universe& universe, const std::vector<ColumnPair>& pairs,
                 const std::vector<ColumnPair>& others) {
    return std::ranges::any_of(pairs, [&](const ColumnPair& one) {
        return std::ranges::any_of(others, [&](const ColumnPair& other) {
            // True if exactly one end is the same. The joins a.x=b.x and a.y=b.y differ at both
            // ends, so they complete each other instead.
            return universe.IsSameName(one[0], other[0]) != universe.IsSameName(one[1], other[1]);
        });
    });
}

// One of the link's joins that ends at the same column as this one, but begins at another.
const Join* findInOtherRole(const Universe& universe, const TableLink& link, const Join& join) {
    if (link.joins.empty()) return nullptr;
    std::vector<ColumnPair> pairs = equalColumns(universe, link, join->text);
    for (const Join* known : link.joins) {
        if (shareOneEnd(universe, pairs, equalColumns(universe, link, (*known)->text))) return known;
    }
    return nullptr;
}

}  // namespace

bool connectsTables(const JoinValues& join) {
    return join.ends[0].table != 0 && join.ends[1].table != 0 && join.ends[0].table != join.ends[1].table;
}

std::vector<TableLink> linksOf(const std::vector<const Join*>& joins) {
    std::vector<TableLink> links;
    std::map<std::pair<ElementId, ElementId>, std::size_t> places;
    for (const Join* join : joins) {
        if (!connectsTables(**join)) continue;
        ElementId left = (*join)->ends[0].table, right = (*join)->ends[1].table;
        // The size before the push is the index that a new link gets. Its first join sets the
        // order of its tables.
        auto [known, isNew] = places.emplace(tablesOf(**join), links.size());
        if (isNew) links.push_back({{left, right}, {}});
        links[known->second].joins.push_back(join);
    }
    return links;
}

std::vector<TableLink> linksOf(const Universe& universe) {
    return linksOf({universe.Joins().begin(), universe.Joins().end()});
}

bool leadsToOne(const Universe& universe, const TableLink& link, ElementId table) {
    bool isUnknown = false;
    for (const Join* join : link.joins) {
        // Asked anew for each join, because the joins of one link may run in opposite directions.
        bool isLeft = (*join)->ends[0].table == table;
        Cardinality cardinality = (*join)->cardinality;
        // One join that finds a single row is enough, as further ones can only remove rows.
        if (cardinality == Cardinality::oneToOne) return true;
        if (cardinality == (isLeft ? Cardinality::oneToMany : Cardinality::manyToOne)) return true;
        isUnknown = isUnknown || cardinality == Cardinality::unknown;
    }
    bool isKeyOfSeveral = link.joins.size() > 1;  // of which each join alone finds several rows
    // The stated cardinality of a single join is believed. Otherwise the keys decide: two joins
    // marked as many to many may together cover a key of two columns.
    return (isUnknown || isKeyOfSeveral) && joinsKey(universe, link, link.tables[1] == table);
}

bool imply(const Universe& universe, const std::vector<TableLink>& links, const TableLink& other) {
    EqualColumns equal(universe);
    for (const TableLink& link : links) {
        if (link.joins == other.joins) return true;
        for (const Join* join : link.joins) {
            for (const ColumnPair& pair : equalColumns(universe, link, (*join)->text))
                equal.Add({link.tables[0], pair[0]}, {link.tables[1], pair[1]});
        }
    }
    return std::ranges::all_of(other.joins, [&](const Join* join) {
        std::vector<ColumnPair> pairs = equalColumns(universe, other, (*join)->text);
        // Without pairs nothing is known about what the join compares, so it doesn't count as
        // implied.
        return !pairs.empty() && std::ranges::all_of(pairs, [&](const ColumnPair& pair) {
            return equal.AreEqual({other.tables[0], pair[0]}, {other.tables[1], pair[1]});
        });
    });
}

std::optional<JoinRoles> findRoles(const Universe& universe, const TableLink& link) {
    for (std::size_t i = 1; i < link.joins.size(); ++i) {
        // Holds only the joins before this one, so the result names the earlier join first.
        TableLink before{link.tables, {link.joins.begin(), link.joins.begin() + std::ptrdiff_t(i)}};
        if (const Join* other = findInOtherRole(universe, before, *link.joins[i]))
            return JoinRoles{other, link.joins[i]};
    }
    return std::nullopt;
}

std::array<JoinEnd, 2> endsWithJoinsBeside(const Universe& universe, const JoinValues& join,
                                           ElementId replaced) {
    std::array<JoinEnd, 2> ends = join.ends;
    if (!connectsTables(join)) return ends;
    TableLink link{{ends[0].table, ends[1].table}, {}};
    std::vector<ColumnPair> pairs = equalColumns(universe, link, join.text);
    for (const Join* other : universe.Joins()) {
        if (other->Id() == replaced || tablesOf(**other) != tablesOf(join)) continue;
        std::vector<ColumnPair> further = equalColumns(universe, link, (*other)->text);
        if (shareOneEnd(universe, pairs, further)) continue;
        for (const ColumnPair& pair : further) {
            for (std::size_t end : {0, 1}) ends[end].columns.push_back(pair[end]);
        }
        // Later joins are compared with these pairs too, so of two that contradict each other only
        // the first adds its columns. The move must follow the loop, which still reads the
        // strings.
        std::ranges::move(further, std::back_inserter(pairs));
    }
    return ends;
}

std::vector<TableLink> splitByRole(const Universe& universe, const TableLink& link) {
    std::vector<TableLink> roles;
    for (const Join* join : link.joins) {
        // Takes the first role in which nothing contradicts the join. The joins of from_id and
        // to_id open two roles, while flight.day=airport.day would go to the first.
        auto role = std::ranges::find_if(
            roles, [&](const TableLink& known) { return !findInOtherRole(universe, known, *join); });
        if (role == roles.end()) role = roles.insert(role, {link.tables, {}});
        role->joins.push_back(join);
    }
    return roles;
}

}  // namespace reporting
