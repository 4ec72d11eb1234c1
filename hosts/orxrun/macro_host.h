#pragma once

#include <iosfwd>
#include <string>

#include "orx.h"
#include "runner/fresh_modules.h"

// The result of a macro, which is the program's exit status.
enum class Outcome { Ended = 0, NotCompiled = 1, RunTimeError = 2, Failed = 3 };

// An engine whose macros use the given streams for input, output and errors. File names are in UTF-8. Errors
// of all functions are written to the error stream.
class MacroHost {
public:
    // Macros can show windows if there is an owner for these.
    MacroHost(std::istream& macroInput, std::ostream& macroOutput, std::ostream& errorOutput,
              ORX_WINDOW windowOwner = 0);
    ~MacroHost();
    MacroHost(const MacroHost&) = delete;
    MacroHost& operator=(const MacroHost&) = delete;

    // Compiles a macro. Modules that it calls are compiled when it calls them. All modules are also written
    // to a folder, or beside their sources. RunMain takes the name of the module beside the source.
    Outcome CompileForRun(const std::string& source, const std::string& moduleFolder = {});

    Outcome Compile(const std::string& source, const std::string& module, const char* options = "-w1");
    // The error for a missing Main has the name of the source, if one is given, or of the module.
    Outcome RunMain(const std::string& module, const std::string& source = {});
    Outcome WriteListing(const std::string& module);  // beside the module, with the extension .orm

    orxInstance* Instance() const { return instance; }

private:
    static MacroHost& Of(orxContext* context);
    static ORX_ERROR ReportCompileError(orxContext* context, int16_t kind, ORX_ERROR code, int32_t line,
                                        const char* file, const char* text);
    static ORX_ERROR PrintOrInput(const ORX_DESCR* text, ORX_DESCR* reply, orxContext* context);

    ORX_ERROR CompileTo(const std::string& module, const std::string& source, const char* options);
    void ReadReply(ORX_DESCR* answer, orxContext* context);
    void ReportRunTimeError(orxThread* thread, const ORX_ERROR_INFO& info);
    void Tell(const std::string& problem);
    std::string ErrorText(ORX_ERROR code) const;

    std::istream& input;
    std::ostream& output;
    std::ostream& errors;
    orxInstance* instance = nullptr;
    FreshModules modules;
    bool hasFaultyModule = false;
    ORX_DESCR reply{};  // the last answer to an Input; the engine copies it
};
