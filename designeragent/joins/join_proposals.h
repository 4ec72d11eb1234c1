#pragma once

#include <vector>

#include "designeragent/joins/join_detection.h"

// Finds joins between the given tables by the universe's strategy; for a single one, those to all others.
std::vector<reporting::JoinValues> proposeJoins(const reporting::Universe& universe,
                                                reporting::Connection& connection,
                                                const std::vector<reporting::ElementId>& tables);

// How many further ones the foreign keys of the tables declare, which the universe's strategy overlooks.
std::size_t countOverlookedKeys(const reporting::Universe& universe, reporting::Connection& connection,
                                const std::vector<reporting::ElementId>& tables,
                                const std::vector<reporting::JoinValues>& proposals);

// Leaves out proposals that the universe has now, or whose tables are gone.
void removeOutdatedProposals(const reporting::Universe& universe,
                             std::vector<reporting::JoinValues>& proposals);
