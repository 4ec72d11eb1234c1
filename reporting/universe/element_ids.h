#pragma once

#include <algorithm>
#include <vector>

#include "reporting/universe/element_id.h"

// Lists of elements in an order of their own, in which each stands once.
namespace reporting {

bool has(const auto& ids, ElementId id) {
    return std::ranges::find(ids, id) != ids.end();
}

inline void addMissing(std::vector<ElementId>& ids, const std::vector<ElementId>& others) {
    for (ElementId id : others) {
        if (!has(ids, id)) ids.push_back(id);
    }
}

}  // namespace reporting
