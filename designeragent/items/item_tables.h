#pragma once

#include <set>
#include <string_view>
#include <vector>

#include "reporting/universe/universe.h"

// The tables that the SQL of an object or a condition uses: those that its texts name, and others that a user
// has chosen beside them, as for count(*).
class ItemTables {
public:
    ItemTables(const mavik::Universe& ofUniverse, std::string_view texts,
               const std::vector<mavik::ElementId>& chosenTables);

    bool listsOnlyUsed = false;
    std::vector<mavik::ElementId> Listed() const;  // by name

    bool IsNamed(mavik::ElementId table) const { return named.contains(table); }
    bool IsUsed(mavik::ElementId table) const { return IsNamed(table) || chosen.contains(table); }
    void Choose(mavik::ElementId table, bool isChosen);

    std::vector<mavik::ElementId> Chosen() const;  // in the universe's order

private:
    const mavik::Universe& universe;
    std::set<mavik::ElementId> named;
    std::set<mavik::ElementId> chosen;
};
