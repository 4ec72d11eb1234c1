#pragma once

#include <string>
#include <vector>

#include "reporting/databases/query/row_selections.h"

namespace reporting {

// Follows the joins of a selection from the table where its FROM starts, to find out which tables have a row
// everywhere. Behind an outer join, a table may have none.
class ReachedTables {
public:
    explicit ReachedTables(const RowSelection& selection);  // must outlive this object

    bool IsAlwaysThere(ElementId table) const { return Find(table).isAlwaysThere; }
    // A column by which the table is joined: it is NULL only where the table has no row. Empty: the FROM
    // starts with this table.
    std::string JoinedColumn(const Universe& universe, ElementId table) const;
    // Whether all joined rows of the table have a value in this column.
    bool IsNeverNull(ElementId table, const std::string& column) const;

private:
    struct Reached {
        ElementId table;
        const KeyJoin* keyJoin;  // null for the first table
        bool isAlwaysThere;
    };
    const Reached& Find(ElementId table) const;

    std::vector<Reached> reached;
};

}  // namespace reporting
