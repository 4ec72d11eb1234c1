#pragma once

#include <vector>

#include "designeragent/structure/join_shape.h"

// Places all tables: joined ones side by side around the table with the most joins, the others in rows below.
void arrangeTables(std::vector<TableShape>& tables, const std::vector<JoinShape>& joins, int gridUnit);

// Gives a place to the tables that have none, in rows below the others.
void placeNewTables(std::vector<TableShape>& tables, int gridUnit);
