#pragma once

#include <string>
#include <vector>

#include "reporting/application/modules.h"
#include "reporting/application/progress.h"
#include "reporting/files/universe_file.h"

namespace reporting {

// The object of the module "UX", which imports universes from a repository and exports them to it. The suite
// has no such module of its own.
class UniverseExchange : public ModuleObject {
public:
    // Saves the universes that the user chooses, and returns the paths of their files. Empty: cancelled.
    virtual std::vector<std::string> Import(Progress& progress) = 0;

    // May save a universe to another file, which is the universe's file from then on.
    virtual void Export(const std::vector<UniverseFile*>& universes, Progress& progress) = 0;
};

}  // namespace reporting
