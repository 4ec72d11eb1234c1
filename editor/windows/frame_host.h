#pragma once

#include <memory>

#include "editor/windows/break_key.h"
#include "runner/engine_host.h"
#include "runner/object_model.h"

class MainFrame;

// The engine host of the main window. A run takes place inside the command that started it, so windows may
// open and close meanwhile.
class FrameHost : public EngineHost {
public:
    explicit FrameHost(MainFrame& mainFrame);

    void AllowWindows();  // to macros

    void HandleEvents() override;
    void WaitForEvent(int milliseconds) override;

    std::vector<EditedMacro*> OpenMacros() override;
    EditedMacro* GetActiveDocument() override;
    EditedMacro* OpenSourceWindow(const std::string& path) override;
    void ShowEditors(bool shown) override;

    void ShowConsoleText(ConsoleText kind, std::string_view text) override;
    void ShowStatus(std::string_view text) override;
    void ShowRunState(std::string_view name) override;
    void ShowMessage(const std::string& text) override;
    void Beep() override;

    void UpdateUI() override;
    void ShowCallStack(const std::vector<std::string>& calls) override;
    void ShowMainWindow() override;
    void HideMacroDialog(ORX_WINDOW window) override;
    bool TakeBreakKey() override;
    void OnIdleState() override;

    // Gives macros a document, as reporter gives it to its scripts. Without one, only scripts have the object
    // model, and open or create documents themselves. False: the console shows the reason.
    bool UseDocument(const std::string& document);
    void BeforeCompile(const std::string& path) override;
    int Notify(HostNotice& notice) override;
    void BeforeRun(const std::string& path) override;
    void BeforeEngineCall() override;

    std::string SourceExtension() override;

    std::string GetAppName() override { return "quillon"; }
    ORX_WINDOW GetParentWindowHandle() override;

private:
    MainFrame& frame;
    BreakKey breakKey;
    std::unique_ptr<ObjectModel> objects;  // null until a macro needs them
    bool hasDocument = false;
    bool usesDocuments = false;  // true if the last compiled macro does
};
