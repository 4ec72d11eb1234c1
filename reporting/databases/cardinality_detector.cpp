/*
 * Works out the cardinality of a join from the unique keys of its tables or, for a table without
 * keys, from its rows. Detect asks IsOne about each end and combines the two answers.
 * DetectWithJoinsBeside first adds the columns of the joins beside it, so that keys of several
 * columns are recognized. Keys and query results are kept, so one detector doesn't notice later
 * changes in the database.
 */
#include "reporting/databases/cardinality_detector.h"

#include <algorithm>

#include "platform/unicode_case.h"
#include "reporting/databases/capabilities.h"
#include "reporting/universe/key_joins.h"
#include "reporting/universe/restrictions.h"
#include "reporting/universe/sql_tables.h"

namespace reporting {

namespace {

// Further columns do no harm: a and b hold the key a, but a alone doesn't hold the key a, b.
bool holdsAll(const std::vector<std::string>& columns, const std::vector<std::string>& key) {
    return std::ranges::all_of(key, [&](const std::string& wanted) {
        return std::ranges::any_of(columns, [&](const std::string& column) {
            return platform::toLowerUnicode(column) == platform::toLowerUnicode(wanted);
        });
    });
}

}  // namespace

CardinalityDetector::CardinalityDetector(const Universe& usedUniverse, Connection& usedConnection)
    : universe(usedUniverse),
      connection(usedConnection),
      tables(usedConnection),
      names(namesFor(usedUniverse, usedConnection)) {}

// Whether the join only compares by "=", as in a.x=b.x and b.y='text'. For other joins, keys don't tell how
// many rows match.
static bool hasDetectableCardinality(const JoinValues& join) {
    // A name counts as a column only with its table before it. a.x<b.x fails by its comparison,
    // and a condition with OR by that word.
    return std::ranges::all_of(tokenizeSql(join.text), [&](const SqlToken& token) {
        bool isColumn = token.kind == SqlToken::Kind::name && token.parts.size() > 1;
        return isColumn || token.kind == SqlToken::Kind::literal || token.In(join.text) == "=" ||
               token.IsWord("and");
    });
}

// Joins that refer to different tables belong to different keys, such as the manager of a department and the
// department of an employee.
Cardinality CardinalityDetector::DetectWithJoinsBeside(const JoinValues& join, ElementId replaced) {
    std::vector<const Join*> beside = joinsBeside(universe, join, replaced);
    Cardinality alone = Detect(join);
    if (beside.empty() || alone == Cardinality::unknown) return alone;
    auto referredToBy = [&](JoinValues one, Cardinality detected) {
        // `one` is a copy, so the universe's join keeps its own cardinality while the detected one
        // is tried.
        one.cardinality = detected;
        return tableReferredTo(universe, one);
    };
    ElementId referredTo = referredToBy(join, alone);
    std::array<JoinEnd, 2> ends = join.ends;
    for (const Join* other : beside) {
        if (!hasDetectableCardinality(**other)) continue;
        ElementId otherReferredTo = referredToBy(**other, Detect(**other));
        // 0 stands for no table referred to. Only two different known tables keep the joins apart.
        if (referredTo != 0 && otherReferredTo != 0 && referredTo != otherReferredTo) continue;
        for (const JoinEnd& end : (*other)->ends) {
            // The other join may name the tables in the opposite order. The comparison gives 0 for
            // the first table of this join and 1 for the second, so the columns reach the right
            // end.
            std::vector<std::string>& columns = ends[end.table != ends[0].table].columns;
            columns.insert(columns.end(), end.columns.begin(), end.columns.end());
        }
    }
    // With a key of order and line, a join by order alone finds many rows; together with the join
    // by line it holds the whole key and finds one.
    return Detect(join, ends);
}

Cardinality CardinalityDetector::Detect(const JoinValues& join, const std::array<JoinEnd, 2>& ends) {
    if (!hasDetectableCardinality(join)) return Cardinality::unknown;
    const std::optional<bool> left = IsOne(ends[0]), right = IsOne(ends[1]);
    if (!left || !right) return Cardinality::unknown;
    // If only the left columns are unique, a right row meets at most one left row, while a left
    // row can meet many: one to many.
    if (*left) return *right ? Cardinality::oneToOne : Cardinality::oneToMany;
    return *right ? Cardinality::manyToOne : Cardinality::manyToMany;
}

// Whether the compared columns pick at most one row of the table. Nothing: the table wasn't found,
// no columns are compared, or the database gave an error.
std::optional<bool> CardinalityDetector::IsOne(const JoinEnd& end) {
    const Table* table = universe.Tables().Find(end.table);
    const DatabaseTables::Entry* known = table ? tables.Find(universe, *table) : nullptr;
    if (!known || end.columns.empty()) return std::nullopt;
    try {
        const Keys& keys = KeysOf(known->first);
        // Without keys the present rows decide, so a table that is still empty counts as one
        // without repetitions.
        if (keys.empty()) return !HasRepeatedValue(*table, end.columns);
        // Constant columns count as compared: if the key is id and language, and language is
        // constant, id is enough.
        std::vector<std::string> columns = constantColumns(universe, end.table);
        columns.insert(columns.end(), end.columns.begin(), end.columns.end());
        return std::ranges::any_of(keys, [&](const auto& key) { return holdsAll(columns, key); });
    } catch (const ConnectionLost&) {
        // A lost connection concerns the caller's whole work, whereas another error only leaves
        // this end unknown.
        throw;
    } catch (const DatabaseError&) {
        return std::nullopt;
    }
}

const CardinalityDetector::Keys& CardinalityDetector::KeysOf(const CatalogueTable& table) {
    auto known = knownKeys.find(table);
    if (known == knownKeys.end())
        known = knownKeys.emplace(table, Catalogue(connection).UniqueKeys(table)).first;
    return known->second;
}

bool CardinalityDetector::HasRepeatedValue(const Table& table, const std::vector<std::string>& columns) {
    std::string values, conditions;
    for (const std::string& column : columns) {
        std::string name = quoteIdentifier(column, names);
        values += (values.empty() ? "" : ", ") + name;
        // "=" doesn't match nulls, but GROUP BY would put them into one group and report them as a
        // repetition.
        conditions += (conditions.empty() ? "" : " AND ") + name + " IS NOT NULL";
    }
    const std::vector<std::string> restrictions = restrictionsInSql(universe, table.Id());
    for (const std::string& restriction : restrictions) conditions += " AND " + restriction;
    // The database doesn't know the universe's aliases, so the query reads the original table.
    // Restrictions can refer to the alias, so with them it follows as a second name.
    const Table& original = table->IsAlias() ? *universe.Tables().Find(table->aliasOf) : table;
    std::string source = quoteTableName(original->name, names);
    if (table->IsAlias() && !restrictions.empty()) source += ' ' + quoteTableName(table->name, {names.quote});
    // For columns a and b of t, without the quotes: SELECT a, b FROM t WHERE a IS NOT NULL AND b
    // IS NOT NULL GROUP BY a, b HAVING count(*) > 1. Each row of the result is a repeated pair.
    const std::string sql = "SELECT " + values + " FROM " + source + " WHERE " + conditions + " GROUP BY " +
                            values + " HAVING count(*) > 1";
    // The SQL text is the key, so aliases of the same table share a result if they have no
    // restrictions.
    auto known = knownRepetitions.find(sql);
    if (known != knownRepetitions.end()) return known->second;
    QueryLimits limits;
    limits.rows = 1;
    // One row is enough to prove a repetition. The query runs before the entry is made, so an
    // error leaves nothing behind that would pass for an answer.
    return knownRepetitions[sql] = connection.Read(sql, limits).RowCount() > 0;
}

}  // namespace reporting
