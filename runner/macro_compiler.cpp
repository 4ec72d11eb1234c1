/*
 * Leads a macro from the editor to a compiled module. CompileMacro and CompileForRun save the
 * macro, check its name and go on to CompileSaved, which saves the changed files it uses, hands
 * the work to the host's FreshModules and prints the outcome. Modules that a running macro calls
 * come in the other way, from FreshModules through CompileCalled. Both ways meet in Compile, the
 * one place that calls the engine's compiler, and in ReportFailure. Before the engine reads a
 * source, SaveShown must have written the changes in open windows, as the engine sees the files
 * and not the windows.
 */
#include "runner/macro_compiler.h"

#include "platform/engine_paths.h"
#include "platform/include_instruction.h"
#include "platform/lists_in_words.h"
#include "platform/text.h"
#include "platform/text_parts.h"
#include "runner/compiled_files.h"
#include "runner/engine_host.h"
#include "runner/macro_file.h"

// Messages of other kinds are dropped. The host is found through the context, which the engine
// passes because Compile asks for it with callbacksTakeContext.
static ORX_ERROR compileMessageCallback(orxContext* context, int16_t kind, ORX_ERROR code, int32_t line,
                                        const char* file, const char* text) {
    EngineHost* host = EngineHost::HostFromContext(context);
    if (host && kind == errorMessage) host->errors.AddCompileMessage(kind, code, line, file, text);
    return 0;
}

static int16_t compileListingCallback(orxContext*, const char*) {
    constexpr int16_t isModule = 10;
    return isModule;
}

ORX_ERROR MacroCompiler::ServeEngine() {
    // Both functions keep a pointer to this object. The host declares its compiler before
    // freshModules, so the compiler is destroyed later and the pointer stays valid as long as they
    // do.
    host.freshModules.tellProblem = [this](const std::string& problem) {
        host.PrintLine(ConsoleText::error, platform::fromUtf8(problem) + ".\r\n");
    };
    return host.freshModules.Serve(host.Instance(),
                                   [this](const std::string& source, const std::string& module) {
                                       return CompileCalled(source, module);
                                   });
}

// Saves a file that the macro uses, and refuses when it got another name, by which the macro wouldn't find
// it.
ORX_ERROR MacroCompiler::SaveUsed(EditedMacro& shown, const std::string& source) {
    if (shown.Save() != SaveResult::done) return notSaved;
    // After a save under another name, the search for the old path no longer leads to this window.
    if (host.files.FindSourceWindow(source) == &shown) return 0;
    host.ShowMessage("The changes are in '" + shown.GetPath() + "' now, but the macro uses '" + source +
                     "'. Name the new file in the macro, or run it again without the changes.");
    return notSaved;
}

// The names after each '$Include.
static std::vector<std::string> filesIncludedIn(std::string_view source) {
    std::vector<std::string> files;
    while (!source.empty()) {
        std::string_view named = platform::behindInclude(platform::takeUntil(source, "\r\n"));
        const std::size_t start = named.find_first_of("\"'");
        if (start == named.npos) continue;
        // The name ends at the same kind of quote that began it, so a double-quoted name may
        // contain an apostrophe. A line without a closing quote is skipped.
        const std::size_t end = named.find(named[start], start + 1);
        if (end != named.npos) files.emplace_back(named.substr(start + 1, end - start - 1));
    }
    return files;
}

// A source and the files that it includes, where they were changed in other windows. The folder is that of
// the first one.
ORX_ERROR MacroCompiler::SaveShown(const std::string& source, const std::string& folder, int depth) {
    constexpr int deepestInclude = 8;
    // The first source has depth 0 and its includes 1, so files down to depth 8 are looked at. The
    // limit also ends the recursion when a file includes itself.
    if (host.OpenMacros().empty() || depth > deepestInclude) return 0;
    EditedMacro* shown = host.files.FindSourceWindow(source);
    // Saving comes before reading, so that an '$Include just typed into the window is followed
    // too.
    if (shown && shown->IsModified())
        if (ORX_ERROR error = SaveUsed(*shown, source)) return error;
    // A file that can't be read counts as empty here; its absence is left for the compile to
    // report.
    const std::string text = platform::engineTextOf(readMacroFile(host, source).value_or(""));
    for (const std::string& name : filesIncludedIn(text)) {
        // With the folder "src/", "screen" becomes "src/screen.orx", even when the file that names
        // it lies deeper.
        const std::string include = (platform::isAbsolute(name) ? name : folder + name) +
                                    (hasExtension(name) ? "" : ".orx");  // also in scripts
        if (ORX_ERROR error = SaveShown(include, folder, depth + 1)) return error;
    }
    return 0;
}

