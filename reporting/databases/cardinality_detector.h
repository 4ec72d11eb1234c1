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

// Whether it compares by "=" alone. Of other joins no database tells how many rows belong together.
bool hasDetectableCardinality(const JoinValues& join);

// Finds out from the database how many rows of a join's ends belong together. An end counts as "one" when its
// columns hold a whole primary key or unique index, together with what limits its table; only tables without
// any are judged by their rows.
class CardinalityDetector {
public:
    CardinalityDetector(const Universe& usedUniverse, Connection& usedConnection);

    // Unknown: it isn't detectable, or the database lacks a table or doesn't let it be read.
    Cardinality Detect(const JoinValues& join) { return Detect(join, join.ends); }
    // The same, but together with the universe's joins between the same tables: each join of a key of several
    // columns finds many rows alone. `replaced` is the stored join that was changed into this one, if any.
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
