#pragma once

#include <vector>

#include "reporting/universe/key_joins.h"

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
    struct Item {
        ElementId id;
        std::vector<ElementId> tables;
        bool isMeasure = false;
    };

    std::vector<KeyJoin> keyJoins;
    std::vector<Item> objects, conditions;
};

}  // namespace reporting
