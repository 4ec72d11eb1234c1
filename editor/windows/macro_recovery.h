#pragma once

#include <QTimer>
#include <string>
#include <vector>

#include "editor/documents/macro_document.h"
#include "windows/recovery_copy.h"

class MainFrame;

// Keeps a copy of a macro while it has changes that aren't saved, a moment after each of them.
class MacroRecovery {
public:
    MacroRecovery(MainFrame& mainFrame, const MacroDocument& copiedDocument);
    ~MacroRecovery();

    void UpdateSoon();
    void Update();                              // does nothing while nothing has changed
    void GoOnWith(RecoveryCopy recovered);      // which has the macro as it is
    void KeepDrawn(const std::string& dialog);  // as if the macro had it already; empty: it has

private:
    void Write();

    MainFrame& frame;
    const MacroDocument& document;
    RecoveryCopy copy;
    std::string drawnDialog;
    QTimer timer;  // runs while the text is newer than the copy
};

struct LostMacro {
    RecoveryCopy copy;
    UnsavedMacro macro;
};
std::vector<LostMacro> findLostMacros();
