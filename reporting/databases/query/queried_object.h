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
    ColumnType columnType;  // tells times from dates
    ItemSql sql;
    bool isTotal;    // it makes one value of many rows, as sum(order_line.quantity) does
    bool isEachRow;  // a measure without a total, which has a value in each row, also in equal ones
    std::optional<DatePattern> dates{};  // how the database keeps them; nothing: by its own type for dates
};

// Throws a QueryError when the object is gone or its SQL names something that is.
QueriedObject queriedObject(const Universe& universe, ElementId id);

// The WHERE text of a predefined condition, likewise.
ItemSql queriedCondition(const Universe& universe, ElementId id);

// Whether the condition restricts groups of rows, as it looks at their totals.
bool comparesTotals(const Universe& universe, const QueryCondition& condition);

}  // namespace reporting
