#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "reporting/databases/query/from_clause.h"
#include "reporting/universe/table_links.h"

namespace reporting {

// A table as FROM names it: "region", or "country supplier_country" for an alias.
std::string textInFrom(const Universe& universe, const TableValues& table);

// The tables that a SELECT needs, and the links that connect them as a tree.
struct Route {
    std::vector<ElementId> tables;
    std::vector<TableLink> links;
    std::vector<ElementId> optional{};  // tables whose rows may be missing, whatever the joins say
};

// Whether the route joins a row of these tables with several rows of others, so that it comes several times.
bool repeatsRows(const Universe& universe, const Route& route, const std::vector<ElementId>& tables);

bool isOuter(const TableLink& link);  // it keeps rows that have no match

std::vector<FromClause> fromClauses(const Universe& universe, const Route& route);

// Finds the ways between the tables of a universe. All joins of one come from a single context.
class Routes {
public:
    // The names of contexts that the user chose; nothing: none was asked for.
    using ChosenContexts =
        std::function<std::optional<std::vector<std::string>>(const std::string& variable)>;

    // `objects` need the tables, for the user to read when nothing leads there.
    Routes(const Universe& usedUniverse, ChosenContexts chosenContexts,
           const std::map<ElementId, std::string>& namedObjects)
        : universe(usedUniverse), chosen(std::move(chosenContexts)), objects(namedObjects) {}

    // The shortest ways that connect the tables. Where many-to-one joins lead on from the rows of `counted`,
    // or else from the table that has most of the others above it, a shorter way over a shared table that
    // repeats rows isn't meant. Throws a QueryError when there is no way, or nothing tells which is meant.
    Route Between(const std::vector<ElementId>& tables, const std::vector<ElementId>& counted) const;

    // The same, if there is no choice; else nothing.
    std::optional<Route> Only(const std::vector<ElementId>& tables,
                              const std::vector<ElementId>& counted) const;

private:
    struct InContext {
        Route route;
        std::vector<std::string> contexts;
    };
    using Joins = std::vector<const Join*>;

    std::vector<InContext> Find(const std::vector<ElementId>& tables,
                                const std::vector<ElementId>& counted) const;
    Joins JoinsOf(const ContextValues& context, bool areFreeUsed) const;
    std::vector<Route> Within(const Joins& joins, const std::vector<ElementId>& tables,
                              const std::vector<ElementId>& counted) const;
    std::vector<Route> WithoutImplied(const std::vector<Route>& routes) const;
    Route Chosen(const std::vector<InContext>& found) const;
    [[noreturn]] void FailApart(const std::vector<ElementId>& tables) const;

    const Universe& universe;
    ChosenContexts chosen;
    const std::map<ElementId, std::string>& objects;
};

}  // namespace reporting
