#pragma once

#include <functional>
#include <string>
#include <vector>

#include "reporting/universe/table_links.h"

namespace reporting {

// An alias that tells two ways between tables apart, before it is created: one for the town of the coach, so
// that it differs from that of the player.
struct LoopAlias {
    // A table that gets an alias as well, as it only describes the rows of the other one: names in one
    // language.
    struct Companion {
        ElementId table, join;
        std::string name{};  // of its alias; empty: the first free one
    };

    ElementId table;  // that gets an alias
    ElementId join;   // whose key leads to the alias
    // The join stays, and a copy of it leads to the alias. Otherwise the key leads to the alias alone.
    bool isBeside = false;
    std::vector<Companion> companions{};
    std::string name{};
};

// The end of the join that refers to the table.
const JoinEnd& keyOf(const Universe& universe, const LoopAlias& alias);

// Creates the alias, with the keys of its table, such as town.county_id=county.id, and with its restrictions,
// such as text.language_id=1. Gives the new tables.
std::vector<ElementId> addLoopAlias(Universe& universe, const LoopAlias& alias);

using IsTakenName = std::function<bool(const std::string&)>;  // beside the names of tables

// country2, country3 ...: the first that is free.
std::string freeAliasName(const Universe& universe, ElementId table, const IsTakenName& isTaken = {});

// What the key tells: "creator" for task.creator_id=staff.id. With the table of its rows where the key is
// called as the other table: "supplier_country" for supplier.country_code=country.code. Else it is as above.
std::string aliasNameByKey(const Universe& universe, const JoinEnd& key, ElementId table,
                           const IsTakenName& isTaken = {}, bool isWithTable = false);

}  // namespace reporting
