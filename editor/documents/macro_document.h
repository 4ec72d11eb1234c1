#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "editor/documents/document_window.h"
#include "editor/text/editable_text.h"
#include "platform/text.h"
#include "runner/engine_host.h"

class KnownLines;

// What is lost of a macro when the program ends by force.
struct UnsavedMacro {
    std::string path;
    bool isUntitled = true;
    std::uint32_t checksum = 0;    // of the file before the changes
    bool lacksCharacters = false;  // of that file
    std::string contents;          // with the changes, as the file would get them
    std::string dialog = {};       // which was being drawn, and is among them
};

// The macro of one editor window: where its text is kept, and whether it was changed.
class MacroDocument : public EditedMacro {
public:
    // Text and window belong to the editor window, which gives a new macro its name.
    MacroDocument(EngineHost& engineHost, EditableText& shownText, DocumentWindow& editorWindow,
                  std::string untitledName = "");

    bool LoadMacroFile(const std::string& file);    // false: told the user why not
    void LeaveFile(const std::string& formerPath);  // it becomes a new macro, to be saved there
    void FollowFile();           // which another program may have changed; what was changed here stays
    SaveResult Save() override;  // when there is something to save, as before each run
    void SaveCommand();          // the user wants the file to be as the text is
    SaveResult SaveAs();
    bool QueryClose();  // whether the window may close; asks about changes
    void OnClose();     // the window goes
    void OnTextChanged();
    UnsavedMacro Unsaved() const;
    // What the file had when it was opened, the text before Undo last went back several steps, and what had
    // lines that were taken out here: each unless the text has it. Afterwards the lines are known.
    std::vector<std::string> FormerContents(KnownLines& known) const;
    void Recover(const UnsavedMacro& lost);        // in a new window
    bool ReplacesWorkOfOthers() const;             // whether saving would do so
    void NoteReplacedWork() { checksum.reset(); }  // of others, which the file has and the text has no more

    const EditableText& Text() const { return text; }
    std::string FileContents(const TextLines& lines) const;  // as the macro's file would have them

    std::string GetPath() const override { return path; }
    const std::string& PathToSave() const { return isUntitled ? proposedPath : path; }
    bool IsModified() const override { return isModified; }
    bool IsInFile() const;  // the text: another program may have taken it out since it was saved
    bool IsUntitled() const override { return isUntitled; }

    bool HasMain() const override;
    int CaretLine() const override { return static_cast<int>(text.Caret().line) + 1; }
    int StatementLine() const override;
    void SetCaretLine(int line) override;
    void ShowLine(int line) override;
    void MarkPause(int line, const std::string& procedure) override;
    void BringToTop() override { window.BringToTop(); }
    void SetReadOnly(bool readOnly) override;

    std::vector<int> BreakpointMarks() const override;
    void MarkBreakpoint(int line, bool marked) override;
    void MarkError(int line, std::uint32_t number) override;
    int LineOfError(std::uint32_t number) const override;
    void ClearErrorMarks() override;

private:
    void SetPath(const std::string& file);
    void SetModified(bool modified);  // whatever is undone or done again
    void ShowModified(bool modified);
    std::string TextOf(const std::string& contents);  // as it is read now
    void ChooseTabs(const std::string& written);      // which the text keeps
    void KnowTabs(const std::string& written);
    bool IsWrittenAs(const std::string& contents, const TextLines& lines) const;
    void NoteLosses(const std::string& contents);  // which saving would bring, of what was just read
    void Take(const std::string& contents);
    void BeginWith(const TextLines& lines);
    void Follow(const std::string& contents);
    void TellOfOthers(std::uint32_t present);  // who have changed the file, as this checksum says
    TextLines LinesOf(const std::string& written) const;
    void ContinueFrom(const TextLines& former);
    TextLines SavedLines() const;  // of the file as it is now
    ReplacedLines WorkOfOthers() const;
    bool MayReplaceWorkOfOthers();
    void NoteKeptElsewhere();
    void NoteTidiedUp();
    void NoteKnowinglyGone(const std::vector<std::string>& former);
    double ShareLost(const TextLines& former, const KnownLines& known) const;
    std::string LinesLostUnnoticed() const;
    std::string FileContents() const { return FileContents(text.Lines()); }
    bool IsUnchangedByOthers() const;  // the file
    bool IsFileUnreadable() const;
    bool HasRunSaved() const;
    void OfferFormerFile(const std::string& file, const std::string& former);
    bool ChooseSaveName();
    bool WriteMacroFile();
    void ForgetErrors();
    void ChangeMarks(int line, std::uint8_t removed, std::uint8_t added);

    EngineHost& host;
    EditableText& text;
    DocumentWindow& window;
    std::string path;          // of an untitled macro its name alone
    std::string proposedPath;  // of an untitled macro
    platform::TextEncoding encoding = platform::TextEncoding::codePage1252;  // of the file
    std::string_view lineEnd = "\r\n";                                       // likewise
    std::optional<std::uint32_t> checksum;  // of the file as it was read or written here
    bool isGone = false;                    // the file, or its text: another one there isn't followed
    bool toldOfUndo = false;                // which brings back what the file was before
    std::optional<std::uint32_t> toldOf;    // of the file as others have changed it
    bool lacksCharacters = false;           // of the file, as macros can't hold them
    // Such a file, and the same with ? for them: a text that stays as it is keeps them.
    std::string readContents, shownContents;
    std::vector<std::string> savedHere;  // lines of the text when this window last saved it
    // Lines of the file that have tabs, by what is shown of them.
    std::unordered_map<std::string, std::string> tabbedLines;
    bool isWrittenAsRead = true;     // nothing of the file goes where nobody has changed it
    TextLines openedLines;           // which the file had when it was opened, named or followed
    bool hasReplacedOpened = false;  // this window has saved the file since
    TextLines knownLines;  // which the file had then, or when it was saved because the user wanted it
    KnownLines notMissed;  // lines that went, but not by a slip of the hand
    TextRange shownLine;   // which was selected to show it
    bool isModified = false;
    bool isUntitled = true;
    bool hasErrorMarks = false;
};
