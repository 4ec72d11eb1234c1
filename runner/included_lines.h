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

// The places of a module's statements that come from included files. In the module itself, they have the line
// with the '$Include.
class IncludedLines {
public:
    IncludedLines() = default;
    explicit IncludedLines(orxInstance* compiler);  // for its last module

    // Null: the statement is in the module's own source.
    const SourcePlace* PlaceOf(std::uint16_t procedure, std::uint16_t offset) const;

private:
    std::map<std::pair<std::uint16_t, std::uint16_t>, SourcePlace> places;
};
