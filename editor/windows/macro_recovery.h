#pragma once

#include <QTimer>
#include <string>
#include <vector>

#include "editor/documents/macro_document.h"
#include "windows/recovery_copy.h"

class MainFrame;

// Keeps a copy of a macro with unsaved changes, updated a moment after each change.
class MacroRecovery {
public:
    MacroRecovery(MainFrame& mainFrame, const MacroDocument& copiedDocument);
    ~MacroRecovery();

    void UpdateSoon();
    void Update();                              // now, if the copy is outdated
    void GoOnWith(RecoveryCopy recovered);      // continues a copy that has the macro as it is
    void KeepDrawn(const std::string& dialog);  // adds a dialog that is still being drawn; empty: none

private:
    void Write();

    MainFrame& frame;
    const MacroDocument& document;
    RecoveryCopy copy;
    std::string drawnDialog;
    QTimer timer;  // runs while the copy is outdated
};

struct LostMacro {
    RecoveryCopy copy;
    UnsavedMacro macro;
};
std::vector<LostMacro> findLostMacros();
