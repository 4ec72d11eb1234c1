#pragma once

#include <set>
#include <vector>

#include "reporting/universe/table_links.h"

namespace reporting {

// What joins of no context add to a chosen one: the tables that its rows refer to, and on from there.
//
// They never replace its own joins. Whoever chooses deliveries and asks for products by town means what was
// delivered there, though customers have a favourite product as well.
class ContextSurroundings {
public:
    ContextSurroundings(const Universe& universe, const std::vector<const Join*>& ownJoins,
                        const std::vector<const Join*>& freeJoins);

    bool HasOwnJoin(const std::vector<TableLink>& tree) const;
    // Whether free joins of the tree lead from one table of the context to another.
    bool HasShortcut(const std::vector<TableLink>& tree) const;

    // Asked tables may refer to the context instead, as notes on deliveries do. Then their keys count too.
    std::set<const Join*> JoinsFor(const std::vector<ElementId>& asked) const;

    // Whether the tree has all joins by which the other one leads to tables out there.
    bool IsAlikeOutside(const std::vector<TableLink>& tree, const std::vector<TableLink>& other) const;

private:
    using Tables = std::set<ElementId>;

    std::set<const Join*> own;
    std::vector<TableLink> links;  // by free joins
    Tables inside;
    Tables around;  // with those inside
};

}  // namespace reporting
