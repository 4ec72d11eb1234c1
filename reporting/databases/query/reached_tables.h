#pragma once

#include <string>
#include <vector>

#include "reporting/databases/query/row_selections.h"

namespace reporting {

// How the tables of a selection hang together, from the one where its FROM starts. Outer joins keep rows of
// that one for which others have none.
class ReachedTables {
public:
    explicit ReachedTables(const RowSelection& selection);  // which must outlive this

    bool IsAlwaysThere(ElementId table) const { return Find(table).isAlwaysThere; }
    // The column by which the table is joined, so that it has a value wherever the table has a row. Empty:
    // the FROM starts with this table.
    std::string JoinedColumn(const Universe& universe, ElementId table) const;
    // Whether the table's rows always have a value in this column.
    bool HasAlwaysValue(ElementId table, const std::string& column) const;

private:
    struct Reached {
        ElementId table;
        const TableLink* link;  // null for the first one
        bool isAlwaysThere;
    };
    const Reached& Find(ElementId table) const;

    std::vector<Reached> reached;
};

}  // namespace reporting
