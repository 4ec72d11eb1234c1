#pragma once

#include <cstddef>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// Works out which objects and conditions can't be computed from a table that measures are taken from. A row
// of the table gives what stands in the tables that its joins lead to from many to one. A measure would count
// rows of those several times, so it has to begin at the table itself.
class IncompatibilityDetector {
public:
    explicit IncompatibilityDetector(const Universe& universe);  // as it is now

    struct Items {
        std::vector<ElementId> objects{}, conditions{};
    };
    Items DetectFor(ElementId table) const;  // nothing for tables without measures

private:
    struct Needs {
        ElementId item;
        std::vector<std::size_t> tables;  // by their places in the universe
        bool isMeasure = false;
    };

    template <class Values>
    Needs NeedsOf(const Element<Values>& item) const;
    std::vector<bool> TablesReachedFrom(std::size_t table) const;

    const Universe& universe;
    std::vector<std::vector<std::size_t>> next;  // tables that one of a table's joins leads to
    std::vector<Needs> objects, conditions;
    std::vector<bool> hasMeasures;  // by table
};

}  // namespace reporting
