#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "outside/mavik/data/query/from_clause.h"
#include "outside/mavik/universe/universe.h"

namespace mavik {

// The tables that a query needs, and the joins of the universe that connect them.
class QueryTables {
public:
    explicit QueryTables(const Universe& usedUniverse) : universe(usedUniverse) {}

    void Use(const std::vector<ElementId>& ids);
    FromClause Connect();  // throws a QueryError when no joins do

private:
    std::vector<const Join*> FewestJoins() const;
    std::size_t PlaceOf(const JoinEnd& end) const;
    std::string TextInFrom(const TableValues& table) const;
    std::vector<std::string> RestrictionsOf(ElementId table) const;

    const Universe& universe;
    std::vector<ElementId> tables;
};

}  // namespace mavik
