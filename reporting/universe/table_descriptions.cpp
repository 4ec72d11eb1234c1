/*
 * Picks from the links of a table those neighbours that hang on it alone and have at most one row
 * for each of its rows.
 */
#include "reporting/universe/table_descriptions.h"

#include <algorithm>
#include <iterator>
#include <string>

#include "reporting/universe/primary_keys.h"
#include "reporting/universe/restrictions.h"

namespace reporting {

namespace {

// Whether the link and the table's restrictions together settle its whole key.
bool hasOneRowLeft(const Universe& universe, const TableLink& link, ElementId id) {
    std::vector<std::string> settled = link.ColumnsOf(id);
    std::ranges::copy(settledColumns(universe, id), std::back_inserter(settled));
    // If havePrimaryKey can't tell, the answer is no. With a key of product_id and language_id,
    // the link may settle the first and a restriction the second.
    return havePrimaryKey(universe, id, settled).value_or(false);
}

}  // namespace

std::vector<LoopAlias::Companion> descriptionsOf(const Universe& universe,
                                                 const std::vector<TableLink>& links, ElementId table) {
    std::vector<LoopAlias::Companion> descriptions;
    for (const TableLink& link : links) {
        if (!link.LeadsToOne(table)) continue;
        ElementId other = link.Beside(table);
        // Several joins between the same two tables must be one link here, as linksOf groups them,
        // or the count would exceed 1.
        bool isAlone =
            std::ranges::count_if(links, [&](const TableLink& one) { return one.Touches(other); }) == 1;
        bool isOwn = !(*universe.Tables().Find(other))->IsAlias();
        if (isAlone && isOwn && (link.LeadsToOne(other) || hasOneRowLeft(universe, link, other)))
            descriptions.push_back({other, link.joins.front()->Id()});
    }
    return descriptions;
}

}  // namespace reporting
