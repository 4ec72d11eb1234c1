/*
 * Ties an engine instance to its host, keeps the run state that the user sees, and passes texts to
 * the console, the status line and the log. The engine's callbacks are static and get only a
 * context; they find the host through a pointer stored in the instance. StartEngineInstance has to
 * come before anything that uses the instance. Changes of the run state go through SetRunState,
 * which brings editors, variables and listeners into line with it.
 */
#include "runner/engine_host.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <utility>

#include "platform/spelled_names.h"
#include "platform/text.h"
#include "runner/variables_model.h"

// The index of the instance value that points to the host.
static constexpr int16_t hostLong = -1;

EngineHost::~EngineHost() {
    EndEngineInstance();
}

bool EngineHost::StartEngineInstance() {
    if (OrxInitiateEx(&instance, GetParentWindowHandle(), GetInstanceLongCount())) {
        instance = nullptr;
        return false;
    }
    // Has to precede the registration of callbacks, which find the host by this value.
    OrxSetObjLong(instance, hostLong, reinterpret_cast<ORX_LONG>(this));
    const ORX_CALLBACK callbacks[] = {{ORX_CALLBACK_MODULE_LOADED, EngineEventCallback},
                                      {ORX_CALLBACK_MODULE_UNLOADING, EngineEventCallback}};
    OrxRegisterCallbacks(instance, std::size(callbacks), callbacks);
    OrxSetInstanceFlags(instance, ORX_INSTANCE_EMPTY_TEXT | ORX_INSTANCE_TIMED_IN_DIALOGS |
                                      ORX_INSTANCE_LINE_ENDS | ORX_INSTANCE_RESET_SQL);
    // From here on a failure leaves the instance in place, for EndEngineInstance to terminate.
    if (compiler.ServeEngine()) return false;
    std::string modulePath = GetBinaryPath(), sourcePath = GetSourcePath();
    if (!modulePath.empty() && OrxSetBinaryPath(instance, modulePath.c_str())) return false;
    return sourcePath.empty() || OrxSetSourcePath(instance, sourcePath.c_str()) == 0;
}

ORX_ERROR EngineHost::EndEngineInstance() {
    if (!instance) return 0;
    ORX_ERROR refusal = OrxTerminate(instance);
    // After a refusal the instance is still alive, so the pointer is kept and the call can be
    // repeated.
    if (refusal) return refusal;
    instance = nullptr;
    inputReply = {};  // went with the instance
    return 0;
}

EngineHost* EngineHost::HostFromInstance(orxInstance* asked) {
    ORX_LONG host = 0;
    // Null asks for the engine's current instance.
    if (!asked && OrxGetCurrentInstance(&asked)) return nullptr;
    if (!asked || OrxGetObjLong(asked, hostLong, &host)) return nullptr;
    return reinterpret_cast<EngineHost*>(host);
}

EngineHost* EngineHost::HostFromContext(orxContext* context) {
    orxInstance* caller = nullptr;
    return OrxContext(context, ORX_CONTEXT_INSTANCE, &caller) ? nullptr : HostFromInstance(caller);
}

int16_t EngineHost::EngineEventCallback(int32_t kind, orxContext* context) {
    EngineHost* host = HostFromContext(context);
    ORX_MODULE module = 0;
    if (!host || OrxContext(context, ORX_CONTEXT_MODULE, &module)) return 0;
    bool isLoaded = kind == ORX_CALLBACK_MODULE_LOADED;
    if (!isLoaded) {
        // What is stored under the module's handle has to go while the module is being unloaded,
        // or it would outlive it.
        if (host->variables) host->variables->ForgetModule(module);
        host->procedureCaches.ForgetModule(module);
    }
    host->breakpoints.ModuleLoadChanged(isLoaded, module);
    return 0;
}

// ---- The state that the user sees

void EngineHost::SetRunState(RunState state) {
    if (std::exchange(runState, state) != state) UpdateUI();
    // Requests last only until the macro answers. Editors and the state's name stay as they are
    // until then.
    if (state == RunState::haltRequested || state == RunState::pauseRequested) return;

    if (state == RunState::editing) errors.ClearErrorList();
    if (state == RunState::running) {
        ShowEditors(false);
        SetEditorsEditable(false);
    } else {
        // Sources can be edited only while no macro runs or is paused.
        SetEditorsEditable(isIdleState(state));
        ShowEditors(true);
    }
    if (isIdleState(state)) {
        OnIdleState();
        calls.Forget();
        RefreshVariables();
    }
    TellRunState();
}

