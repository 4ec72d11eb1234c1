#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "designeragent/catalogue/table_insertion.h"
#include "reporting/strategies/strategy_runner.h"

struct ChosenCandidate {
    reporting::Candidate candidate{};
    std::size_t classes = 0;  // so many of its innermost classes come along; 0: it was chosen by itself
};

// The tables that the candidates need and the universe lacks. One that the database lacks too is a
// DatabaseError.
std::vector<TableToInsert> missingTablesOf(const std::vector<ChosenCandidate>& chosen,
                                           const reporting::Universe& universe,
                                           reporting::Connection& connection);

// The class of an item in the tree, which takes what is chosen by itself; 0: there is none that could.
reporting::ElementId classToFill(const reporting::Universe& universe, reporting::ElementReference item);

struct ImportedCandidates {
    reporting::Selection added{};             // classes, and what was chosen by itself
    std::vector<std::string> knownClasses{};  // left out, as the universe has classes of these names
};

// Their tables are in the universe by now. What was chosen by itself goes into the given class; 0: into one
// with the name of its own.
ImportedCandidates importCandidates(reporting::Universe& universe, const std::vector<ChosenCandidate>& chosen,
                                    reporting::ElementId intoClass);

std::string textAboutKnownClasses(const std::vector<std::string>& names);  // for the user
