#pragma once

#include "reporting/universe/paste.h"

// The object of a column: it has its name and type, and selects it.
mavik::ElementId addObjectOfColumn(mavik::Universe& universe, const mavik::Table& table,
                                   const mavik::TableColumn& column, mavik::TreePlace place);

mavik::ElementId addEmptyClassOfTable(mavik::Universe& universe, const mavik::Table& table,
                                      mavik::TreePlace place = {});

// A class named after a table, with an object for each column.
mavik::ElementId addClassOfTable(mavik::Universe& universe, const mavik::Table& table,
                                 mavik::TreePlace place = {});

// The same for each of the tables, one class behind the other.
mavik::Selection addClassesOfTables(mavik::Universe& universe, const std::vector<mavik::ElementId>& tables,
                                    mavik::TreePlace place);
