#pragma once

#include <string>
#include <vector>

#include "reporting/databases/query/query.h"
#include "reporting/universe/universe.h"

namespace reporting {

// An object or a condition that a document asks for.
struct KnownItem {
    ElementId id = 0;  // in the queries
    bool isCondition = false;
    std::string origin{};  // of the universe that it belongs to: see originOf
    std::string path{};    // Class\Object

    bool operator==(const KnownItem&) const = default;
};

// Gives queries the ids that their items have in the universe today, and notes what they are called now. An
// item is found by its id as long as its universe is the same, else by class and name. The id of one that is
// gone stands for nothing, until the item is back.
void findItemsAgain(const Universe& universe, std::vector<Query>& queries, std::vector<KnownItem>& known);

}  // namespace reporting
