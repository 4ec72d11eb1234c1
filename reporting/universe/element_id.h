#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace reporting {

// Identifies an element as long as its universe exists. The lower 16 bits are its number among the elements
// of its kind, the upper 16 bits the number of the link that it comes from. 0: no element.
using ElementId = std::uint32_t;

constexpr std::uint32_t largestElementNumber = 0xffff;

constexpr std::uint32_t elementNumber(ElementId id) {
    return id & largestElementNumber;
}
constexpr std::uint32_t linkNumber(ElementId id) {
    return id >> 16;
}
// Elements of linked universes can't be changed.
constexpr bool isOwnElement(ElementId id) {
    return linkNumber(id) == 0;
}

enum class ElementKind : std::uint8_t {
    universe,
    table,
    join,
    context,
    classKind,
    object,
    condition,
    note,
    hierarchy
};

struct ElementReference {
    ElementKind kind = ElementKind::universe;
    ElementId id = 0;

    auto operator<=>(const ElementReference&) const = default;
};

bool has(const auto& ids, ElementId id) {
    return std::ranges::find(ids, id) != ids.end();
}

// Appends the ids that the list doesn't have yet.
inline void addMissing(std::vector<ElementId>& ids, const std::vector<ElementId>& others) {
    for (ElementId id : others) {
        if (!has(ids, id)) ids.push_back(id);
    }
}

}  // namespace reporting
