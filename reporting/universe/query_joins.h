#pragma once

#include <compare>
#include <cstdint>
#include <vector>

#include "reporting/universe/key_joins.h"

namespace reporting {

struct AskedTables {
    std::vector<ElementId> all;
    std::vector<ElementId> counted{};  // whose rows a measure counts, or adds up
    std::vector<ElementId> shown{};    // the tables of results, without those of conditions; empty: all
};

// The length of a path of joins. The first difference decides.
struct JoinDistance {
    std::uint32_t spreads = 0;  // one-to-many joins
    std::uint32_t outside = 0;  // joins that don't belong to the chosen context
    std::uint32_t joins = 0;
    std::uint32_t others = 0;   // tables on the path that the query doesn't name
    std::uint32_t aliases = 0;  // of these, aliases beside their tables

    auto operator<=>(const JoinDistance&) const = default;
    JoinDistance operator+(const JoinDistance& more) const {
        return {spreads + more.spreads, outside + more.outside, joins + more.joins, others + more.others,
                aliases + more.aliases};
    }
};

// The joins from one table to all that a query needs.
struct JoinTree {
    ElementId start = 0;
    JoinDistance distance{};  // the sum of the distances to all tables
    JoinDistance rank{};      // the distance that compares trees with different starts
    std::vector<KeyJoin> keyJoins{};
    std::vector<ElementId> contexts{};  // that have these joins
};

// Contexts that each belong to a single one of the trees, so that choosing one decides. Empty: there are
// none.
std::vector<ElementId> contextsApart(const std::vector<JoinTree>& trees);

// Which joins a query means, in the words of the help:
//
// 1. A query is about the rows of one table, whose keys lead to all that it shows, each from many rows to
//    one.
// 2. That is the table whose rows a measure counts, else one that is shown, and else the nearest, a table
//    before its aliases.
// 3. From there each table is reached by the fewest joins, and of equally short ways by that over a table
//    which is shown.
// 4. Where the same key leads to a table and to an alias beside it, the table counts unless the alias is
//    shown.
// 5. Where no table leads to all, as films have several actors, rows belong together by the closest table
//    that they have in common: one that leads to other such tables is closer than these.
// 6. The tables of conditions are joined afterwards by the same rule, so that they never change what is
//    shown.
// 7. All joins belong to one context; those in none belong to each.
// 8. A join from many rows to many serves only queries that ask for both of its tables.
// 9. A join without a cardinality leads both ways.
// 10. Where two ways are left, the query is refused and names both: then an alias or a context decides.
class QueryJoins {
public:
    // Contexts that the user chose are preferred if they join the tables.
    explicit QueryJoins(const Universe& usedUniverse, const std::vector<ElementId>& chosenContexts = {});

    // One tree: the joins of the query. Several: the query is ambiguous. None: no context joins all of the
    // tables.
    std::vector<JoinTree> Find(const AskedTables& asked) const;

    std::vector<JoinTree> FindInAll(const AskedTables& asked) const;  // ignores contexts

private:
    std::vector<JoinTree> FindIn(ElementId context, bool isChosen, const AskedTables& asked) const;

    const Universe& universe;
    const std::vector<ElementId> chosen;
    const std::vector<KeyJoin> keyJoins;
    std::vector<std::vector<ElementId>> contextsOf;  // for each key join; empty: it belongs to all
};

}  // namespace reporting
