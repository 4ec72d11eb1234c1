#pragma once

#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

// Leaves out joins of two keys that lead to the same third table, such as visit.vet_id=vet_skill.vet_id: each
// visit would have all skills of its vet. Joins and foreign keys tell it, or else names: vet_id is about vets.
void leaveOutSharedKeys(const reporting::Universe& universe, reporting::Connection& connection,
                        std::vector<reporting::JoinValues>& joins);
