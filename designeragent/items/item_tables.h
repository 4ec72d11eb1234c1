#pragma once

#include <set>
#include <string_view>
#include <vector>

#include "reporting/universe/universe.h"

// The tables of an object or a condition: named in its SQL, or chosen by the user as for count(*).
class ItemTables {
public:
    ItemTables(const reporting::Universe& ofUniverse, std::string_view texts,
               const std::vector<reporting::ElementId>& chosenTables);

    bool listsOnlyUsed = false;
    std::vector<reporting::ElementId> Listed() const;  // by name

    bool IsNamed(reporting::ElementId table) const { return named.contains(table); }
    bool IsUsed(reporting::ElementId table) const { return IsNamed(table) || chosen.contains(table); }
    void Choose(reporting::ElementId table, bool isChosen);

    std::vector<reporting::ElementId> Chosen() const;  // in the universe's order

private:
    const reporting::Universe& universe;
    std::set<reporting::ElementId> named;
    std::set<reporting::ElementId> chosen;
};

// The objects or the conditions whose SQL uses one of the selected tables.
reporting::Selection itemsOfSelectedTables(const reporting::Universe& universe, reporting::ElementKind kind);
