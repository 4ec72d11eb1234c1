/*
 * Compares the tables of a universe with those of the database, and takes changed columns over
 * into the universe. compareStructure changes nothing: it reports missing tables and the new
 * columns of changed ones. takeColumnsOver then stores these columns, adapts the types of objects
 * that followed their text, and returns the joins, objects and conditions that lack a column since
 * then.
 */
#include "designeragent/catalogue/structure_refresh.h"

#include <algorithm>
#include <set>

#include "reporting/databases/database_tables.h"
#include "reporting/databases/types/object_type.h"
#include "reporting/strategies/strategy_runner.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

static bool hasSameColumns(const Universe& universe, const TableValues& table,
                           const std::vector<TableColumn>& inDatabase) {
    // The order of the columns doesn't matter: id, name is the same as name, id. The sizes are
    // compared too, as a column that is gone from the database would otherwise go unnoticed.
    return table.columns.size() == inDatabase.size() &&
           std::ranges::all_of(inDatabase, [&](const TableColumn& column) {
               return std::ranges::any_of(table.columns, [&](const TableColumn& known) {
                   return known.type == column.type && universe.IsSameName(known.name, column.name);
               });
           });
}

// The tables of the database, or those that the universe's strategy for tables lists.
static DatabaseTables readTables(const Universe& universe, Connection& connection) {
    const std::string& strategy = universe.Definition().tableStrategy;
    if (strategy.empty()) return DatabaseTables(connection);
    std::map<CatalogueTable, std::vector<TableColumn>> listed;
    for (StrategyTable& table : StrategyRunner().Tables(strategy, connection))
        listed.emplace(table.table, std::move(table.columns));
    // With a strategy, a table that it doesn't list counts as missing, even if the database has
    // it.
    return DatabaseTables(std::move(listed), connection);
}

StructureDifferences compareStructure(const Universe& universe, Connection& connection,
                                      const std::vector<ElementId>& tables) {
    std::set<ElementId> compared;
    for (ElementId id : tables) {
        const TableValues& table = **universe.Tables().Find(id);
        // An alias has the columns of its original, so that one is compared instead. If table 3
        // and its alias 7 are chosen, the set holds 3 once. The ids must exist in the universe, as
        // the result of Find is used unchecked.
        compared.insert(table.IsAlias() ? table.aliasOf : id);
    }
    StructureDifferences differences;
    const DatabaseTables database = readTables(universe, connection);
    bool hasStrategy = !universe.Definition().tableStrategy.empty();
    for (ElementId id : compared) {
        const Table& table = *universe.Tables().Find(id);
        const DatabaseTables::Entry* known = database.Find(universe, table);
        if (!known)
            differences.missing.push_back(id);
        else if (!hasSameColumns(universe, *table, known->second))
            differences.changed[id] =
                hasStrategy ? known->second : Catalogue(connection).Columns(known->first);  // with keys
    }
    return differences;
}

// Whether a text, or the object that it refers to, names a missing column.
static bool lacksColumn(const Universe& universe, const std::string& text) {
    return !missingColumns(universe, expandIfWhole(universe, text)).empty();
}

// Collects what refers to columns that the universe doesn't know, going by its stored columns and
// not by the database. So the result changes once new columns are stored.
static Selection listBroken(const Universe& universe) {
    Selection broken;
    for (const Join* join : universe.Joins()) {
        auto lacksItsColumn = [&](const JoinEnd& end) {
            // An end with table 0 has no table, and so no column to lack.
            return end.table != 0 && !hasJoinedColumns(universe, end);
        };
        if (std::ranges::any_of((*join)->ends, lacksItsColumn))
            broken.insert({ElementKind::join, join->Id()});
    }
    for (const Object* object : universe.Objects()) {
        if (lacksColumn(universe, (*object)->select) || lacksColumn(universe, (*object)->where))
            broken.insert({ElementKind::object, object->Id()});
    }
    for (const PredefinedCondition* condition : universe.Conditions()) {
        if (lacksColumn(universe, (*condition)->where))
            broken.insert({ElementKind::condition, condition->Id()});
    }
    return broken;
}

// Objects whose type is that of their SELECT text, and wasn't chosen by a user.
static std::vector<ElementId> listTypedByText(const Universe& universe) {
    std::vector<ElementId> objects;
    for (const Object* object : universe.Objects()) {
        if (isOwnElement(object->Id()) && !(*object)->isTypeChosen &&
            typeWithoutDatabase(universe, (*object)->select) == (*object)->type)
            objects.push_back(object->Id());
    }
    return objects;
}

// Tables in differences.missing stay as they are; only the changed ones get new columns.
Selection takeColumnsOver(Universe& universe, const StructureDifferences& differences) {
    // Both lists have to be made before the columns change: afterwards it couldn't be told what
    // was broken already, or which types came from the text.
    Selection before = listBroken(universe);
    std::vector<ElementId> typedByText = listTypedByText(universe);
    for (const auto& [id, columns] : differences.changed)
        universe.Tables().Modify(id, [&columns = columns](TableValues& values) { values.columns = columns; });
    for (ElementId id : typedByText) {
        const ColumnType type = typeWithoutDatabase(universe, (**universe.Objects().Find(id)).select);
        // If a column has become a number, an object that took its type from it becomes one too.
        // When the text no longer gives a definite type, the object keeps its former one.
        if (type != ColumnType::other)
            universe.Objects().Modify(id, [&](ObjectValues& values) { values.type = type; });
    }
    Selection broken = listBroken(universe);
    // What was broken before isn't reported again: if object 5 lacked a column already and object
    // 9 does now, the result is 9 alone.
    for (ElementReference element : before) broken.erase(element);
    return broken;
}
