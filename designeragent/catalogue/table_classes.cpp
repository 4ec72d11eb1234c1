#include "designeragent/catalogue/table_classes.h"

#include "outside/mavik/universe/names.h"
#include "outside/mavik/universe/sql_text.h"

using namespace mavik;

ElementId addObjectOfColumn(Universe& universe, const Table& table, const TableColumn& column,
                            ElementId classId) {
    auto isTaken = [&](const std::string& name) { return universe.FindObjectIn(classId, name) != nullptr; };
    ObjectValues object;
    object.name = freeNameLike(column.name, isTaken);
    object.select = quoteColumn(table->name, column.name);
    object.type = column.type;
    return universe.AddObject(std::move(object), classId).Id();
}

ElementId addEmptyClassOfTable(Universe& universe, const Table& table) {
    auto isTaken = [&](const std::string& name) { return universe.Classes().FindByName(name) != nullptr; };
    ClassValues values;
    values.name = freeNameLike(splitTableName(table->name).back(), isTaken);
    return universe.AddClass(std::move(values)).Id();
}

ElementId addClassOfTable(Universe& universe, const Table& table) {
    ElementId added = addEmptyClassOfTable(universe, table);
    for (const TableColumn& column : universe.ColumnsOf(table))
        addObjectOfColumn(universe, table, column, added);
    return added;
}
