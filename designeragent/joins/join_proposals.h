#pragma once

#include <cstddef>
#include <vector>

#include "designeragent/joins/join_detection.h"

// Finds joins between the given tables by the universe's strategy; for a single one, those to all others.
// Those of columns that are the key of neither table are marked as many to many: where visits and skills both
// have a vet, each visit would have all skills, and come several times.
std::vector<reporting::JoinValues> proposeJoins(const reporting::Universe& universe,
                                                reporting::Connection& connection,
                                                const std::vector<reporting::ElementId>& tables);

// Their places in the list, of those that lead to the table that their columns are the key of. Others have
// the same names by chance, as the languages of two texts. An alias has the joins that it was made for.
std::vector<std::size_t> likelyAmong(const std::vector<reporting::JoinValues>& proposals,
                                     const reporting::Universe& universe, reporting::Connection& connection,
                                     const std::vector<reporting::ElementId>& tables);

// How many further ones the foreign keys of the tables declare, which the universe's strategy overlooks.
std::size_t countOverlookedKeys(const reporting::Universe& universe, reporting::Connection& connection,
                                const std::vector<reporting::ElementId>& tables,
                                const std::vector<reporting::JoinValues>& proposals);

// Leaves out proposals that the universe has now, or whose tables are gone.
void removeOutdatedProposals(const reporting::Universe& universe,
                             std::vector<reporting::JoinValues>& proposals);
