#pragma once

#include <vector>

#include "designeragent/structure/join_shape.h"

// Places all tables anew: joined tables in columns around the most joined one, single tables in rows below.
void arrangeTables(std::vector<TableShape>& tables, const std::vector<JoinShape>& joins, int gridUnit);

// Places the tables that have no place yet in rows, beginning at the height "top".
void placeInRows(std::vector<TableShape>& tables, int top, int gridUnit);
