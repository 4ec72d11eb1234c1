#pragma once

#include <optional>
#include <string>

#include "reporting/databases/date_pattern.h"
#include "reporting/databases/query/query_conditions.h"
#include "reporting/databases/result_column.h"
#include "reporting/universe/item_sql.h"

namespace reporting {

ValueType valueTypeOf(ColumnType type);

// What a query needs to know of an object of its universe.
struct QueriedObject {
    std::string name;
    ValueType type;
    ColumnType columnType;  // distinguishes times from dates
    ItemSql sql;
    bool isTotal;                        // the SELECT text computes a total, as sum(order_line.quantity) does
    bool isEachRow;                      // a measure without a total: all rows are listed, also equal ones
    std::optional<DatePattern> dates{};  // format of dates that the database keeps as texts
};

// Throws a QueryError when the object is missing, or something that its SQL names.
QueriedObject queriedObject(const Universe& universe, ElementId id);

// The same for the SQL of a predefined condition.
ItemSql queriedCondition(const Universe& universe, ElementId id);

// Whether the condition compares totals, so that it restricts groups of rows (HAVING).
bool comparesTotals(const Universe& universe, const QueryCondition& condition);

}  // namespace reporting
