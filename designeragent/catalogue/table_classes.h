#pragma once

#include "outside/mavik/universe/universe.h"

// The object of a column: it has its name and type, and selects it.
mavik::ElementId addObjectOfColumn(mavik::Universe& universe, const mavik::Table& table,
                                   const mavik::TableColumn& column, mavik::ElementId classId);

mavik::ElementId addEmptyClassOfTable(mavik::Universe& universe, const mavik::Table& table);

// A class named after a table, with an object for each column.
mavik::ElementId addClassOfTable(mavik::Universe& universe, const mavik::Table& table);
