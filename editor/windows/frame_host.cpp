/*
 * Connects the macro engine with the main window: most methods turn engine text into Qt text and
 * hand it to the frame or its bars. While a macro runs, the engine calls back into HandleEvents,
 * WaitForEvent or the replaced dispatch function, which keep the windows alive and notice the
 * break key. The object model for documents is loaded on first need. BeforeCompile decides whether
 * the macro may see it, and Notify, SourceExtension and BeforeRun rely on that decision.
 */
#include "editor/windows/frame_host.h"

#include <QApplication>
#include <QTimer>

#include "editor/windows/main_frame.h"
#include "platform/libraries.h"
#include "platform/vector_registers.h"
#include "runner/macro_file.h"
#include "runner/scripts.h"
#include "windows/dialogs/macro_dialog.h"
#include "windows/engine_text.h"
#include "windows/library.h"
#include "windows/screen_room.h"
#include "windows/window_numbers.h"

FrameHost::FrameHost(MainFrame& mainFrame) : frame(mainFrame), breakKey(mainFrame) {
    breakKey.Listen();
}

// Handles events while a macro waits, so that all windows work and the macro can be halted.
static int16_t handleEventsMeanwhile(orxInstance* instance) {
    EngineHost* host = EngineHost::HostFromInstance(instance);
    if (host && host->TakeBreakKey()) host->debugger.PauseOrHalt();
    // Goes on to the library's own table, not to the copy that was given to the instance, which
    // would lead back here without end.
    return OrxWindowLibrary()->desktop->dispatch(instance);
}

void FrameHost::AllowWindows() {
    MacroDialog::LetOwnersWork();  // to stop a macro between its dialogs
    OrxAllowWindows(Instance());
    // Works on a copy, so that only this instance gets the other dispatch function and the rest of
    // the table stays as the library has it.
    ORX_DESKTOP desktop = *OrxWindowLibrary()->desktop;
    desktop.dispatch = handleEventsMeanwhile;
    OrxSetDesktop(Instance(), &desktop, sizeof desktop);
}

void FrameHost::HandleEvents() {
    constexpr int longestTurn = 5;  // milliseconds
    // Returns as soon as no events are left, or after the time limit if they keep coming, so that
    // a macro which calls this often still gets on.
    QApplication::processEvents(QEventLoop::AllEvents, longestTurn);
    platform::releaseVectorRegisters();
}

