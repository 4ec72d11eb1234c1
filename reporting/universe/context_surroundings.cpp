/*
 * Follows free joins in the direction of their keys, starting from the tables of the context's own
 * joins. The constructor works out the links, `inside` and `around` once, and the other methods
 * only read them. JoinsFor collects the free joins that may be used for a question, while the
 * remaining methods judge a tree of links that the caller already has.
 */
#include "reporting/universe/context_surroundings.h"

#include <algorithm>

namespace reporting {

namespace {

// Where nothing tells how many rows belong together, it counts as a key of both tables.
bool leadsTo(const TableLink& link, ElementId table) {
    return !link.isKnown || link.LeadsToOne(table);
}

// Adds the tables that keys lead to from these, by steps from one table to another that are taken.
template <class IsTaken>
std::set<ElementId> followKeys(const std::vector<TableLink>& links, std::set<ElementId> tables,
                               IsTaken isTaken) {
    // A table added in one pass may open links that were passed over before, so passes go on until
    // one adds nothing. The set only grows, so this ends even when keys form a circle. An empty
    // set returns at once.
    std::size_t known = 0;
    while (known != tables.size()) {
        known = tables.size();
        for (const TableLink& link : links) {
            for (ElementId table : link.tables) {
                const ElementId from = link.Beside(table);
                if (tables.contains(from) && leadsTo(link, table) && isTaken(from, table))
                    tables.insert(table);
            }
        }
    }
    return tables;
}

}  // namespace

ContextSurroundings::ContextSurroundings(const Universe& universe, const std::vector<const Join*>& ownJoins,
                                         const std::vector<const Join*>& freeJoins)
    : own(ownJoins.begin(), ownJoins.end()), links(linksOf(universe, freeJoins)) {
    for (const Join* join : ownJoins) {
        for (const JoinEnd& end : (*join)->ends) inside.insert(end.table);
    }
    around = followKeys(links, inside, [&](ElementId, ElementId to) { return !inside.contains(to); });
}

bool ContextSurroundings::HasOwnJoin(const std::vector<TableLink>& tree) const {
    return std::ranges::any_of(tree, [&](const TableLink& link) { return own.contains(link.joins.front()); });
}

bool ContextSurroundings::HasShortcut(const std::vector<TableLink>& tree) const {
    std::vector<Tables> parts;  // that are left without the own joins
    for (const TableLink& link : tree) {
        if (own.contains(link.joins.front())) continue;
        Tables joined(link.tables.begin(), link.tables.end());
        // Parts that the link touches are merged into it, so parts stay disjoint. With A and B
        // inside, the free links A-X and X-B end as one part {A, X, B} with two inside tables,
        // which is a shortcut. A-X and B-Y stay two parts with one each.
        std::erase_if(parts, [&](const Tables& part) {
            const bool isTouched =
                std::ranges::any_of(link.tables, [&](ElementId table) { return part.contains(table); });
            if (isTouched) joined.insert(part.begin(), part.end());
            return isTouched;
        });
        parts.push_back(std::move(joined));
    }
    return std::ranges::any_of(parts, [&](const Tables& part) {
        return std::ranges::count_if(part, [&](ElementId table) { return inside.contains(table); }) > 1;
    });
}

std::set<const Join*> ContextSurroundings::JoinsFor(const std::vector<ElementId>& asked) const {
    auto isAround = [&](ElementId table) { return around.contains(table); };
    Tables referring(asked.begin(), asked.end());
    std::erase_if(referring, isAround);
    // Steps may arrive at a table around the context but don't go on from there, as the keys of
    // those tables are covered by the other case below.
    referring = followKeys(links, referring, [&](ElementId from, ElementId) { return !isAround(from); });
    std::set<const Join*> joins;
    for (const TableLink& link : links) {
        const bool isUsed = std::ranges::any_of(link.tables, [&](ElementId table) {
            const ElementId from = link.Beside(table);
            // From a table around the context, a key counts unless it leads inside, where it would
            // compete with the own joins. From elsewhere, it counts if an asked table leads to
            // where it starts.
            return leadsTo(link, table) &&
                   (isAround(from) ? !inside.contains(table) : referring.contains(from));
        });
        if (isUsed) joins.insert(link.joins.begin(), link.joins.end());
    }
    return joins;
}

bool ContextSurroundings::IsAlikeOutside(const std::vector<TableLink>& tree,
                                         const std::vector<TableLink>& other) const {
    // This works one way only: links that `tree` has beyond those of `other` make no difference.
    return std::ranges::all_of(other, [&](const TableLink& link) {
        const bool isWithin = inside.contains(link.tables[0]) && inside.contains(link.tables[1]);
        return isWithin || std::ranges::find(tree, link.joins, &TableLink::joins) != tree.end();
    });
}

}  // namespace reporting
