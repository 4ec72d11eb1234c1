#pragma once

#include <cstdint>

namespace reporting {

// Names an element for as long as its universe exists. The lower half is its number among the elements of its
// kind, the upper half the number of the linked universe that it comes from. 0 is none.
using ElementId = std::uint32_t;

constexpr std::uint32_t largestElementNumber = 0xffff;

constexpr std::uint32_t elementNumber(ElementId id) {
    return id & largestElementNumber;
}
constexpr std::uint32_t linkNumber(ElementId id) {
    return id >> 16;
}
// What comes from a linked universe can't be changed.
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

}  // namespace reporting