void FrameHost::WaitForEvent(int milliseconds) {
    QTimer alarm;
    // The alarm needs no slot: its timeout is itself an event, which ends the wait below. Without
    // it, only another event does.
    if (milliseconds != forever) alarm.start(milliseconds);
    QApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

std::vector<EditedMacro*> FrameHost::OpenMacros() {
    std::vector<EditedMacro*> macros;
    for (MacroWindow* window : frame.Editors()) macros.push_back(&window->Document());
    return macros;
}

EditedMacro* FrameHost::GetActiveDocument() {
    // Null if no window is active or if the active one is of another kind, such as the console.
    auto* window = dynamic_cast<MacroWindow*>(frame.ActiveWindow());
    return window ? &window->Document() : nullptr;
}

EditedMacro* FrameHost::OpenSourceWindow(const std::string& path) {
    MacroWindow* window = frame.OpenEditor(path);
    return window ? &window->Document() : nullptr;
}

void FrameHost::ShowEditors(bool shown) {
    frame.ShowEditors(shown);
}

void FrameHost::ShowConsoleText(ConsoleText, std::string_view text) {
    if (ConsoleWindow* console = frame.Console()) console->Append(text);
}

void FrameHost::ShowStatus(std::string_view text) {
    frame.Bars().ShowPrompt(fromEngineText(text));
}

void FrameHost::ShowRunState(std::string_view name) {
    frame.Bars().ShowRunState(fromEngineText(name));
}

void FrameHost::ShowMessage(const std::string& text) {
    frame.Ask().ShowMessage(fromEngineText(text));
}

void FrameHost::Beep() {
    QApplication::beep();
}

void FrameHost::UpdateUI() {
    frame.UpdateCommands();
}

void FrameHost::ShowCallStack(const std::vector<std::string>& calls) {
    QStringList names;
    for (const std::string& call : calls) names << fromEngineText(call);
    frame.Bars().ShowCallStack(names);
}

void FrameHost::ShowMainWindow() {
    restoreMinimized(frame);
    frame.raise();
    frame.activateWindow();
}

void FrameHost::HideMacroDialog(ORX_WINDOW window) {
    // Numbers that belong to no window, or to a window other than a macro's dialog, are ignored.
    if (auto* dialog = qobject_cast<MacroDialog*>(windowWithNumber(window))) dialog->SetAside();
}

bool FrameHost::TakeBreakKey() {
    // While the function of a dialog runs, events are only handled here.
    if (GetRunState() != RunState::paused && !MacroDialog::Opened().empty()) {
        breakKey.Listen();
        HandleEvents();
    }
    return breakKey.Take();
}

void FrameHost::OnIdleState() {
    // The result is dropped on purpose: a key pressed as the run ended is not meant for the next
    // run.
    breakKey.Take();
    frame.ReloadChangedFiles();
    frame.ReturnToMacro();
    frame.CloseIfAsked();
}

// Looks for the library in the folder of the engine, which is found by the address of one of its
// functions. A library that is missing and one without the expected function end in the same
// message.
bool FrameHost::UseDocument(const std::string& document) {
    std::string library =
        platform::libraryFolderOf(reinterpret_cast<platform::Function>(&OrxTerminate)) + "/libRunnel.so";
    void* agent = platform::openLibrary(library);
    auto open =
        agent ? reinterpret_cast<OpenObjectModelFunction>(platform::findFunction(agent, "OpenObjectModel"))
              : nullptr;
    if (!open) {
        PrintLine(ConsoleText::error,
                  "Macros can't use documents here: " + library + " can't be loaded.\r\n");
        return false;
    }
    // These functions hold this host, which owns the object model in turn and so outlives it.
    ObjectModelHost host{
        Instance(), [this](const std::string& text) { PrintLine(ConsoleText::output, text); },
        [this](const std::string& text) { PrintLine(ConsoleText::error, text); }, [this] { runs.HaltAll(); }};
    // The new object model is opened before reset deletes the former one.
    objects.reset(open(host, document.c_str()));
    // An empty name gives an object model without a document, as BeforeCompile asks for it. Then
    // hasDocument stays false, and macros other than scripts still don't see the names.
    hasDocument = objects && !document.empty();
    return objects != nullptr;
}

// Only scripts see the names of the object model. In other macros, these are free.
void FrameHost::BeforeCompile(const std::string& path) {
    // A macro compiled during a run or pause must not change what the running one may use.
    if (!isIdleState(GetRunState())) return;
    usesDocuments = hasDocument || isScript(path);
    if (usesDocuments && !objects) UseDocument("");
    if (objects) objects->ShareObjects(usesDocuments);
}

// Explains the errors when a script was saved as another kind of macro.
int FrameHost::Notify(HostNotice& notice) {
    // When documents were in use, the names were known, so the errors must have another cause and
    // need no hint.
    const bool hasFailed = notice.event == HostEvent::compileFailed && !usesDocuments;
    if (hasFailed && namesDocuments(readMacroFile(*this, std::string(notice.text)).value_or("")))
        PrintLine(ConsoleText::error,
                  "Only scripts know documents: save this macro under a name that ends with .spt.\r\n");
    return 0;
}

// A new macro is a script only while there is a document or a script runs.
std::string FrameHost::SourceExtension() {
    // The run state counts because usesDocuments keeps its value after a script has ended. Once
    // idle without a document, the extension is .orx again.
    return hasDocument || (usesDocuments && !isIdleState(GetRunState())) ? ".spt" : ".orx";
}

// A macro can crash the program, for example by a wrong Declare.
void FrameHost::BeforeEngineCall() {
    frame.KeepRecoveryCopies();
}

void FrameHost::BeforeRun(const std::string& path) {
    if (usesDocuments && objects) objects->BeforeRun(platform::nativePath(folderOf(path)).value_or(""));
}

ORX_WINDOW FrameHost::GetParentWindowHandle() {
    return numberOfWindow(frame);
}
