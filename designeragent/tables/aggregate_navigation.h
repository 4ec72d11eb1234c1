#pragma once

#include <cstddef>
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "designeragent/classes/tree_items.h"

// The objects and conditions that can't be computed from each table, as edited in a dialog. Store writes them
// to the universe.
class AggregateNavigation {
public:
    explicit AggregateNavigation(const reporting::Universe& ofUniverse)
        : items(ofUniverse), universe(ofUniverse) {}

    TreeItems items;  // classes with objects or with conditions

    // Without the tables of linked universes, which are edited there.
    std::vector<reporting::ElementId> Tables(bool onlyRestricted) const;
    bool IsRestricted(reporting::ElementId table) const;

    // A class stands for all objects, or conditions, that it holds.
    bool IsIncompatible(reporting::ElementId table, reporting::ElementReference item) const;
    bool HasIncompatible(reporting::ElementId table, reporting::ElementReference item) const;  // in part
    void Change(reporting::ElementId table, reporting::ElementReference item, bool isIncompatible);

    using Items = std::vector<reporting::ElementReference>;  // sorted
    // Copies share their lists.
    using Incompatible = std::map<reporting::ElementId, std::shared_ptr<const Items>>;
    Incompatible Detect() const;                                     // for all tables
    std::size_t CountMissingIn(const Incompatible& detected) const;  // marked items that it lacks
    const Incompatible& Present() const { return incompatible; }
    // Returns a table whose items have changed; 0: none.
    reporting::ElementId Take(const Incompatible& wanted);

    void Store(reporting::Universe& changed) const;

private:
    const Items& Of(reporting::ElementId table) const;
    TreeItems::Items ItemsBelow(reporting::ElementId classId) const;  // in its subclasses too

    const reporting::Universe& universe;
    mutable Incompatible incompatible;  // of each table that was read
};
