/*
 * Runs an application's scripts in the macro engine and connects the engine to the program.
 * RunScript checks the source, lets the engine compile and run it, and hands failures to
 * ReportFailure, which turns them into the codes that callers get. During a run the engine calls
 * back into Notify, which keeps the compile error that ReportFailure uses later. Texts, events and
 * editing go to the functions of the ORXI_HOST, each of which may be null.
 */
#include "scriptagent/environment/environment.h"

#include <algorithm>
#include <iostream>

#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/text.h"

static constexpr ORX_ERROR failed = -1;

static std::string textOf(const char* text) {
    return text ? text : "";
}

namespace {

class ScriptFile : public MacroSource {
public:
    ScriptFile(const char* file, const ORXI_RUN_OPTIONS* options) : path(file) {
        if (options) compileOptions = options->scriptClass;
    }
    std::string GetPath() const override { return path; }

private:
    std::string path;
};

}  // namespace

orxiEnvironment::orxiEnvironment(const ORXI_START& record, const ORXI_HOST& program)
    : start(record),
      title(textOf(record.title)),
      modulePath(textOf(record.modulePath)),
      sourcePath(textOf(record.sourcePath)),
      sourceExtension(textOf(record.sourceExtension)),
      editorFont(textOf(record.editorFont)),
      host(program) {
    // The copied record still points to the caller's texts, which may not outlive this call. From
    // here on it points to the members, where null has become an empty text.
    start.title = title.c_str();
    start.modulePath = modulePath.c_str();
    start.sourcePath = sourcePath.c_str();
    start.sourceExtension = sourceExtension.c_str();
    start.editorFont = editorFont.c_str();
}

// ---- Runs

int16_t orxiEnvironment::RunScript(const char* source, const char* procedure,
                                   const ORXI_RUN_OPTIONS* options) {
    ScriptFile script(source, options);
    RunRequest request;
    if (procedure && *procedure) request.procedure = procedure;
    bool isOptional = options && options->mayLackProcedure;
    // Nested runs keep the name of the outermost. An event macro leaves it empty, so messages show
    // its path instead of host.scriptName.
    if (runs.Depth() == 0) outermostScript = isOptional ? "" : source;
    firstCompileError = 0;
    std::string text = isOptional ? platform::readWholeFile(platform::toUtf8(source)).value_or("") : "";
    // Known by text and not by path: an event macro with compile errors isn't compiled again until
    // its file changes.
    if (faultyMacros.contains(text)) return failed;
    std::string path = files.CanonicalName(source);
    if (IsNameTaken(path)) {
        Printf(ConsoleText::error, "%s: another script of this name is running\r\n", source);
        return ReportFailure(source, request.procedure, failed);
    }
    // Pushed after the check and popped after the run, so that scripts which this one starts are
    // compared with it.
    running.push_back(path);
    ORX_ERROR result = RunMacro(&script, request);
    running.pop_back();
    if (result == ORX_NO_SUCH_PROCEDURE && isOptional) return result;
    if (firstCompileError && isOptional) faultyMacros.insert(text);
    if (result && result != ORX_HALTED) result = ReportFailure(source, request.procedure, result);
    return result;
}

// The engine finds modules by their names alone, so it would run the other script.
bool orxiEnvironment::IsNameTaken(const std::string& path) const {
    // A script may run itself again, as the same path is let through, but a/x.orx and b/X.orx
    // collide.
    return std::ranges::any_of(running, [&](const std::string& other) {
        return other != path && platform::equalNoCase(fileNameOf(other), fileNameOf(path));
    });
}

// Returns run-time errors of the language, and reports all others to the application.
int16_t orxiEnvironment::ReportFailure(const std::string& source, const std::string& procedure,
                                       ORX_ERROR result) {
    constexpr ORX_ERROR lastOfLanguage = 999;
    if (result == ORX_NO_SUCH_PROCEDURE)
        Printf(ConsoleText::error, "%s: there is no procedure %s to run\r\n", ShownName(source).c_str(),
               procedure.c_str());
    constexpr ORX_ERROR argumentsMissing = 5;        // errors of a running script are ORX_NOT_HANDLED
    const bool isCompiled = firstCompileError == 0;  // else the result is the number of errors
    // A compile with five errors also gives 5, hence the test of isCompiled.
    if (isCompiled && result == argumentsMissing)
        Printf(ConsoleText::error, "%s: %s needs arguments, so it can't be run by itself\r\n",
               ShownName(source).c_str(), procedure.c_str());
    int16_t code = firstCompileError ? firstCompileError : result;
    if (result == ORX_NOT_HANDLED) {
        code = runs.LastRunError();
        if (0 < code && code <= lastOfLanguage) return code;
    }
    // A copy, as the callback gets a pointer that it could write through.
    int16_t told = code;
    if (start.notify) start.notify(0, ORXI_SCRIPT_ERROR, &told);
    // The caller takes numbers from 1 to 999 for run-time errors, so other errors in that range
    // are hidden from it. For a compile error 13 the application is told 13, but the caller gets
    // -1. An error 2012 is returned as it is.
    return 0 <= code && code <= lastOfLanguage ? failed : code;
}

int orxiEnvironment::Notify(HostNotice& notice) {
    if (notice.event == HostEvent::compileFailed && !errors.Messages().empty())
        firstCompileError = errors.Messages().front().code;
    return 0;
}

void orxiEnvironment::HandleEvents() {
    if (host.handleEvents) host.handleEvents();
}

// ---- Texts

void orxiEnvironment::ShowConsoleText(ConsoleText kind, std::string_view text) {
    if (kind == ConsoleText::progress) return;
    bool isOutput = kind == ConsoleText::output;
    if (host.print) {
        host.print(isOutput ? ORXI_OUTPUT : ORXI_ERRORS, text.data(), static_cast<uint32_t>(text.size()));
        return;
    }
    std::string shown = platform::toUtf8(text);
    if (shown.ends_with("\r\n")) shown.replace(shown.size() - 2, 2, "\n");
    (isOutput ? std::cout : std::cerr) << shown;
}

std::string orxiEnvironment::ShownName(const std::string& path) {
    return host.scriptName && path == outermostScript ? host.scriptName : path;
}

// ---- Editing

int16_t orxiEnvironment::EditScript(const char* source) {
    constexpr int16_t noEditor = -1;
    return host.edit ? host.edit(&start, source) : noEditor;
}

int16_t orxiEnvironment::ShowProcedure(const char* name) {
    constexpr int16_t noEditor = -1;
    return host.showProcedure ? host.showProcedure(name) : noEditor;
}

// Without the function the answer is the same as at the end of the program, so callers don't go on
// waiting.
bool orxiEnvironment::WaitForHost() {
    return host.waitForEvent && host.waitForEvent();
}
