#pragma once

#include <vector>

#include "designeragent/structure/join_shape.h"

// Places all tables anew: joined ones in columns around the most joined one, the others in rows below.
void arrangeTables(std::vector<TableShape>& tables, const std::vector<JoinShape>& joins, int gridUnit);

// Places the tables that have no place yet, from a height on.
void placeInRows(std::vector<TableShape>& tables, int top, int gridUnit);
