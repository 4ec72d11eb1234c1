#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "reporting/databases/database_tables.h"
#include "reporting/universe/sql_text.h"
#include "reporting/universe/universe.h"

namespace reporting {

// Finds out from the database how many rows match at each end of a join. An end counts as "one" when its
// columns, with those that restrictions of the table fix, hold a whole primary key or unique index. Only
// tables without any are judged by their rows.
class CardinalityDetector {
public:
    CardinalityDetector(const Universe& usedUniverse, Connection& usedConnection);

    // Unknown: the join isn't detectable, or one of its tables is missing or can't be read.
    Cardinality Detect(const JoinValues& join) { return Detect(join, join.ends); }
    // The same, but together with the universe's other joins between these tables, as each column of a
    // composite key matches many rows alone. `replaced` is the stored join that was changed into this one, if
    // any.
    Cardinality DetectWithJoinsBeside(const JoinValues& join, ElementId replaced = 0);
    // Whether the columns find a single row of their table at most. Nothing: as above.
    std::optional<bool> IsOne(const JoinEnd& end);
    const DatabaseTables& Tables() const { return tables; }

private:
    using Keys = std::vector<std::vector<std::string>>;

    Cardinality Detect(const JoinValues& join, const std::array<JoinEnd, 2>& ends);
    const Keys& KeysOf(const CatalogueTable& table);
    bool HasRepeatedValue(const Table& table, const std::vector<std::string>& columns);

    const Universe& universe;
    Connection& connection;
    const DatabaseTables tables;
    const SqlNames names;
    std::map<CatalogueTable, Keys> knownKeys;
    std::map<std::string, bool> knownRepetitions;  // by the SQL that found them
};

}  // namespace reporting
