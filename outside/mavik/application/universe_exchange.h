#pragma once

#include <string>
#include <vector>

#include "outside/mavik/application/module_object.h"
#include "outside/mavik/files/universe_file.h"
#include "outside/mavik/windows/progress.h"

namespace mavik {

// What the module "UX" makes: it takes universes to a repository and brings them from there. The suite has no
// such module of its own.
class UniverseExchange : public ModuleObject {
public:
    // The user chooses universes, which become files. Empty: cancelled.
    virtual std::vector<std::string> Import(Progress& progress) = 0;

    // It may save a universe in another file, to which the universe then belongs.
    virtual void Export(const std::vector<UniverseFile*>& universes, Progress& progress) = 0;
};

}  // namespace mavik
