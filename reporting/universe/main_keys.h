#pragma once

#include <compare>
#include <cstddef>
#include <map>
#include <string>
#include <vector>

#include "reporting/universe/table_links.h"

namespace reporting {

// Which of several keys of the same rows to one table means that table itself, and needs no alias: the one
// that is called as the table. Else rentals of cars, bikes and boats must all keep the same, so that their
// fees stand beside each other by the day on which each was rented. So it is the one whose name most tables
// have, then the one that stands before the others in most of them, and then the first of all.
class MainKeys {
public:
    MainKeys(const Universe& usedUniverse, const std::vector<TableLink>& links);

    struct Rank {
        bool isSpecial;  // it isn't called as the table
        std::size_t otherTables, otherFirsts, order;

        auto operator<=>(const Rank&) const = default;  // the main one is the least
    };
    Rank RankOf(const TableLink& link) const;

private:
    struct Name {
        ElementId table;  // that it leads to
        std::string text;

        auto operator<=>(const Name&) const = default;
    };
    Name NameOf(const TableLink& link) const;

    const Universe& universe;
    std::map<Name, Rank> ranks;
};

}  // namespace reporting
