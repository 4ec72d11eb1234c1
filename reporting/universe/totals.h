#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// A call of an aggregate function in an SQL text: sum(orders.freight), count(*).
struct Total {
    std::size_t start = 0;
    std::size_t length = 0;
    bool isCount = false;          // 0 for no rows, where other functions give NULL
    bool isNumber = true;          // for all arguments; min and max keep the type
    bool ignoresRepeated = false;  // as in min, max and count(distinct ...)

    std::string_view In(std::string_view sql) const { return sql.substr(start, length); }
};

// The aggregate functions of a text, without those in subqueries and over windows.
std::vector<Total> findTotals(std::string_view sql);

// Whether a text with all its references has aggregate functions: round(product.price*1.2,2) doesn't, but
// @Select(Measures\Revenue)/@Select(Measures\Quantity) does. Objects with such a text are measures.
bool computesTotals(const Universe& universe, std::string_view text);

// Whether a text surely has a value for each row: it has columns, and no calls, which may be aggregate
// functions.
bool isOfEachRow(const Universe& universe, std::string_view text);

// Whether an aggregate function has no table, as in count(*), so that the user has to choose one.
bool lacksTable(const Universe& universe, const ObjectValues& object);

}  // namespace reporting
