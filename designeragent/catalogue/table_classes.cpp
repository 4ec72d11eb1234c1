/*
 * Turns database tables into classes of a universe, and their columns into objects.
 * addClassesOfTables makes a class with addEmptyClassOfTable for each table, then fills it with
 * addObjectOfColumn. New names pass through freeNameLike, together with a test that tells which
 * ones are taken.
 */
#include "designeragent/catalogue/table_classes.h"

#include "reporting/universe/names.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

ElementId addObjectOfColumn(Universe& universe, const Table& table, const TableColumn& column,
                            TreePlace place) {
    // Names are compared within the target class, so two classes can each have an object of the
    // same name.
    auto isTaken = [&](const std::string& name) {
        return universe.FindObjectIn(place.classId, name) != nullptr;
    };
    ObjectValues object;
    object.name = freeNameLike(column.name, isTaken);
    object.select = nameInSql(universe, *table, column.name);
    object.type = column.type;
    return universe.AddObject(std::move(object), place.classId, place.place).Id();
}

ElementId addEmptyClassOfTable(Universe& universe, const Table& table, TreePlace place) {
    auto isTaken = [&](const std::string& name) { return universe.Classes().FindByName(name) != nullptr; };
    // For shop.sale this tries sale first and, if a class has that name, shop.sale.
    std::string name = splitTableName(table->name).back();
    if (isTaken(name)) name = table->name;  // which has the owner
    ClassValues values;
    values.name = freeNameLike(name, isTaken);
    return universe.AddClass(std::move(values), place.classId, place.place).Id();
}

Selection addClassesOfTables(Universe& universe, const std::vector<ElementId>& tables, TreePlace place) {
    Selection added;
    for (ElementId id : tables) {
        const Table& table = *universe.Tables().Find(id);
        ElementId classId = addEmptyClassOfTable(universe, table, place);
        for (const TableColumn& column : universe.ColumnsOf(table))
            addObjectOfColumn(universe, table, column, {classId});
        added.insert({ElementKind::classKind, classId});
        // Steps behind the class just added, so that classes keep the order of the tables: from
        // place 2 they go to 2, 3 and 4.
        if (place.place != Universe::last) place.place++;
    }
    return added;
}
