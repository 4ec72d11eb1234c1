#pragma once

#include <map>
#include <vector>

#include "designeragent/classes/tree_items.h"

// Which objects and conditions can't be computed from which tables, while a user changes that. The universe
// takes it over at the end.
class AggregateNavigation {
public:
    explicit AggregateNavigation(const mavik::Universe& ofUniverse)
        : items(ofUniverse), universe(ofUniverse) {}

    TreeItems items;  // classes with objects or with conditions

    // Those of linked universes have their lists there.
    std::vector<mavik::ElementId> Tables(bool onlyThoseWithSome) const;
    bool HasSome(mavik::ElementId table) const;

    // A class stands for all objects, or conditions, that it holds.
    bool IsIncompatible(mavik::ElementId table, mavik::ElementReference item) const;
    void Change(mavik::ElementId table, mavik::ElementReference item, bool isIncompatible);
    void Detect();  // for all tables

    void Store(mavik::Universe& changed) const;

private:
    using Items = std::vector<mavik::ElementReference>;  // sorted
    Items& Of(mavik::ElementId table) const;
    TreeItems::Items ItemsBelow(mavik::ElementId classId) const;  // in its subclasses too

    const mavik::Universe& universe;
    mutable std::map<mavik::ElementId, Items> incompatible;  // of the tables that were looked at
};
