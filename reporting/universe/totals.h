#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// A call in an SQL text that makes one value of many rows: sum(orders.freight), count(*).
struct Total {
    std::size_t start = 0;
    std::size_t length = 0;
    bool isCount = false;          // which gives 0 for no rows, others nothing
    bool isNumber = true;          // whatever it is given; min and max keep the type
    bool ignoresRepeated = false;  // as min, max and count(distinct ...) do

    std::string_view In(std::string_view sql) const { return sql.substr(start, length); }
};

// Those of the text itself, not those in a SELECT within it, nor what is computed over (...) a window.
std::vector<Total> findTotals(std::string_view sql);

// Whether the text, with all that it refers to, computes totals: round(product.price*1.2,2) doesn't, but
// @Select(Measures\Revenue)/@Select(Measures\Quantity) does. That makes an object a measure.
bool computesTotals(const Universe& universe, std::string_view text);

// Whether a text surely gives each row a value of its own: it names columns, and no function that may compute
// something of many rows.
bool isOfEachRow(const Universe& universe, std::string_view text);

// Whether it totals rows without naming their table, as count(*) does: the user has to choose one.
bool lacksTable(const Universe& universe, const ObjectValues& object);

}  // namespace reporting