ORX_ERROR MacroCompiler::CompileCalled(const std::string& source, const std::string& module) {
    ORX_ERROR result = SaveShown(source, folderOf(source));
    if (result == 0) {
        // The void type lets the host choose the options, as a called module has no MacroSource to
        // take them from.
        result = Compile(source, module, ORX_DATATYPE_VOID);
        if (result) ReportFailure(source, result);
    }
    // The run ends as the module is missing. That error isn't reported again.
    ThreadRunRecord* run = host.runs.RecordOf(host.runs.InnermostThread());
    if (run && result) run->isErrorReported = true;
    return result;
}

// Refuses names without an extension or with that of compiled macros, for which the engine takes another
// file.
bool MacroCompiler::SaveToCompile(MacroSource& macro) const {
    if (macro.Save() != SaveResult::done) return false;
    // Asked for after saving, which may have given the macro another path.
    const std::string path = macro.GetPath();
    // FileExists returns 0 for a file that exists and an error code otherwise.
    if (!hasExtension(path) && host.files.FileExists(path) == 0) {
        host.ShowMessage("'" + path +
                         "' has no extension. To run it, save it under another name, which ends in " +
                         host.SourceExtension() + ".");
        return false;
    }
    // A module that can't be read isn't refused here. Only a readable text under a module's name
    // is.
    const std::optional<std::string> contents = isModuleName(path) ? readMacroFile(host, path) : std::nullopt;
    if (!contents || isCompiledMacro(*contents)) return true;
    host.ShowMessage("'" + path +
                     "' is a text, but has a name of compiled macros, which end in .orb. To run it, save it "
                     "under another name.");
    return false;
}

ORX_ERROR MacroCompiler::CompileMacro(MacroSource& macro, bool quiet) {
    if (!host.Instance() || !SaveToCompile(macro)) return notSaved;
    host.BeforeCompile(macro.GetPath());
    return CompileSaved(macro, quiet, true);
}

ORX_ERROR MacroCompiler::CompileForRun(MacroSource& macro, bool quiet) {
    // Has to be asked before SaveToCompile, which saves the changes.
    const bool isChanged = macro.IsModified();
    if (!SaveToCompile(macro)) return notSaved;
    host.BeforeCompile(macro.GetPath());
    const std::string path = host.files.PathOf(macro);
    const bool hasModule = host.files.FileExists(replaceExtension(path, ".orb")) == 0;
    // The module is there and its source isn't, so there is nothing to compile and the module runs
    // as it is.
    if (hasModule && host.files.FileExists(host.files.SourcePathOf(path)))
        return 0;  // runs without its source
    // An unchanged macro is compiled as well, just without the progress lines, so changes in the
    // files it includes take effect.
    return CompileSaved(macro, quiet, isChanged || !hasModule);
}

