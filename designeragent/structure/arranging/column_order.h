#pragma once

#include "designeragent/structure/arranging/table_columns.h"

// Changes the order of tables in their columns, and moves them to other columns, until few joins cross each
// other or run behind a table. Columns in which none does stay as they are. `effort` limits how long it
// seeks.
TableColumns orderedColumns(const JoinedTables& group, const TableColumns& columns, double effort);
