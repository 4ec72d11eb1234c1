#pragma once

#include "reporting/universe/paste.h"

// Adds an object that selects a column, with its name and type.
reporting::ElementId addObjectOfColumn(reporting::Universe& universe, const reporting::Table& table,
                                       const reporting::TableColumn& column, reporting::TreePlace place);

// Adds a class that is named after a table.
reporting::ElementId addEmptyClassOfTable(reporting::Universe& universe, const reporting::Table& table,
                                          reporting::TreePlace place = {});

// Adds a class for each table, with an object for each column.
reporting::Selection addClassesOfTables(reporting::Universe& universe,
                                        const std::vector<reporting::ElementId>& tables,
                                        reporting::TreePlace place);
