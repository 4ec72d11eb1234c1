#pragma once

#include <cstddef>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// Finds the objects and conditions that are incompatible with a table of measures: those with a table that
// many-to-one joins don't lead to. A measure also has to use the table itself, as rows of the tables behind
// such joins would be counted several times.
class IncompatibilityDetector {
public:
    explicit IncompatibilityDetector(const Universe& universe);  // in its present state

    struct Items {
        std::vector<ElementId> objects{}, conditions{};
    };
    Items DetectFor(ElementId table) const;  // nothing for tables without measures

private:
    struct Needs {
        ElementId item;
        std::vector<std::size_t> tables;  // by their indexes in the universe
        bool isMeasure = false;
    };

    template <class Values>
    Needs NeedsOf(const Element<Values>& item) const;
    std::vector<bool> TablesReachedFrom(std::size_t table) const;

    const Universe& universe;
    std::vector<std::vector<std::size_t>> next;  // for each table, those that its many-to-one joins lead to
    std::vector<Needs> objects, conditions;
    std::vector<bool> hasMeasures;  // by table
};

}  // namespace reporting
