#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "designeragent/catalogue/table_insertion.h"
#include "reporting/strategies/strategy_runner.h"

struct ChosenCandidate {
    reporting::Candidate candidate{};
    std::size_t classes = 0;  // how many of its innermost classes are added as well; 0: only the item itself
};

// The tables that the candidates need and the universe lacks. Throws a DatabaseError if the database lacks
// one, too.
std::vector<TableToInsert> missingTablesOf(const std::vector<ChosenCandidate>& chosen,
                                           const reporting::Universe& universe,
                                           reporting::Connection& connection);

// The class of an item in the tree, to which single items are added; 0: none, or a linked one.
reporting::ElementId classToFill(const reporting::Universe& universe, reporting::ElementReference item);

struct ImportedCandidates {
    reporting::Selection added{};             // classes and single items
    std::vector<std::string> knownClasses{};  // left out, since the universe has classes with these names
};

// Adds candidates, whose tables are in the universe already. Single items are added to the given class; 0: to
// a class with the name of their own.
ImportedCandidates importCandidates(reporting::Universe& universe, const std::vector<ChosenCandidate>& chosen,
                                    reporting::ElementId intoClass);

std::string textAboutKnownClasses(const std::vector<std::string>& names);  // for the user
