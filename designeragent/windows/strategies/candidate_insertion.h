#pragma once

#include <optional>
#include <vector>

#include "designeragent/strategies/candidate_import.h"

class UniverseWindows;

// Where candidates were dropped or pasted.
struct CandidatePlace {
    reporting::ElementReference inTree{};               // without an id: at the current item
    std::optional<reporting::GridPoint> inStructure{};  // nothing: the drawing finds places for the tables
};

// Inserts candidates with their tables as one command, and joins for these tables if that option is set.
void insertCandidates(UniverseWindows& universe, const std::vector<ChosenCandidate>& chosen,
                      const CandidatePlace& place);
