/*
 * Keeps for each table a sorted list of the objects and conditions that can't be used with it. Of
 * reads a list from the universe on first use and then serves it from a map, where Change and Take
 * put new ones; Store writes the map to a universe. Lists are replaced as a whole and not altered
 * in place, since copies of the map share them. Lookups and set operations need them sorted.
 */
#include "designeragent/tables/aggregate_navigation.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>

#include "reporting/universe/incompatibilities.h"

using namespace reporting;

static AggregateNavigation::Items sorted(const std::vector<ElementId>& objects,
                                         const std::vector<ElementId>& conditions) {
    AggregateNavigation::Items items;
    for (ElementId id : objects) items.push_back({ElementKind::object, id});
    for (ElementId id : conditions) items.push_back({ElementKind::condition, id});
    std::ranges::sort(items);
    return items;
}

const AggregateNavigation::Items& AggregateNavigation::Of(ElementId table) const {
    auto [found, isNew] = incompatible.try_emplace(table);
    if (isNew) {
        const TableValues& values = **universe.Tables().Find(table);
        found->second =
            std::make_shared<const Items>(sorted(values.incompatibleObjects, values.incompatibleConditions));
    }
    return *found->second;
}

// A list that was read may have been edited since, so it decides. For other tables a look at the
// universe is enough, and no list is built.
bool AggregateNavigation::IsRestricted(ElementId table) const {
    if (incompatible.contains(table)) return !Of(table).empty();
    const TableValues& values = **universe.Tables().Find(table);
    return !values.incompatibleObjects.empty() || !values.incompatibleConditions.empty();
}

std::vector<ElementId> AggregateNavigation::Tables(bool onlyRestricted) const {
    std::vector<ElementId> tables;
    for (const Table* table : universe.Tables()) {
        if (table->IsOwn() && (!onlyRestricted || IsRestricted(table->Id()))) tables.push_back(table->Id());
    }
    return tables;
}

// Takes the items of the class itself, then those of its subclasses by recursion. The mode of the
// tree decides between objects and conditions. The result is in class order, so it must be sorted
// before a set operation.
TreeItems::Items AggregateNavigation::ItemsBelow(ElementId classId) const {
    const ClassValues& holder = **universe.Classes().Find(classId);
    TreeItems::Items content;
    bool showsObjects = items.Mode() == TreeMode::objects;
    for (ElementId id : showsObjects ? holder.objects : holder.conditions)
        content.push_back({showsObjects ? ElementKind::object : ElementKind::condition, id});
    for (ElementId id : holder.subclasses) std::ranges::copy(ItemsBelow(id), std::back_inserter(content));
    return content;
}

bool AggregateNavigation::IsIncompatible(ElementId table, ElementReference item) const {
    if (item.kind != ElementKind::classKind) return std::ranges::binary_search(Of(table), item);
    TreeItems::Items content = ItemsBelow(item.id);
    // all_of is true for an empty list, so a class without items is ruled out first.
    return !content.empty() &&
           std::ranges::all_of(content, [&](ElementReference below) { return IsIncompatible(table, below); });
}

bool AggregateNavigation::HasIncompatible(ElementId table, ElementReference item) const {
    if (item.kind != ElementKind::classKind) return IsIncompatible(table, item);
    return std::ranges::any_of(ItemsBelow(item.id),
                               [&](ElementReference below) { return IsIncompatible(table, below); });
}

// With 1 and 3 marked, marking 2 and 3 gives 1, 2, 3, without a second 3; unmarking 2 and 3 gives
// 1.
void AggregateNavigation::Change(ElementId table, ElementReference item, bool isIncompatible) {
    Items changing = item.kind == ElementKind::classKind ? ItemsBelow(item.id) : Items{item}, changed;
    std::ranges::sort(changing);
    if (isIncompatible)
        std::ranges::set_union(Of(table), changing, std::back_inserter(changed));
    else
        std::ranges::set_difference(Of(table), changing, std::back_inserter(changed));
    incompatible[table] = std::make_shared<const Items>(std::move(changed));
}

AggregateNavigation::Incompatible AggregateNavigation::Detect() const {
    Incompatible detected;
    IncompatibilityDetector detector(universe);
    for (ElementId table : Tables(false)) {
        auto [objects, conditions] = detector.DetectFor(table);
        detected[table] = std::make_shared<const Items>(sorted(objects, conditions));
    }
    return detected;
}

std::size_t AggregateNavigation::CountMissingIn(const Incompatible& detected) const {
    Items missing;
    // With 1 and 2 marked but 2 and 3 detected, this adds one item, the 1. Tables without an entry
    // in detected aren't compared.
    for (const auto& [table, found] : detected)
        std::ranges::set_difference(Of(table), *found, std::back_inserter(missing));
    return missing.size();
}

ElementId AggregateNavigation::Take(const Incompatible& wanted) {
    for (const auto& [table, items] : wanted) Of(table);  // reads the present items, to compare them below
    const Incompatible former = std::exchange(incompatible, wanted);
    // The former map has the tables of wanted and others that were read before. If wanted lacks
    // one of these, Of reads it from the universe again, so dropped edits count as a change too.
    for (const auto& [table, items] : former)
        if (Of(table) != *items) return table;
    return 0;
}

// Items that are already in the list keep their order.
static void storeIn(std::vector<ElementId>& list, ElementKind kind,
                    const std::vector<ElementReference>& items) {
    // The sorted list holds both kinds, so the kind is part of the key that is looked up.
    std::erase_if(list, [&](ElementId id) {
        return !std::ranges::binary_search(items, ElementReference{kind, id});
    });
    std::unordered_set<ElementId> known(list.begin(), list.end());
    for (ElementReference item : items) {
        if (item.kind == kind && !known.contains(item.id)) list.push_back(item.id);
    }
}

void AggregateNavigation::Store(Universe& changed) const {
    // Tables that were never read have no entry here, and their lists in the universe stay
    // untouched.
    for (const auto& [table, items] : incompatible) {
        changed.Tables().Modify(table, [&items = items](TableValues& values) {
            storeIn(values.incompatibleObjects, ElementKind::object, *items);
            storeIn(values.incompatibleConditions, ElementKind::condition, *items);
        });
    }
}
