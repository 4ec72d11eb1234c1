#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "reporting/databases/query/from_clause.h"
#include "reporting/universe/universe.h"

namespace mavik {

// A table as FROM names it: "region", or "country supplier_country" for an alias.
std::string textInFrom(const Universe& universe, const TableValues& table);

// The tables that a query needs, and the joins of the universe that connect them.
class QueryTables {
public:
    explicit QueryTables(const Universe& usedUniverse) : universe(usedUniverse) {}

    void Use(const std::vector<ElementId>& ids);
    FromClause Connect();  // throws a QueryError when no joins do

private:
    using Joins = std::vector<const Join*>;
    using Ends = std::pair<const Table*, const Table*>;

    Joins FewestJoins() const;
    // Nothing: these joins leave two tables apart.
    std::optional<Joins> FewestOf(const Joins& joins, Ends& apart) const;
    std::size_t PlaceOf(const JoinEnd& end) const;
    std::vector<std::string> RestrictionsOf(ElementId table) const;

    const Universe& universe;
    std::vector<ElementId> tables;
};

}  // namespace mavik