void EngineHost::TellRunState() {
    std::string_view name = "DEBUGGING";
    if (runState == RunState::editing) name = "EDITING";
    if (runState == RunState::error) name = "ERROR";
    if (runState == RunState::running) name = "RUNNING";
    // Paused, stepping and animating share one name, so going from a pause to a step tells
    // listeners nothing, while going from a pause to running does.
    if (std::exchange(shownRunState, name) == name) return;
    ShowRunState(name);
    HostNotice notice{HostEvent::runStateChanged, name};
    Notify(notice);
}

void EngineHost::SetEditorsEditable(bool editable) {
    if (editable == editorsEditable) return;
    editorsEditable = editable;
    for (EditedMacro* macro : OpenMacros()) breakpoints.SetDocumentEditable(*macro, editable);
}

void EngineHost::RefreshVariables() {
    if (variables) variables->Refresh();
}

// ---- Texts

static std::string formatted(const char* format, va_list arguments) {
    va_list again;
    // The first vsnprintf uses up the arguments, so the second needs a copy. The first only
    // measures: "%d" with 125 gives 3, and the second writes 3 characters and the closing null.
    va_copy(again, arguments);
    std::string text(std::vsnprintf(nullptr, 0, format, arguments), '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    return text;
}

void EngineHost::PrintLine(ConsoleText kind, std::string_view text) {
    if (kind == ConsoleText::output)
        hasOpenLine = !text.ends_with('\n');
    else
        EndOpenLine();
    ShowText(kind, text);
    TellStatus(text);
}

void EngineHost::EndOpenLine() {
    if (std::exchange(hasOpenLine, false)) ShowText(ConsoleText::output, "\r\n");
}

void EngineHost::ShowText(ConsoleText kind, std::string_view text) {
    if (logsToFile) Log(platform::readableName(text));
    ShowConsoleText(kind, text);
}

void EngineHost::Log(std::string_view text) {
    std::error_code ignored;
    if (!hasLog) std::filesystem::remove(logPath, ignored);
    // The log of an earlier session is removed at the first text only; later ones are appended.
    hasLog = true;
    std::ofstream(logPath, std::ios::app) << text;
}

void EngineHost::Printf(ConsoleText kind, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    PrintLine(kind, formatted(format, arguments));
    va_end(arguments);
}

void EngineHost::StatusPrintf(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    TellStatus(formatted(format, arguments));
    va_end(arguments);
}

void EngineHost::TellStatus(std::string_view text) {
    // Cuts the text at its last carriage return, so "Done.\r\n" becomes "Done."; without one,
    // rfind gives npos and the whole text stays.
    std::string_view line = text.substr(0, text.rfind('\r'));
    ShowStatus(line);
    HostNotice notice{HostEvent::textShown, line};
    Notify(notice);
}

void EngineHost::WarnBeep(const std::string& text) {
    Beep();
    if (!text.empty()) TellStatus(text);
}

ORX_ERROR EngineHost::UserIoCallback(const ORX_DESCR* text, ORX_DESCR* reply, orxContext* context) {
    EngineHost* host = HostFromContext(context);
    if (!host) return 0;
    // The engine uses one callback for both directions: with a reply to fill it asks for input,
    // without one it prints.
    if (reply) {
        *reply = host->AskForInput(text, context);
        return 0;
    }
    std::string line;
    if (text && text->data) line.assign(text->data, text->length);
    if (line.ends_with('\0')) line.pop_back();
    // Nulls inside the text would cut it short where it is taken as a C string. One at the end is
    // dropped above, so "ab\0cd\0" is shown as "ab cd".
    std::ranges::replace(line, '\0', ' ');
    if (!line.empty()) host->PrintLine(ConsoleText::output, line);
    return 0;
}

ORX_DESCR EngineHost::AskForInput(const ORX_DESCR* prompt, orxContext* context) {
    // The host keeps the reply that it hands out, and frees it when the next one is asked for.
    OrxFreeDescr(&inputReply);
    std::string_view question = prompt && prompt->data ? std::string_view(prompt->data, prompt->length) : "";
    // The length 3 is needed, as the null belongs to the set. A prompt such as "? ", or an empty
    // one, tells the user nothing and gives way to the explanation.
    bool saysNothing = question.find_first_not_of(std::string_view("? \0", 3)) == std::string_view::npos;
    orxThread* thread = nullptr;
    OrxContext(context, ORX_CONTEXT_THREAD, &thread);
    ORX_DESCR explanation = OrxCreateSzDescr(thread, "The macro reads a line from the console:");
    inputReply =
        OrxInputBoxCtx(context, saysNothing ? &explanation : prompt, nullptr, nullptr, nullptr, nullptr, 0);
    OrxFreeDescr(&explanation);
    return inputReply;
}

std::string EngineHost::InstanceErrorText(ORX_ERROR code) const {
    // Starts empty, so that the result is an empty string if the engine writes nothing.
    char text[1024] = "";
    OrxGetInstanceError(instance, &code, text, sizeof text);
    return text;
}
