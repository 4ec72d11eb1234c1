#pragma once

#include <set>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

// What the foreign keys of some tables declare, so that the database is asked once.
struct DeclaredKeys {
    std::set<reporting::ElementId> tables{};
    std::vector<reporting::JoinValues> joins{};

    // Asks for those of further tables.
    void Add(const reporting::Universe& universe, reporting::Connection& connection,
             const std::vector<reporting::ElementId>& more);
};

// Leaves out joins of two keys that lead to the same third table, such as visit.vet_id=vet_skill.vet_id: each
// visit would have all skills of its vet. Joins and foreign keys tell it, or else names: vet_id is about vets.
void leaveOutSharedKeys(const reporting::Universe& universe, reporting::Connection& connection,
                        DeclaredKeys& declared, std::vector<reporting::JoinValues>& joins);
