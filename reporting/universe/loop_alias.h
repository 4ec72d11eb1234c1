#pragma once

#include <functional>
#include <string>
#include <vector>

#include "reporting/universe/key_joins.h"

namespace reporting {

// A proposed alias that ends a loop, such as one for the town of the coach beside the town of the player.
struct LoopAlias {
    // Another table that needs an alias too, since it only describes rows of the first one: names in one
    // language.
    struct Companion {
        ElementId table, join;
        std::string name{};  // of its alias; empty: the first free one
    };

    ElementId table;  // that gets an alias
    ElementId join;   // whose key leads to the alias
    // true: the join stays, and a copy of it leads to the alias. false: the join leads to the alias.
    bool isBeside = false;
    std::vector<Companion> companions{};
    std::string name{};
};

// The end of the join with the foreign key.
const JoinEnd& keyOf(const Universe& universe, const LoopAlias& alias);

// Creates an alias with copies of the table's foreign keys, such as town.county_id=county.id, and of its
// restrictions, such as text.language_id=1. Without a name, it gets the first free one.
ElementId addAlias(Universe& universe, ElementId table, const std::string& name);

// Creates a proposed alias in the same way, with the joins that lead to it. Returns the new tables.
std::vector<ElementId> addLoopAlias(Universe& universe, const LoopAlias& alias);

using IsTakenName = std::function<bool(const std::string&)>;  // in addition to names of tables

// The first free name: country2, country3 ...
std::string freeAliasName(const Universe& universe, ElementId table, const IsTakenName& isTaken = {});

// A name after the foreign key: "creator" for task.creator_id=staff.id. If the key is named after its table,
// it begins with the other one: "supplier_country" for supplier.country_code=country.code. If no such name is
// free, it is freeAliasName.
std::string aliasNameByKey(const Universe& universe, const JoinEnd& key, ElementId table,
                           const IsTakenName& isTaken = {}, bool isWithTable = false);

}  // namespace reporting
