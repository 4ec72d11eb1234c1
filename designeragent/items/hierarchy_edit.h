#pragma once

#include <optional>
#include <string>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "reporting/universe/universe.h"

// The hierarchies of a universe while a user changes them. The universe takes them over at the end.
class HierarchyEdit {
public:
    explicit HierarchyEdit(const reporting::Universe& ofUniverse);

    struct Hierarchy {
        int key;                      // names it here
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

    // Puts objects behind an item, and new hierarchies of classes behind its own. What is there already stays
    // as it is. The answer is what to select: all that was added, else what was there.
    Items Add(const std::vector<reporting::ElementReference>& added, Item behind);
    // Why a class among these gets no new hierarchy; empty: each does.
    std::string WhyNotAdded(const std::vector<reporting::ElementReference>& added) const;
    Item AddEmpty();  // without a name
    void Remove(const Items& removed);

    // An empty name keeps the old one, or ends a hierarchy that never had one. A UniverseError tells what is
    // wrong with a name.
    void Rename(int hierarchy, std::string_view name);

    // To the place behind an item; none stands for the beginning. The answer is where they are now.
    Items Move(const Items& selected, Item behind);
    // Where the selection goes when it moves up or down by one. Nothing: it can't.
    std::optional<Item> PlaceAbove(const Items& selected) const;
    std::optional<Item> PlaceBelow(const Items& selected) const;

    bool areUsed = false;  // else each class counts as a hierarchy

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
    std::unordered_map<reporting::ElementId, std::vector<reporting::ElementId>>
        periodsOf;  // the longest first
    std::vector<Hierarchy> hierarchies;
    int lastKey = 0;
};
