#pragma once

#include <functional>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "reporting/universe/join_graph.h"

// What takes loops out of the joins of a universe: an alias for a table that is reached in two ways, or
// contexts where several tables lead to the same ones.
namespace reporting {

struct LoopAlias {
    struct Entailed {
        ElementId join;  // a copy of it leads on to an alias of the table behind it
        ElementId from, table;
        std::string name{};  // of the alias; empty: the first free one
    };

    ElementId table;                 // that gets an alias
    ElementId join;                  // that leads to the alias from then on
    std::vector<Entailed> entailed;  // each behind the one that it is reached from
    std::string name{};
};

// country2, country3 ...: the first that neither a table has nor `isTaken` says is taken.
std::string freeAliasName(const Universe& universe, ElementId table,
                          const std::function<bool(const std::string&)>& isTaken = {});
// By the key that leads there: "creator" for task.creator_id=staff.id, "supplier_country" for
// supplier.country_code=country.code. Where the key tells nothing, it is as above.
std::string aliasNameByKey(const Universe& universe, const JoinEnd& key, ElementId table,
                           const std::function<bool(const std::string&)>& isTaken = {});

// For each loop. Nothing: no alias helps, or several tables would do.
std::vector<std::optional<LoopAlias>> findLoopAliases(const Universe& universe,
                                                      const std::vector<JoinLoop>& loops);
inline std::optional<LoopAlias> findLoopAlias(const Universe& universe, const JoinLoop& loop) {
    return findLoopAliases(universe, {loop}).front();
}
// Creates the alias with all that it entails. Gives the new tables.
std::vector<ElementId> addLoopAlias(Universe& universe, const LoopAlias& alias);

// Where two tables refer to each other, an alias for the special one of both keys: that of the manager in
// department.manager_id=employee.id, beside employee.department_id=department.id. It moves one of these
// joins.
std::optional<LoopAlias> findAliasForOppositeKeys(const Universe& universe, const std::set<ElementId>& joins);

// Whether a join of the loop has no cardinality: nothing tells then what ends it.
bool lacksCardinality(const Universe& universe, const JoinLoop& loop);

// Once aliases have ended the loops that they can: contexts without open loops, so that each join is in one.
// Each has what is joined to a table from many rows to one.
std::vector<ContextValues> proposeContexts(const Universe& universe);

}  // namespace reporting
