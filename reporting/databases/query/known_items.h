#pragma once

#include <string>
#include <vector>

#include "reporting/databases/query/query.h"
#include "reporting/universe/universe.h"

namespace reporting {

// An object or condition that the queries of a document name.
struct KnownItem {
    ElementId id = 0;  // as in the queries
    bool isCondition = false;
    std::string origin{};  // identifies the universe that defines the item: see originOf
    std::string path{};    // Class\Object

    bool operator==(const KnownItem&) const = default;
};

// Updates the ids in the queries, and the paths of known items, to those of the universe. An item is found by
// its id if the same universe defines it, else by class and name. A missing item keeps an id that no element
// has, until the universe has the item again.
void findItemsAgain(const Universe& universe, std::vector<Query>& queries, std::vector<KnownItem>& known);

}  // namespace reporting
