/*
 * Runs the engine for one host object and connects it to the host's streams. The engine calls back
 * static functions, which find their host again through the address that the constructor stores in
 * the instance. CompileForRun sets the folders, the service for called modules and
 * hasFaultyModule, and RunMain relies on these, so it comes second. Problems from compiling,
 * running and listing all end in Tell, which writes to the error stream.
 */
#include "macro_host.h"

#include <cstdio>
#include <filesystem>
#include <istream>
#include <ostream>
#include <stdexcept>

#include "platform/lost_characters.h"
#include "platform/spelled_names.h"
#include "platform/terminal.h"
#include "platform/text.h"
#include "runner/compiled_files.h"

namespace fs = std::filesystem;

MacroHost::MacroHost(std::istream& macroInput, std::ostream& macroOutput, std::ostream& errorOutput,
                     ORX_WINDOW windowOwner)
    : input(macroInput), output(macroOutput), errors(errorOutput) {
    // If this throws, the destructor doesn't run.
    if (ORX_ERROR code = OrxInitiate(&instance, windowOwner)) {
        throw std::runtime_error("The macro engine did not start: " + ErrorText(code));
    }
    // Of reads this address in each callback, so it has to be set before the first one can come.
    // It is also why a host can't be copied: the engine would still call the old object.
    OrxSetClientInstanceData(instance, reinterpret_cast<ORX_LONG>(this));
    OrxSetInstanceFlags(instance, ORX_INSTANCE_EMPTY_TEXT | ORX_INSTANCE_LINE_ENDS | ORX_INSTANCE_RESET_SQL);
    OrxSetUserIOCallBackEx(instance, PrintOrInput, 1);
    if (windowOwner) OrxAllowWindows(instance);
    modules.tellProblem = [this](const std::string& problem) { Tell(problem); };
}

MacroHost::~MacroHost() {
    // The last answer is freed while the engine still exists.
    OrxFreeDescr(&reply);
    OrxTerminate(instance);
}

Outcome MacroHost::CompileForRun(const std::string& source, const std::string& moduleFolder) {
    const std::string macro = platform::nameFromUtf8(source);
    const std::string folder = platform::nameFromUtf8(fs::absolute(source).parent_path().native());
    // Absolute paths stay right when a macro changes the current folder. An empty moduleFolder
    // stays empty instead of becoming the current folder.
    modules.folderOfFiles = moduleFolder.empty() ? "" : fs::absolute(moduleFolder).native();
    OrxSetSourcePath(instance, folder.c_str());
    // The module folder is searched before the source's own: "/w/out;/w/src". Without a module
    // folder the list starts with an empty entry: ";/w/src".
    OrxSetBinaryPath(instance, (platform::nameFromUtf8(modules.folderOfFiles) + ';' + folder).c_str());
    hasFaultyModule = false;
    modules.Serve(instance, [this](const std::string& text, const std::string& module) {
        const ORX_ERROR error = CompileTo(module, text, "-w1");
        // Once set, the flag stays for the rest of the run, so a later module that compiles
        // doesn't hide an earlier one that failed. This function is also called while RunMain is
        // running, whenever a called module needs compiling.
        hasFaultyModule = hasFaultyModule || error;
        return error;
    });
    modules.BeginRun(macro);
    return modules.Compile(macro) ? Outcome::NotCompiled : Outcome::Ended;
}

Outcome MacroHost::Compile(const std::string& source, const std::string& module, const char* options) {
    ORX_ERROR error = CompileTo(platform::nameFromUtf8(module), platform::nameFromUtf8(source), options);
    return error ? Outcome::NotCompiled : Outcome::Ended;
}

ORX_ERROR MacroHost::CompileTo(const std::string& module, const std::string& source, const char* options) {
    constexpr uint16_t callbacksTakeContext = 1;
    return OrxCompileEx(instance, source.c_str(), module.c_str(), ReportCompileError, nullptr, options,
                        nullptr, callbacksTakeContext);
}

Outcome MacroHost::RunMain(const std::string& module, const std::string& source) {
    orxThread* thread = nullptr;
    ORX_ERROR result = OrxCreateThread(instance, &thread);
    if (result == 0) result = OrxRun(thread, platform::nameFromUtf8(module).c_str(), "");

    const std::string& name = source.empty() ? module : source;
    Outcome outcome = Outcome::Ended;
    // Stays all zero if no thread could be made, so the comparisons below are still defined.
    ORX_ERROR_INFO info{};
    if (thread) OrxGetErrorInfo(thread, &info, sizeof info);
    // This case must come first. A called module that doesn't compile also stops the run with an
    // error, which the next case could take for a run-time error and report a second time.
    if (result != 0 && hasFaultyModule) {
        outcome = Outcome::NotCompiled;  // whose errors were reported
    } else if (result == ORX_NOT_HANDLED || (result != 0 && result == info.error)) {
        outcome = Outcome::RunTimeError;
        ReportRunTimeError(thread, info);
    } else if (result == ORX_NO_SUCH_PROCEDURE) {
        outcome = Outcome::Failed;
        Tell(name + ": there is no Sub Main to run");
    } else if (result != 0) {
        outcome = Outcome::Failed;
        Tell(name + ": could not run Sub Main to its end: " + ErrorText(result));
    }
    // The cleanup follows every outcome, because the same host may run another macro next.
    OrxKillThread(thread);
    OrxReset(instance);
    OrxFreeMacroGlobals(instance);  // as the next macro may declare others of the same names
    return outcome;
}

