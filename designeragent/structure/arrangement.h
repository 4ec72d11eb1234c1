#pragma once

#include <vector>

#include "designeragent/structure/join_shape.h"

// Places all tables: joined ones side by side around the table with the most joins, the others in rows below.
void arrangeTables(std::vector<TableShape>& tables, const std::vector<JoinShape>& joins, int gridUnit);

// Does the same with the tables that have no place, below the others.
void placeNewTables(std::vector<TableShape>& tables, const std::vector<JoinShape>& joins, int gridUnit);
