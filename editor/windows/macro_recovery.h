#pragma once

#include <QTimer>
#include <optional>

#include "editor/documents/macro_document.h"
#include "windows/recovery_files.h"

class MainFrame;

// Keeps a copy of a macro while it has changes that aren't saved. Only a program that ends by force leaves it
// behind.
class MacroRecovery {
public:
    MacroRecovery(MainFrame& mainFrame, const MacroDocument& copiedDocument);
    ~MacroRecovery();

    void UpdateSoon();
    void Update();            // does nothing while nothing has changed
    void KeepFormer() const;  // what only Undo and Redo still have, as they go with the window
    void Remove();
    void GoOnWith(RecoveryFile copy) { file = std::move(copy); }  // which the macro was recovered from

private:
    void Write();

    MainFrame& frame;
    const MacroDocument& document;
    std::optional<RecoveryFile> file;
    QTimer timer;  // runs while the text is newer than the copy
};

struct LostMacro {
    RecoveryFile copy;
    UnsavedMacro macro;
};
std::vector<LostMacro> findLostMacros();
// What the user discards stays for some days, in a file that can be opened. False: there is no room for it.
bool keepDiscarded(MainFrame& frame, const UnsavedMacro& macro);
