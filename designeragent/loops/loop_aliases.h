#pragma once

#include <cstddef>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "reporting/universe/open_loops.h"

// The proposed aliases that end the open loops of a universe.
class LoopAliases {
public:
    explicit LoopAliases(const reporting::Universe& ofUniverse);
    LoopAliases(const reporting::Universe& ofUniverse, std::vector<reporting::OpenLoop> loops);

    const std::vector<reporting::LoopAlias>& All() const { return aliases; }
    std::vector<reporting::ElementId> Tables() const;  // that need an alias, each once

    void Rename(std::size_t alias, const std::string& typed);  // throws a UniverseError if it isn't allowed
    // Takes over the names that a user has typed for the same aliases.
    void TakeTypedNames(const LoopAliases& former);

private:
    const reporting::Universe& universe;
    std::vector<reporting::LoopAlias> aliases;
    std::set<std::string> names;                                              // of all aliases, in lower case
    std::set<std::pair<reporting::ElementId, reporting::ElementId>> renamed;  // by their joins and tables
};

// Creates the aliases, and a class for each, so that queries can use them.
void createLoopAliases(reporting::Universe& universe, const std::vector<reporting::LoopAlias>& chosen);
