#pragma once

#include <vector>

#include "designeragent/structure/join_shape.h"

// Leads lines at right angles so that each can be followed: beside the tables, not behind them, and apart
// from other lines. Joins that end at the same row may run together. Those that a user has led stay as they
// are.
void routeJoins(std::vector<JoinShape>& joins, const std::vector<TableShape>& tables,
                const DesignerSettings& settings);
