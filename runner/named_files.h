#pragma once

#include <string>
#include <string_view>
#include <vector>

// Other files that the text of a macro names, as they are written there.
struct NamedFiles {
    std::vector<std::string> modules;  // of procedures that are declared with BasicLib
    std::vector<std::string> includes;
};

NamedFiles namedFilesIn(std::string_view source);