Outcome MacroHost::WriteListing(const std::string& module) {
    const std::string problem = writeListing(instance, platform::nameFromUtf8(module));
    if (problem.empty()) return Outcome::Ended;
    Tell(module + ": no listing: " + problem);
    return Outcome::Failed;
}

MacroHost& MacroHost::Of(orxContext* context) {
    // A callback gets no host, only a context. The way leads from the context to its instance, and
    // from there to the number that the constructor stored.
    orxInstance* instance = nullptr;
    ORX_LONG host = 0;
    OrxContext(context, ORX_CONTEXT_INSTANCE, &instance);
    OrxGetClientInstanceData(instance, &host);
    return *reinterpret_cast<MacroHost*>(host);
}

ORX_ERROR MacroHost::ReportCompileError(orxContext* context, int16_t kind, ORX_ERROR code, int32_t line,
                                        const char* file, const char* text) {
    constexpr int16_t warning = 20;
    char number[8];
    std::snprintf(number, sizeof number, "%04d", code);
    Of(context).Tell(platform::toUtf8(file) + '(' + std::to_string(line) + ") " +
                     (kind == warning ? 'W' : 'E') + '-' + number + ": " + platform::toUtf8(text));
    return 0;
}

ORX_ERROR MacroHost::PrintOrInput(const ORX_DESCR* text, ORX_DESCR* reply, orxContext* context) {
    MacroHost& host = Of(context);
    // Takes the length from the descriptor instead of looking for a terminating zero.
    std::string shown = platform::toUtf8({text->data, text->length});
    // Only a line end at the very end is changed; others within the text stay as they are.
    if (shown.ends_with("\r\n")) shown.replace(shown.size() - 2, 2, "\n");
    host.output << shown;
    // The engine passes a reply for an Input and null for a Print.
    if (reply) host.ReadReply(reply, context);
    return 0;
}

void MacroHost::ReadReply(ORX_DESCR* answer, orxContext* context) {
    // Without this the prompt could still be in the buffer while the program waits for the answer.
    output.flush();
    std::string line;
    if (!std::getline(input, line)) {
        // At the end of the input the macro gets error 62, which it can handle, and the answer
        // stays untouched.
        ORX_ERROR inputPastEnd = 62;
        OrxContext(context, ORX_CONTEXT_SETERROR, &inputPastEnd);
        return;
    }
    // Input with Windows line ends would otherwise leave a carriage return in the answer.
    if (line.ends_with('\r')) line.pop_back();
    orxThread* thread = nullptr;
    OrxContext(context, ORX_CONTEXT_THREAD, &thread);
    // Frees the answer to the Input before, so that at most one is held at a time.
    OrxFreeDescr(&reply);
    reply = OrxCreateSzDescr(thread, platform::textForMacros(line, "The input").c_str());
    *answer = reply;
}

void MacroHost::ReportRunTimeError(orxThread* thread, const ORX_ERROR_INFO& info) {
    char module[141] = "";
    char procedure[141] = "";
    OrxGetModuleName(instance, info.module, module);
    OrxGetProcName(instance, info.module, info.procedure, procedure);
    uint16_t offset = 0;
    // The offset of the failed statement tells whether it came from an included file. If it can't
    // be had, or no included place belongs to it, the module's name and the engine's own line are
    // reported.
    const bool isStill = OrxGetStatementOffset(thread, 0, &offset) == 0;
    const SourcePlace* included =
        isStill ? modules.IncludedPlace(info.module, info.procedure, offset) : nullptr;
    const std::string file = included ? fileNameOf(included->file) : module;
    Tell(platform::toUtf8(file) + '!' + platform::toUtf8(procedure) + '(' +
         std::to_string(included ? included->line : info.line) + ") - R" + std::to_string(info.error) +
         " \"" + platform::toUtf8(info.text ? info.text.Get() : "") + '"');
}

void MacroHost::Tell(const std::string& problem) {
    errors << platform::asMessage(problem);
}

std::string MacroHost::ErrorText(ORX_ERROR code) const {
    char text[1024] = "";
    // The engine gets the address of a copy, so the code shown at the end is the one that was
    // asked for.
    ORX_ERROR asked = code;
    // There is no instance yet when the start itself has failed, so the text is then asked for
    // without one.
    if (instance) {
        OrxGetInstanceError(instance, &asked, text, sizeof text);
    } else {
        OrxGetPlainErrorText(code, text, sizeof text);
    }
    return platform::toUtf8(text) + " (error " + std::to_string(code) + ')';
}
