#pragma once

#include <string>
#include <vector>

#include "reporting/databases/query/row_selections.h"

namespace reporting {

// A measure's rows may belong to several rows of other tables, which would count them as often. So a SELECT
// of its own first finds which values belong together, once each: the shown ones, and of the measure's tables
// the columns by which they are joined or restricted. These then lead to the measure's rows:
//
//     FROM (SELECT DISTINCT line.product_id AS value_1, orders.id AS key_1 FROM ...) related_rows
//       INNER JOIN orders ON orders.id=related_rows.key_1
//
// The shown values are value_1, value_2 ... of the table `related_rows`. Where the first measured table may
// have no row, key_1 is 1 for those that it has.
std::string fromRelatedRows(const Universe& universe, const std::vector<RowSelection>& selections,
                            const std::vector<std::string>& shown, const std::vector<ElementId>& measured);

}  // namespace reporting
