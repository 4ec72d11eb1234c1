#pragma once

#include <QTimer>
#include <optional>
#include <set>
#include <string>

#include "editor/documents/drawn_dialog.h"
#include "editor/documents/macro_document.h"
#include "editor/text/known_lines.h"
#include "windows/recovery_files.h"

class MainFrame;

// Keeps a copy of a macro while its file doesn't have the text, and of its former texts. Only a program that
// ends by force leaves them behind.
class MacroRecovery {
public:
    MacroRecovery(MainFrame& mainFrame, const MacroDocument& copiedDocument);
    ~MacroRecovery();

    void UpdateSoon();
    void Update();  // does nothing while nothing has changed
    void UpdateNow();
    // Which the macro no longer has, among what the user has discarded. False: there is no room for them.
    bool KeepFormerTexts();
    void GoOnWith(RecoveryFile copy);           // which has the macro as it is
    void LeaveForLater();                       // the copy stays for the next start, when the window is gone
    void KeepDrawn(const DrawnDialog& dialog);  // as if the macro had it already

private:
    void Write(bool waitsForDisk);
    UnsavedMacro Unsaved() const;
    std::vector<std::string> FormerContents(KnownLines& known) const;  // which aren't kept yet
    void WriteFormerTexts();

    MainFrame& frame;
    const MacroDocument& document;
    std::optional<RecoveryFile> file, formerFile;
    std::size_t lettersTaken = 0;  // when the former texts were last written
    KnownLines discardedLines;     // among what the user has discarded
    std::set<std::string> kept;    // likewise: their lines may all be known
    DrawnDialog drawn;
    bool isLeft = false;
    QTimer timer;  // runs while the text is newer than the copy
};

struct LostMacro {
    RecoveryFile copy;
    UnsavedMacro macro;
};
std::vector<LostMacro> findLostMacros();
// What the dialog editor has kept since the macro editor ended goes into the macro that has the dialog as it
// was then, else into a new one.
void putLostDialogs(const MainFrame& frame);
std::vector<LostMacro> makeMacrosOfLostDialogs();
// What the user discards stays for some days, in a file that can be opened. False: there is no room for it.
bool keepDiscarded(MainFrame& frame, const UnsavedMacro& macro);
void keepLostFormerTexts(MainFrame& frame);       // among what the user has discarded
void forgetLostDialog(const std::string& block);  // of a dialog editor that was killed: a macro has it

QString folderOfFormerMacros();
std::optional<QString> formerPathOf(const QString& discarded);  // nothing: the file isn't one of those
