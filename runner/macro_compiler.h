#pragma once

#include <string>

#include "runner/macro_source.h"

class EngineHost;

// Compiles a macro's source file to the module beside it.
class MacroCompiler {
public:
    explicit MacroCompiler(EngineHost& engineHost) : host(engineHost) {}

    // Saves the macro first. A quiet compile prints no summary of what failed. The result is 0 or an error;
    // notSaved: the macro could not be saved, or its user cancelled that.
    static constexpr ORX_ERROR notSaved = -1;
    ORX_ERROR CompileMacro(MacroSource& macro, bool quiet = false);

    bool dumpAfterCompile = false;  // write a listing beside the module

private:
    ORX_ERROR CompileWhole(const std::string& source, const std::string& module, ORX_DATATYPE type);
    ORX_ERROR Compile(const std::string& source, const std::string& module, ORX_DATATYPE type);
    ORX_ERROR ReportFailure(const std::string& source, ORX_ERROR result);
    ORX_ERROR WriteListing(const std::string& module);

    EngineHost& host;
};
