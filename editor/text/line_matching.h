#pragma once

#include <cstddef>
#include <string>
#include <vector>

// Finds the lines of a text again after another program has changed it in some places.
class LineMatching {
public:
    LineMatching(const std::vector<std::string>& before, const std::vector<std::string>& after);

    std::size_t PlaceOf(std::size_t line) const;  // where it stands now, or what came in its place

private:
    std::vector<std::size_t> places;  // by the old lines
    std::size_t count;                // of the new ones
};
