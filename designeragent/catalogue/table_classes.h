#pragma once

#include "reporting/universe/paste.h"

// The object of a column: it has its name and type, and selects it.
reporting::ElementId addObjectOfColumn(reporting::Universe& universe, const reporting::Table& table,
                                       const reporting::TableColumn& column, reporting::TreePlace place);

reporting::ElementId addEmptyClassOfTable(reporting::Universe& universe, const reporting::Table& table,
                                          reporting::TreePlace place = {});

// A class named after a table, with an object for each column.
reporting::ElementId addClassOfTable(reporting::Universe& universe, const reporting::Table& table,
                                     reporting::TreePlace place = {});

// The same for each of the tables, one class behind the other.
reporting::Selection addClassesOfTables(reporting::Universe& universe,
                                        const std::vector<reporting::ElementId>& tables,
                                        reporting::TreePlace place);
