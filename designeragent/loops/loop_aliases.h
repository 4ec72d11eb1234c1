#pragma once

#include <cstddef>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "reporting/universe/open_loops.h"

// The aliases that end the open loops of a universe, until they are created.
class LoopAliases {
public:
    explicit LoopAliases(const reporting::Universe& ofUniverse);
    LoopAliases(const reporting::Universe& ofUniverse, std::vector<reporting::OpenLoop> loops);

    const std::vector<reporting::LoopAlias>& All() const { return aliases; }
    std::vector<reporting::ElementId> Tables() const;  // that need one, each once

    void Rename(std::size_t alias, const std::string& typed);  // a UniverseError tells why it can't
    // As those that were typed there, for the aliases that are still to be created.
    void TakeTypedNames(const LoopAliases& former);

private:
    const reporting::Universe& universe;
    std::vector<reporting::LoopAlias> aliases;
    std::set<std::string> names;                                              // of all of them, in lower case
    std::set<std::pair<reporting::ElementId, reporting::ElementId>> renamed;  // by their joins and tables
};

// With a class for each, so that it can be asked for.
void createLoopAliases(reporting::Universe& universe, const std::vector<reporting::LoopAlias>& chosen);
