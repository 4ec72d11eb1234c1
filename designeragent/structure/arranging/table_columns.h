#pragma once

#include "designeragent/structure/arranging/joined_tables.h"

using TableColumns = std::vector<std::vector<std::size_t>>;  // from left to right, each from top to bottom

// The most joined table, with its neighbours in columns beside it, theirs in the next ones, and so on.
TableColumns columnsAroundMostJoined(const JoinedTables& group);

// Columns that are longer than `mostColumnHeight` stand side by side in pieces.
TableColumns foldedColumns(const JoinedTables& group, const TableColumns& columns);

// Neighbouring columns become one where a long chain of tables would make a strip that no window shows.
TableColumns gatheredColumns(const JoinedTables& group, TableColumns columns);

int sheetHeight(const JoinedTables& group);       // of one in a window's shape that has room for the group
int mostColumnHeight(const JoinedTables& group);  // what is longer is much too long for such a sheet
