#pragma once

#include <string>
#include <vector>

#include "reporting/databases/query/row_selections.h"

namespace reporting {

// The FROM clause for measures whose rows a join would repeat, so that totals would count them several times.
// A subquery first finds the distinct combinations of the shown values and of the columns by which the
// measured tables are joined or restricted. These keys then lead to the measures' rows:
//
//     FROM (SELECT DISTINCT line.product_id AS value_1, orders.id AS key_1 FROM ...) related_rows
//       INNER JOIN orders ON orders.id=related_rows.key_1
//
// The shown values are the columns value_1, value_2 ... of `related_rows`. Where the first measured table may
// have no row, key_1 is 1 if it has one.
std::string fromRelatedRows(const Universe& universe, const std::vector<RowSelection>& selections,
                            const std::vector<std::string>& shown, const std::vector<ElementId>& measured);

}  // namespace reporting
