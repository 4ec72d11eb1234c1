#pragma once

#include <vector>

#include "designeragent/joins/join_detection.h"

// Finds joins between the given tables by the universe's strategy; for a single one, those to all others.
std::vector<mavik::JoinValues> proposeJoins(const mavik::Universe& universe, mavik::Connection& connection,
                                            const std::vector<mavik::ElementId>& tables);

// Leaves out proposals that the universe has now, or whose tables are gone.
void removeOutdatedProposals(const mavik::Universe& universe, std::vector<mavik::JoinValues>& proposals);
