#include "reporting/databases/types/single_numbers.h"

#include "reporting/databases/database_error.h"
#include "reporting/databases/sql_check.h"

namespace reporting {

// What is wrong with its text, the query itself tells better.
static bool isSingle(const Universe& universe, Connection& connection, const ObjectValues& object) try {
    std::string statement = unjoinedStatement(universe, sqlOf(universe, object));
    return connection.Read("SELECT * FROM (\n" + statement + "\n) typed WHERE 1=0").columns.at(0).areSingles;
} catch (const ConnectionLost&) {
    throw;
} catch (const std::runtime_error&) {
    if (connection.IsCancelled()) throw;
    return false;
}

std::set<ElementId> comparedSingles(const std::vector<Query>& queries, const Universe& universe,
                                    Connection& connection) {
    std::set<ElementId> asked, singles;
    if (connection.Information(SQL_DBMS_NAME) == "SQLite") return singles;
    for (const Query& query : queries) {
        for (std::size_t place = 0; place < query.conditions.Count(); ++place) {
            const QueryCondition& condition = query.conditions.At(place);
            const Object* object =
                condition.isPredefined ? nullptr : universe.Objects().Find(condition.element);
            if (!object || (*object)->type != ColumnType::number || !asked.insert(object->Id()).second)
                continue;
            if (isSingle(universe, connection, **object)) singles.insert(object->Id());
        }
    }
    return singles;
}

}  // namespace reporting
