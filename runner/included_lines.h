#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <utility>

#include "orx.h"

struct SourcePlace {
    std::string file;
    int line;  // from 1
};

// Where the statements of a module stand that came from included files. Its own file knows the lines alone
// that include them.
class IncludedLines {
public:
    IncludedLines() = default;
    explicit IncludedLines(orxInstance* compiler);  // of the module that it compiled last

    // Null: the statement stands in the module's own source.
    const SourcePlace* PlaceOf(std::uint16_t procedure, std::uint16_t offset) const;

private:
    std::map<std::pair<std::uint16_t, std::uint16_t>, SourcePlace> places;
};
