#pragma once

#include <optional>
#include <string>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "reporting/universe/universe.h"

// The hierarchies of a universe, as edited in a dialog. Store writes them to the universe.
class HierarchyEdit {
public:
    explicit HierarchyEdit(const reporting::Universe& ofUniverse);

    struct Hierarchy {
        int key;                      // identifies it here
        reporting::ElementId id = 0;  // 0: a new one
        std::string name{};
        std::vector<reporting::ElementId> objects{};

        bool operator==(const Hierarchy&) const = default;
    };
    const std::vector<Hierarchy>& All() const { return hierarchies; }
    bool Holds(reporting::ElementId object) const;  // in any of them

    // A hierarchy, or an object in it. A list shows each hierarchy before its objects.
    struct Item {
        int hierarchy = 0;
        reporting::ElementId object = 0;

        bool operator==(const Item&) const = default;
    };
    using Items = std::vector<Item>;
    Items InOrder() const;

    // Adds objects behind an item, and a hierarchy for each class behind the item's own. Existing ones are
    // skipped. Returns what to select: the added items, or the existing ones if nothing was added.
    Items Add(const std::vector<reporting::ElementReference>& added, Item behind);
    // Why one of these classes can't be added as a hierarchy; empty: all can.
    std::string WhyNotAdded(const std::vector<reporting::ElementReference>& added) const;
    Item AddEmpty();  // without a name
    void Remove(const Items& removed);

    // An empty name keeps the old one, or removes a new hierarchy that has none. Throws a UniverseError for a
    // name that isn't allowed.
    void Rename(int hierarchy, std::string_view name);

    // Moves items behind another one, or to the beginning with Item(). Returns their new places.
    Items Move(const Items& selected, Item behind);
    // The place for Move that moves the selection up or down by one. Nothing: it can't.
    std::optional<Item> PlaceAbove(const Items& selected) const;
    std::optional<Item> PlaceBelow(const Items& selected) const;

    bool areUsed = false;  // false: each class counts as a hierarchy

    void Store(reporting::Universe& changed) const;

private:
    Hierarchy* Find(int key);
    Hierarchy& Insert(Item behind, std::string name);
    Items MovingOf(const Items& selected) const;
    Items NeighboursOf(Item item) const;
    Item AddObject(reporting::ElementId object, Item behind);
    Item MoveHierarchy(Item moved, Item behind);
    Item MoveObject(Item moved, Item behind);

    const reporting::Universe& universe;
    // The periods of each date, the longest first.
    std::unordered_map<reporting::ElementId, std::vector<reporting::ElementId>> periodsOf;
    std::vector<Hierarchy> hierarchies;
    int lastKey = 0;
};
