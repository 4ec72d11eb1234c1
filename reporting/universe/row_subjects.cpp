/*
 * Decides for tables on the many side of known links whether their rows are about another table,
 * and what part each key has in that. The constructor first finds roles among one-to-one links,
 * then groups the other keys by table, sorts them so that the subject comes first, and keeps a
 * table only if its columns or name speak for it. Results are stored by the first join of a link
 * and compared by address, so the joins must stay where they are.
 */
#include "reporting/universe/row_subjects.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <set>

#include "reporting/universe/key_names.h"
#include "reporting/universe/primary_keys.h"
#include "reporting/universe/table_roles.h"

namespace reporting {

namespace {

using Keys = std::vector<const TableLink*>;  // of the same rows, to other tables

bool isPlainKey(const TableLink& link) {
    // Exactly one end has a single row. The flags then serve as indexes: with isOne {false, true},
    // tables[isOne[0]] is tables[0], the many side, and tables[isOne[1]] is tables[1], the one
    // side.
    return link.isKnown && link.isOne[0] != link.isOne[1];
}

std::optional<NameAfter> findNameAfterKey(const Universe& universe, ElementId table, const TableLink& key) {
    auto nameOf = [&](ElementId id) -> const std::string& {
        return (*universe.Tables().Find(sourceOfAlias(universe, id)))->name;
    };
    return findNameAfter(nameOf(table), nameOf(key.Beside(table)));
}

// What a table's columns are, as far as they tell what its rows stand for.
class ColumnKinds {
public:
    ColumnKinds(const Universe& universe, ElementId table, const Keys& keys)
        : columns(universe.ColumnsOf(*universe.Tables().Find(table))) {
        // Columns are matched by address later. One that the table doesn't list gives a null here,
        // which equals none of them.
        for (const TableLink* key : keys) {
            for (const std::string& name : key->ColumnsOf(table))
                joined.insert(universe.FindColumn(*universe.Tables().Find(table), name));
        }
    }

    // Files mark a column that belongs to both the table's own key and a foreign one as foreign.
    bool HasKeyOfReferences() const {
        // Two references suffice if no column is marked as primary at all. An id of the table's
        // own, marked as primary and not joined, rules it out.
        return std::ranges::count_if(columns, [&](const auto& column) { return IsReference(column); }) > 1 &&
               std::ranges::none_of(columns, [&](const TableColumn& column) {
                   return column.key == ColumnKey::primary && !IsReference(column);
               });
    }
    bool HasAmounts() const {
        return std::ranges::any_of(columns, [&](const TableColumn& column) {
            return !IsKey(column) && column.type == ColumnType::number;
        });
    }
    bool HasOnlyTexts() const {
        auto isPrimary = [](const TableColumn& column) { return column.key == ColumnKey::primary; };
        return std::ranges::any_of(columns, isPrimary) &&  // else nothing tells what is a key
               std::ranges::all_of(columns, [&](const TableColumn& column) {
                   return IsKey(column) || column.type == ColumnType::text ||
                          column.type == ColumnType::longText;
               });
    }

private:
    bool IsReference(const TableColumn& column) const {
        return column.key == ColumnKey::foreign ||
               (column.key == ColumnKey::primary && joined.contains(&column));
    }
    static bool IsKey(const TableColumn& column) {
        return column.key == ColumnKey::primary || column.key == ColumnKey::foreign;
    }

