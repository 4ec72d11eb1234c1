#pragma once

#include <string>
#include <vector>

#include "runner/macro_source.h"

class EngineHost;

// The modules that runs have loaded.
class RunModules {
public:
    explicit RunModules(EngineHost& engineHost) : host(engineHost) {}

    // Compiles the macro first. `fresh`: this call has loaded the module.
    ORX_ERROR LoadMacroModule(MacroSource& macro, bool quiet, ORX_MODULE& module, bool& fresh);
    ORX_ERROR FindModuleOf(const std::string& source, ORX_MODULE& module) const;
    ORX_ERROR UnloadRunModule(ORX_MODULE module);

private:
    ORX_ERROR FindByName(const std::string& path, ORX_MODULE& module) const;
    ORX_ERROR Load(const std::string& path, ORX_MODULE& module, bool& fresh);

    EngineHost& host;
    std::vector<ORX_MODULE> loaded;
};
