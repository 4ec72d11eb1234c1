#include "reporting/universe/universe_text.h"

#include <algorithm>
#include <iterator>

#include "reporting/universe/values_text.h"

namespace reporting {

namespace {

// In the order of ElementKind.
constexpr std::string_view kindNames[] = {"universe", "table",     "join", "context",  "class",
                                          "object",   "condition", "note", "hierarchy"};

}  // namespace

std::string_view nameOf(ElementKind kind) {
    return kindNames[static_cast<std::size_t>(kind)];
}

ElementKind elementKindOf(std::string_view name) {
    const auto* found = std::ranges::find(kindNames, name);
    return found == std::end(kindNames) ? ElementKind::universe : ElementKind(found - std::begin(kindNames));
}

std::string describeUniverse(const Universe& universe) {
    std::string text = "universe " + writeValues(universe.Definition()) + '\n';
    universe.VisitLists([&](ElementKind kind, const auto& list) {
        for (const auto* element : list) {
            text += nameOf(kind);
            text += ' ' + std::to_string(element->Id()) + ' ' + writeValues(**element) + '\n';
        }
    });
    return text;
}

}  // namespace reporting
