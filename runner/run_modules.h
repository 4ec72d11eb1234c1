#pragma once

#include <string>
#include <vector>

#include "runner/macro_source.h"

class EngineHost;

// The modules that runs have loaded.
class RunModules {
public:
    explicit RunModules(EngineHost& engineHost) : host(engineHost) {}

    // Compiles the macro first when its module is missing, damaged or older than the source. `fresh`: this
    // call has loaded the module.
    ORX_ERROR LoadMacroModule(MacroSource& macro, bool quiet, ORX_MODULE& module, bool& fresh);
    // The same for all modules that the macro in this file calls, and for those that they call.
    ORX_ERROR CompileCalledModules(const std::string& path, bool quiet);
    ORX_ERROR FindModuleOf(const std::string& path, ORX_MODULE& module) const;
    ORX_ERROR FindOrLoadModule(const std::string& path, ORX_MODULE& module);
    ORX_ERROR LoadModuleFile(const std::string& path, ORX_MODULE& module);
    ORX_ERROR UnloadRunModule(ORX_MODULE module);

private:
    EngineHost& host;
    std::vector<ORX_MODULE> loaded;
};