ORX_ERROR MacroCompiler::CompileSaved(MacroSource& macro, bool quiet, bool isTold) {
    const std::string path = host.files.PathOf(macro), source = host.files.SourcePathOf(path);
    host.errors.lastCompiled = path;
    if (ORX_ERROR missing = host.files.FileExists(source)) {
        host.Printf(ConsoleText::error, "%s: file not found\r\n", host.ShownName(source).c_str());
        return missing;
    }
    // Comes before the compile and stops it when a used file couldn't be saved; otherwise the
    // module would lack changes that the user sees in a window.
    if (ORX_ERROR error = SaveShown(source, folderOf(source))) return error;
    host.files.ChangeToFileDirectory(path);
    if (isTold) host.Printf(ConsoleText::progress, "Compiling %s\r\n", source.c_str());
    // While a macro is running or halted, its run state must stay, so only the error list is
    // cleared.
    if (isIdleState(host.GetRunState()))
        host.SetRunState(RunState::editing);
    else
        host.errors.ClearErrorList();

    const ORX_DATATYPE type = macro.compileOptions;
    // Goes through FreshModules, so that this module is kept in memory and written to its file
    // like a called one. The function given here replaces the usual compiler for this call: it
    // passes the macro's own options, and leaves saving and reporting to the code around it.
    ORX_ERROR result = host.freshModules.Compile(
        source, [&](const std::string&, const std::string& module) { return Compile(source, module, type); });
    if (isTold || result) host.WarnBeep();
    // A quiet caller gets the code alone and has to report the failure itself.
    if (result) return quiet ? result : ReportFailure(source, result);
    if (!isTold) return 0;
    host.Printf(ConsoleText::progress, "Successfully compiled %s\r\n", source.c_str());
    if (dumpAfterCompile) WriteListing(replaceExtension(path, ".orb"));
    return 0;
}

ORX_ERROR MacroCompiler::Compile(const std::string& source, const std::string& module, ORX_DATATYPE type) {
    constexpr uint16_t callbacksTakeContext = 1;
    if (type == ORX_DATATYPE_VOID) {
        HostNotice notice{.event = HostEvent::chooseOptions, .text = source, .options = type};
        // The host's options are taken only when it answers with something other than 0; otherwise
        // the type stays void.
        if (host.Notify(notice)) type = notice.options;
    }
    HostNotice before{HostEvent::beforeCompile, source}, after{HostEvent::afterCompile, source};
    // A host can refuse or replace the compile: an answer of 5 is returned as error 5, the engine
    // isn't called, and no afterCompile follows.
    if (int refusal = host.Notify(before)) return static_cast<ORX_ERROR>(refusal);
    host.BeforeEngineCall();
    ORX_ERROR result =
        OrxCompileClassEx(host.Instance(), source.c_str(), module.c_str(), compileMessageCallback,
                          compileListingCallback, "-w1", nullptr, type, callbacksTakeContext);
    // Pairs with BeforeEngineCall, also when the compile failed, so no return may come between
    // them.
    host.AfterEngineCall();
    host.Notify(after);
    return result;
}

// Returns the result it was given on each path, so that callers can report and return in one step.
// When the host answers the notice, nothing is printed and the run state stays.
ORX_ERROR MacroCompiler::ReportFailure(const std::string& source, ORX_ERROR result) {
    HostNotice notice{HostEvent::compileFailed, source};
    if (host.Notify(notice)) return result;
    int errors = host.errors.ErrorCount(), warnings = host.errors.WarningCount();
    std::string name = host.ShownName(source);
    // The compile failed without a listed message, so the engine's text for the code is the only
    // explanation there is.
    if (errors + warnings == 0) {
        host.Printf(ConsoleText::error, "Error checking %s \"%s\"\r\n", name.c_str(),
                    host.InstanceErrorText(result).c_str());
        return result;
    }
    std::string counts = errors ? platform::countText(std::size_t(errors), "Error", "Errors") : "";
    if (errors && warnings) counts += " and ";
    if (warnings) counts += platform::countText(std::size_t(warnings), "Warning", "Warnings");
    host.Printf(ConsoleText::progress, "%s in %s\r\n", counts.c_str(), name.c_str());
    host.errors.ShowFirstFile();
    // Only an idle host changes to the error state. During a run, the macro that called the module
    // keeps its own state.
    if (isIdleState(host.GetRunState())) host.SetRunState(RunState::error);
    return result;
}

void MacroCompiler::WriteListing(const std::string& module) {
    // The line stays open, so that "done" follows on it. A problem begins with a line break and
    // gets a line of its own.
    host.Printf(ConsoleText::progress, "Dumping %s to %s...", module.c_str(),
                replaceExtension(module, ".orm").c_str());
    const std::string problem = writeListing(host.Instance(), module);
    host.PrintLine(ConsoleText::progress,
                   (problem.empty() ? "done" : "\r\n" + platform::fromUtf8(problem)) + ".\r\n");
}
