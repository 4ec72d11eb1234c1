#pragma once

#include <cstddef>
#include <set>
#include <string>
#include <vector>

#include "reporting/universe/loop_solutions.h"

// The aliases that break the loops of a universe, until they are created.
class LoopAliases {
public:
    explicit LoopAliases(const mavik::Universe& ofUniverse);

    const std::vector<mavik::LoopAlias>& All() const { return aliases; }
    std::vector<mavik::ElementId> Tables() const;  // that need one, each once

    void Rename(std::size_t alias, const std::string& typed);  // a UniverseError tells why it can't

private:
    const mavik::Universe& universe;
    std::vector<mavik::LoopAlias> aliases;
    std::set<std::string> names;  // of all of them, in lower case
};

void createLoopAliases(mavik::Universe& universe, const std::vector<mavik::LoopAlias>& chosen,
                       bool withEntailed);
