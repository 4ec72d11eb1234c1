/*
 * Counts the rows of tables by a query for each and stores the results in the universe. countRows
 * only collects numbers and leaves the universe as it is; storeRowCounts writes them. The stored
 * value is the count plus 1, so that 0 can mean not counted, and rowCountOf undoes this.
 */
#include "designeragent/tables/row_counts.h"

#include <algorithm>
#include <cstdlib>

#include "reporting/databases/capabilities.h"
#include "reporting/databases/catalogue.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

std::optional<std::int64_t> rowCountOf(const TableValues& table) {
    if (table.rowCount == 0) return std::nullopt;
    // A stored 11 or -11 means 10 rows, and 1 means an empty table. The value is widened first,
    // since the smallest 32-bit number has no positive counterpart in 32 bits.
    return std::abs(std::int64_t(table.rowCount)) - 1;
}

static std::int64_t countRowsOf(const Universe& universe, Connection& connection, const TableValues& table) {
    ResultSet answer =
        connection.Read("SELECT COUNT(*) FROM " + quoteTableName(table.name, namesFor(universe, connection)));
    Value count = answer.RowCount() ? answer.columns[0].At(0) : Value();
    // The count may arrive as text, which is parsed before the type is checked.
    if (const auto* text = std::get_if<std::string>(&count)) count = parseNumber(*text);
    const auto* number = std::get_if<std::int64_t>(&count);
    if (!number) throw DatabaseError("The database doesn't count the rows of " + table.name + ".");
    return *number;
}

RowCounts countRows(const Universe& universe, Connection& connection, const std::vector<ElementId>& tables,
                    std::vector<std::string>* faults) {
    RowCounts counts, known;  // the latter without aliases
    for (ElementId id : tables) {
        const TableValues& table = **universe.Tables().Find(id);
        ElementId base = table.IsAlias() ? table.aliasOf : id;
        try {
            // A table and its aliases share one query. If it throws, known gets no entry, because
            // the right side of the assignment is evaluated first; so a failure isn't taken for 0
            // rows.
            if (!known.contains(base))
                known[base] = countRowsOf(universe, connection, **universe.Tables().Find(base));
        } catch (const DatabaseError& failure) {
            if (connection.IsCancelled()) break;
            if (!faults) throw;
            Catalogue(connection).Tables();  // throws when the connection is lost
            faults->push_back(table.name + ": " + failure.what());
            continue;
        }
        counts[id] = known[base];
    }
    return counts;
}

void storeRowCounts(Universe& universe, const RowCounts& counts) {
    for (auto [id, count] : counts) {
        if (!universe.Tables().Find(id)) continue;
        universe.Tables().Modify(id, [rows = count](TableValues& values) {
            // The limit is applied before 1 is added, so the largest stored value is INT32_MAX and
            // nothing overflows.
            values.rowCount = std::int32_t(std::min(rows, largestRowCount) + 1);
        });
    }
}
