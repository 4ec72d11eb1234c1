#pragma once

#include <string>
#include <vector>

#include "reporting/files/directories.h"

// The universes that a command line names, by path or by name in the universes folder, with or without their
// extension.
struct CommandLineFiles {
    std::vector<std::string> found;    // whole paths
    std::vector<std::string> missing;  // as they were typed
};

CommandLineFiles findFiles(const std::vector<std::string>& arguments,
                           const reporting::Directories& directories);
