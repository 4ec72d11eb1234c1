#include "designeragent/items/list_of_values.h"

#include <string>
#include <utility>

#include "reporting/databases/capabilities.h"
#include "reporting/databases/query/query_sql.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

DatabaseValues readListOfValues(const Universe& universe, Connection& connection, ElementId id,
                                ObjectValues object, std::size_t mostRows) {
    object.qualification = Qualification::dimension;  // a list has no groups
    object.detailOf = 0;
    object.uses.fill(true);
    object.databaseFormat.clear();  // values are listed as they are
    const std::string name = object.name;
    Universe changed;
    changed.Restore(universe.TakeSnapshot());
    changed.Objects().Put(object, id);
    if (!object.values.sql.empty()) {  // which may refer to the object itself
        object.select = object.values.sql;
        object.classId = 0;  // so that references find the original object
        id = changed.Objects().Add(std::move(object)).Id();
    }
    changed.ModifyDefinition([](UniverseDefinition& definition) { definition.sqlOptions[0] = true; });
    Query query;
    query.results = {id};
    query.sorts = {{.object = id}};
    useNamesOf(changed, namesFor(changed, connection));
    return {connection, querySql(changed, {query}), mostRows, name};
}
