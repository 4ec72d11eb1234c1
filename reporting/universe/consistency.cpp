/*
 * Checks a universe in two passes: first that references find their elements, then that a walk
 * down from the root meets each class, object and condition exactly once. The second pass needs
 * the first, because it dereferences what it looks up without a test for null.
 */
#include "reporting/universe/consistency.h"

#include <algorithm>
#include <set>
#include <vector>

#include "reporting/universe/element_references.h"

namespace reporting {

namespace {

bool namesOnlyWhatExists(const Universe& universe) {
    auto isMissing = [&](ElementReference element) { return !universe.Exists(element); };
    // Link number 0 is accepted without an entry in the definition. An element with another number
    // needs its link there.
    std::set<std::uint32_t> links{0};
    for (const LinkedUniverse& link : universe.Definition().links) links.insert(link.number);
    bool isSound = !refersTo(universe.Definition(), isMissing);
    universe.VisitLists([&](ElementKind, const auto& list) {
        for (const auto* element : list)
            isSound = isSound && links.contains(linkNumber(element->Id())) && !refersTo(**element, isMissing);
    });
    return isSound;
}

}  // namespace

bool isConsistent(const Universe& universe) {
    if (!namesOnlyWhatExists(universe)) return false;
    Selection seen;
    constexpr int deepest = 500;  // nested classes, as functions for the tree are recursive
    struct OpenClass {
        ElementId id;
        int depth;
    };
    std::vector<OpenClass> open{{0, 0}};  // to look into
    // Whether all elements belong to this class and are in no other list.
    auto belong = [&](ElementKind kind, const std::vector<ElementId>& ids, ElementId owner, auto ownerOf) {
        // The element must name this class as its owner. The insert fails for one that was met
        // before, be it twice in one list or in two lists.
        return std::ranges::all_of(ids, [&](ElementId id) {
            return ownerOf(id) == owner && seen.insert({kind, id}).second;
        });
    };
    while (!open.empty()) {
        ElementId owner = open.back().id;
        int depth = open.back().depth;
        open.pop_back();
        // Classes right below the root have depth 1, so 500 levels pass and the 501st fails.
        if (depth > deepest) return false;
        const std::vector<ElementId>& subclasses = universe.SubclassesOf(owner);
        bool isSound = belong(ElementKind::classKind, subclasses, owner,
                              [&](ElementId id) { return (*universe.Classes().Find(id))->parent; });
        if (owner != 0) {
            const ClassValues& values = **universe.Classes().Find(owner);
            isSound = isSound &&
                      belong(ElementKind::object, values.objects, owner,
                             [&](ElementId id) { return (*universe.Objects().Find(id))->classId; }) &&
                      belong(ElementKind::condition, values.conditions, owner,
                             [&](ElementId id) { return (*universe.Conditions().Find(id))->classId; });
        }
        if (!isSound) return false;
        for (ElementId id : subclasses) open.push_back({id, depth + 1});
    }
    // Classes that are each other's parents are not reached from the root, and neither is an
    // object that its class doesn't list. They are missing from `seen`, so the counts differ.
    return seen.size() ==
           universe.Classes().Count() + universe.Objects().Count() + universe.Conditions().Count();
}

}  // namespace reporting
