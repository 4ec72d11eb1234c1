#pragma once

#include <cstddef>
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "designeragent/classes/tree_items.h"

// Which objects and conditions can't be computed from which tables, while a user changes that. The universe
// takes it over at the end.
class AggregateNavigation {
public:
    explicit AggregateNavigation(const reporting::Universe& ofUniverse)
        : items(ofUniverse), universe(ofUniverse) {}

    TreeItems items;  // classes with objects or with conditions

    // Those of linked universes have their lists there.
    std::vector<reporting::ElementId> Tables(bool onlyThoseWithSome) const;
    bool HasSome(reporting::ElementId table) const;

    // A class stands for all objects, or conditions, that it holds.
    bool IsIncompatible(reporting::ElementId table, reporting::ElementReference item) const;
    bool HasIncompatible(reporting::ElementId table, reporting::ElementReference item) const;  // some of it
    void Change(reporting::ElementId table, reporting::ElementReference item, bool isIncompatible);

    using Items = std::vector<reporting::ElementReference>;  // sorted
    // Copies share what they have alike.
    using Incompatible = std::map<reporting::ElementId, std::shared_ptr<const Items>>;
    Incompatible Detect() const;                                     // for all tables
    std::size_t CountMissingIn(const Incompatible& detected) const;  // of what is marked now
    const Incompatible& Present() const { return incompatible; }
    // The answer is a table that had others before; 0: none had.
    reporting::ElementId Take(const Incompatible& wanted);

    void Store(reporting::Universe& changed) const;

private:
    const Items& Of(reporting::ElementId table) const;
    TreeItems::Items ItemsBelow(reporting::ElementId classId) const;  // in its subclasses too

    const reporting::Universe& universe;
    mutable Incompatible incompatible;  // of the tables that were looked at
};
