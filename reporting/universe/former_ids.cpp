/*
 * Moves references from old ids to new ones and keeps a record that leads from former ids to
 * present ones. followNewIds rewrites the elements, then the definition, and finally updates the
 * record, in which presentId looks up ids that no longer exist.
 */
#include "reporting/universe/former_ids.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "reporting/universe/element_references.h"

namespace reporting {

namespace {

void rememberFormerIds(std::vector<FormerId>& known, const NewIds& newIds) {
    // Shortens chains: if 5 became 7 and 7 now becomes 9, the entry leads from 5 to 9. If 7
    // becomes 5 again, it would lead to itself and is erased below. An entry whose former id is
    // renumbered now gives way to the new one, so that a lookup can't stop at the older answer.
    for (FormerId& id : known) {
        auto next = newIds.find({id.kind, id.present});
        if (next != newIds.end()) id.present = next->second;
    }
    std::erase_if(known, [&](const FormerId& id) {
        return id.former == id.present || newIds.contains({id.kind, id.former});
    });
    for (const auto& [element, id] : newIds) known.push_back({element.kind, element.id, id});
}

void removeRepeated(std::vector<ElementId>& ids) {
    std::vector<ElementId> once;
    for (ElementId id : ids) {
        if (std::ranges::find(once, id) == once.end()) once.push_back(id);
    }
    ids = std::move(once);
}

}  // namespace

ElementId presentId(const Universe& universe, ElementReference known) {
    // An existing element comes first, even if its id is also recorded as a former one.
    if (universe.Exists(known)) return known.id;
    for (const FormerId& id : universe.Definition().formerIds) {
        if (id.kind == known.kind && id.former == known.id) return id.present;
    }
    return known.id;
}

void followNewIds(Universe& universe, const NewIds& newIds) {
    if (newIds.empty()) return;
    auto isRenumbered = [&](ElementReference element) { return newIds.contains(element); };
    auto follow = [&](auto& values) {
        mapReferences(values, [&](ElementReference element) {
            auto found = newIds.find(element);
            return found == newIds.end() ? element.id : found->second;
        });
    };
    universe.VisitLists([&](ElementKind kind, auto& list) {
        // Ids are collected first, so the list isn't changed while it is walked. Renumbered
        // elements themselves are left as they are.
        std::vector<ElementId> changed;
        for (const auto* element : list) {
            if (!isRenumbered({kind, element->Id()}) && refersTo(**element, isRenumbered))
                changed.push_back(element->Id());
        }
        for (ElementId id : changed) {
            auto values = **list.Find(id);
            follow(values);
            // With 3 renumbered to 8, joins 3 and 8 become 8 and 8; only the first stays.
            if constexpr (requires { values.joins; }) removeRepeated(values.joins);
            list.Put(std::move(values), id);
        }
    });
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        follow(definition);
        removeRepeated(definition.classes);
        rememberFormerIds(definition.formerIds, newIds);
    });
}

}  // namespace reporting