    const std::vector<TableColumn>& columns;
    std::set<const TableColumn*> joined;
};

// The subject first, then what tells its rows apart.
void sortKeys(const Universe& universe, ElementId table, Keys& keys) {
    auto placeOf = [&](const TableLink* key) {
        return placeOfColumn(universe, endBeside(*key, key->Beside(table)));
    };
    // Needs at least one key. A key without a name match gets SIZE_MAX and so goes behind those
    // with one.
    std::ranges::stable_sort(keys, {}, [&](const TableLink* key) {
        return std::pair(findNameAfterKey(universe, table, *key).value_or(NameAfter{SIZE_MAX, 0}),
                         placeOf(key));
    });
    // The subject keeps its place. Among the others, keys that tell their table come first, as
    // false sorts before true.
    std::stable_sort(keys.begin() + 1, keys.end(), [&](const TableLink* one, const TableLink* other) {
        auto rank = [&](const TableLink* key) {
            return std::pair(!tellsItsTable(universe, *key), placeOf(key));
        };
        return rank(one) < rank(other);
    });
}

// Students have the key of their person. An invoice has one of its own: it isn't the order that it belongs
// to.
bool mayHaveKeyOfOther(const Universe& universe, const TableLink& link, ElementId table) {
    return havePrimaryKey(universe, table, link.ColumnsOf(table)) != false;
}

}  // namespace

RowSubjects::RowSubjects(const Universe& universe) {
    const std::vector<TableLink> links = linksOf(universe);
    FindRoles(universe, links);
    std::map<ElementId, Keys> keysOf;
    std::set<ElementId> referred;
    for (const TableLink& link : links) {
        if (!isPlainKey(link)) continue;
        keysOf[link.tables[link.isOne[0]]].push_back(&link);
        referred.insert(link.tables[link.isOne[1]]);
    }
    for (auto& [table, keys] : keysOf) {
        sortKeys(universe, table, keys);
        const ColumnKinds columns(universe, table, keys);
        const bool isCalledAfter = findNameAfterKey(universe, table, *keys.front()).has_value();
        const bool isOfOthers = isCalledAfter || (keys.size() > 1 && columns.HasOnlyTexts());
        if (!columns.HasKeyOfReferences() && (referred.contains(table) || !isOfOthers)) continue;
        Rows& rows = rowsOf[table];
        rows.hasAmounts = columns.HasAmounts();
        for (std::size_t i = 0; i < keys.size(); ++i) {
            // The second key is always a distinction, as something must tell the rows of a subject
            // apart. With keys to dish, language and clerk in this order, the third is a remark
            // only if the table is called after the dish and the key doesn't tell its table.
            const bool isRemark = i > 1 && isCalledAfter && !tellsItsTable(universe, *keys[i]);
            rows.keys.emplace_back(keys[i]->joins.front(), i == 0     ? SubjectKey::subject
                                                           : isRemark ? SubjectKey::remark
                                                                      : SubjectKey::distinction);
        }
    }
}

// The keys of persons and students tell that students are persons. What else has one row for each student, as
// tutors do, is a role of students then.
void RowSubjects::FindRoles(const Universe& universe, const std::vector<TableLink>& links) {
    std::set<ElementId> referred;
    std::vector<const TableLink*> left;
    for (const TableLink& link : links) {
        referred.insert(referredTable(universe, link));
        if (link.isKnown && link.isOne[0] && link.isOne[1]) left.push_back(&link);
    }
    std::map<ElementId, std::size_t> depths;  // of tables of the database, below those that are no role
    auto depthOf = [&](ElementId table) {
        auto known = depths.find(sourceOfAlias(universe, table));
        return known == depths.end() ? SIZE_MAX : known->second;
    };
    auto wholeOf = [&](const TableLink& link) {
        // A join that names the table it refers to decides. Else the table with the smaller depth
        // is the whole. Equal depths, also two unknown ones, give 0: not decided yet.
        const ElementId table = tableReferredTo(universe, **link.joins.front());
        if (table != 0 || depthOf(link.tables[0]) == depthOf(link.tables[1])) return table;
        return link.tables[depthOf(link.tables[1]) < depthOf(link.tables[0])];
    };
    // A decided link gives a depth that may decide others, so passes go on until one removes
    // nothing. If students refer to persons, they get depth 1. A link of tutors and students that
    // refers to neither is then decided for students as the whole, and tutors get 2.
    for (std::size_t count = SIZE_MAX; count > left.size();) {
        count = left.size();
        std::erase_if(left, [&](const TableLink* link) {
            const ElementId whole = wholeOf(*link), role = link->Beside(whole);
            if (whole == 0) return false;
            // SIZE_MAX + 1 would wrap to 0, so a whole without a depth is treated as if it had 0.
            const std::size_t depth = depthOf(whole) == SIZE_MAX ? 1 : depthOf(whole) + 1;
            depths.emplace(sourceOfAlias(universe, role), depth);
            if (referred.contains(role) && mayHaveKeyOfOther(universe, *link, role))
                roles.emplace(link->joins.front(), role);
            return true;
        });
    }
}

SubjectKey RowSubjects::KindOf(const TableLink& link) const {
    auto rows = isPlainKey(link) ? rowsOf.find(link.tables[link.isOne[0]]) : rowsOf.end();
    if (rows == rowsOf.end()) return SubjectKey::none;
    for (const auto& [join, kind] : rows->second.keys) {
        if (std::ranges::find(link.joins, join) != link.joins.end()) return kind;
    }
    return SubjectKey::none;
}

bool RowSubjects::Describes(const TableLink& link, SubjectKey kind) const {
    // Equal kinds other than none mean that KindOf has found the rows, so at() finds them too.
    // With none it may throw, so this must not be asked for that kind.
    return kind == KindOf(link) && !rowsOf.at(link.tables[link.isOne[0]]).hasAmounts;
}

}  // namespace reporting
