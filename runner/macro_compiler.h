#pragma once

#include <string>

#include "runner/macro_source.h"

class EngineHost;

// Compiles a macro's source file, and writes the module beside it.
class MacroCompiler {
public:
    explicit MacroCompiler(EngineHost& engineHost) : host(engineHost) {}

    // Saves the macro first. A quiet compile prints no summary of errors. The result is 0 or an error;
    // notSaved: the macro couldn't be saved, or the user cancelled that.
    static constexpr ORX_ERROR notSaved = -1;
    ORX_ERROR CompileMacro(MacroSource& macro, bool quiet = false);
    // The same before a run: prints progress only if the macro has changed or was never compiled.
    ORX_ERROR CompileForRun(MacroSource& macro, bool quiet);

    ORX_ERROR ServeEngine();  // compiles the modules that macros call

    bool dumpAfterCompile = false;  // write a listing beside the module

private:
    bool SaveToCompile(MacroSource& macro) const;
    ORX_ERROR SaveUsed(EditedMacro& shown, const std::string& source);
    ORX_ERROR SaveShown(const std::string& source, const std::string& folder, int depth = 0);
    ORX_ERROR CompileCalled(const std::string& source, const std::string& module);
    ORX_ERROR CompileSaved(MacroSource& macro, bool quiet, bool isTold);
    ORX_ERROR Compile(const std::string& source, const std::string& module, ORX_DATATYPE type);
    ORX_ERROR ReportFailure(const std::string& source, ORX_ERROR result);
    void WriteListing(const std::string& module);

    EngineHost& host;
};
