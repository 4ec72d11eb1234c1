#pragma once

#include <string>
#include <vector>

#include "reporting/application/module_object.h"
#include "reporting/application/progress.h"
#include "reporting/files/universe_file.h"

namespace reporting {

// What the module "UX" makes: it takes universes to a repository and brings them from there. The suite has no
// such module of its own.
class UniverseExchange : public ModuleObject {
public:
    // The user chooses universes, which become files. Empty: cancelled.
    virtual std::vector<std::string> Import(Progress& progress) = 0;

    // It may save a universe in another file, to which the universe then belongs.
    virtual void Export(const std::vector<UniverseFile*>& universes, Progress& progress) = 0;
};

}  // namespace reporting
