#include "designeragent/joins/join_proposals.h"

#include <algorithm>

#include "reporting/universe/join_text.h"

using namespace reporting;

std::vector<JoinValues> proposeJoins(const Universe& universe, Connection& connection,
                                     const std::vector<ElementId>& tables) {
    std::vector<JoinValues> joins =
        detectJoins(universe, connection, {tables, joinStrategyOf(universe.Definition()), false});
    if (tables.size() > 1) {
        std::erase_if(joins, [&](const JoinValues& join) {
            return std::ranges::any_of(join.ends, [&](const JoinEnd& end) {
                return std::ranges::find(tables, end.table) == tables.end();
            });
        });
    }
    return joins;
}

void removeOutdatedProposals(const Universe& universe, std::vector<JoinValues>& proposals) {
    std::erase_if(proposals, [&](const JoinValues& join) {
        bool isWhole =
            universe.Tables().Find(join.ends[0].table) && universe.Tables().Find(join.ends[1].table);
        return !isWhole || findJoin(universe, join.text);
    });
}
