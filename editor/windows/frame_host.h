#pragma once

#include <memory>

#include "editor/windows/break_key.h"
#include "runner/engine_host.h"
#include "runner/object_model.h"

class MainFrame;

// The engine host of the main window: answers with the windows that are open in it. A run happens inside the
// command that started it, so windows may come and go while it lasts.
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

    // Macros see the document as scripts of reporter do. Without one, scripts alone have its objects, and
    // open or make documents themselves. False: the console tells why not.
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
    std::unique_ptr<ObjectModel> objects;  // null: no macro has needed them so far
    bool hasDocument = false;
    bool usesDocuments = false;  // what was compiled last
};
