#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runner/macro_source.h"

// Events that Notify tells the program, and the effect of its result. 0 always means to go on.
enum class HostEvent {
    textShown,        // text: a line of the console or the status bar
    runStateChanged,  // text: the new state's name
    chooseOptions,    // text: the source. 1: compile with the options put into `options`
    beforeCompile,    // text: the source. Any other answer is the compile's result, and nothing is compiled
    afterCompile,     // text: the source
    compileFailed,    // text: the source. 1: print no summary
    statement,        // code: 0, or a breakpoint. The result is a StatementAnswer
    runTimeError,     // code: the error that would end the run. The result is a StatementAnswer
    beforeCall,       // text: the macro; procedure, thread. 1: skip the call
    afterCall,        // the same
};

enum StatementAnswer { haltMacro = 1, runOn = 2, answerWithCode = 3 };

struct HostNotice {
    HostEvent event;
    std::string_view text = {};
    std::string_view procedure = {};
    ORX_DATATYPE options = ORX_DATATYPE_VOID;
    ORX_ERROR code = 0;
    orxThread* thread = nullptr;
    orxContext* context = nullptr;
};

enum class ConsoleText { output, error, progress };  // of the macro, errors, and what the host does

// What a host needs from the program around it. The defaults suit a program without windows. Texts are in
// code page 1252, and lines end with "\r\n".
class HostSurroundings {
public:
    virtual ~HostSurroundings() = default;

    // The event loop of the program while a macro runs or is paused. Both may run any command, so that a
    // document may be closed when they return. WaitForEvent returns after an event, or when the time is over.
    static constexpr int forever = -1;
    virtual void HandleEvents() {}
    virtual void WaitForEvent(int /*milliseconds*/ = forever) {}
    virtual int Notify(HostNotice&) { return 0; }

    // Editors
    virtual std::vector<EditedMacro*> OpenMacros() { return {}; }  // the window in front first
    virtual EditedMacro* GetActiveDocument() { return nullptr; }
    virtual EditedMacro* OpenSourceWindow(const std::string& /*path*/) { return nullptr; }
    virtual void ShowEditors(bool /*shown*/) {}

    // Texts. A piece of console text begins where the last one ended, and may be a part of a line.
    virtual void ShowConsoleText(ConsoleText, std::string_view) {}
    virtual void ShowStatus(std::string_view) {}
    virtual void ShowRunState(std::string_view) {}
    virtual std::string ShownName(const std::string& path) { return path; }  // of a source, in messages
    virtual void ShowMessage(const std::string& /*text*/) {}                 // waits until it was read
    virtual void Beep() {}

    // The debugger's windows
    virtual void UpdateUI() {}  // commands may have become possible or impossible; called often
    virtual void ShowCallStack(const std::vector<std::string>& /*calls*/) {}  // the innermost first
    virtual void ShowMainWindow() {}
    virtual void HideMacroDialog(ORX_WINDOW) {}    // until the macro waits for its user
    virtual bool TakeBreakKey() { return false; }  // Ctrl+Break, in a dialog of the macro
    virtual void OnIdleState() {}                  // the last run or compile has ended

    // Settings
    virtual std::string GetAppName() { return "orx"; }
    virtual ORX_WINDOW GetParentWindowHandle() { return 0; }
    virtual std::string GetBinaryPath() { return ""; }  // folders of modules and of sources; empty: none
    virtual std::string GetSourcePath() { return ""; }
    virtual std::string SourceExtension() { return ".orx"; }
    virtual bool MayChangeDirectory() { return true; }  // to the folder of a macro that is compiled or run

    // For other programs that embed the host: the suite's own leave all of these as they are.
    virtual bool OpenFilesOnDemand() { return true; }  // for errors, and use the window that shows a file
    virtual int16_t GetInstanceLongCount() { return 0; }
    virtual int16_t GetThreadLongCount() { return 0; }
    virtual bool MayRun() { return true; }
    virtual int16_t GetCallbackInterval() { return 100; }  // milliseconds between looks at the events
    virtual bool UnloadModulesAfterRun() { return true; }
    virtual void* GetRunClientData(const std::string& /*path*/) { return nullptr; }  // the macro's object
    virtual void BeforeCompile(const std::string& /*path*/) {}  // of a macro that is saved by then
    virtual void BeforeRun(const std::string& /*path*/) {}      // of a macro that no other one runs
    virtual void BeforeEngineCall() {}                          // a compile or a run
    virtual void AfterEngineCall() {}
};
