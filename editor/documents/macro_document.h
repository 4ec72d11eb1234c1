#pragma once

#include <string>
#include <vector>

#include "editor/documents/document_window.h"
#include "editor/text/editable_text.h"
#include "platform/text.h"
#include "runner/engine_host.h"

// What is lost of a macro when the program ends by force.
struct UnsavedMacro {
    std::string path;
    bool isUntitled = true;
    std::string fileContents;  // before the changes
    std::string contents;      // with them, as the file would get them
};

// The macro of one editor window: where its text is kept, and whether it was changed.
class MacroDocument : public EditedMacro {
public:
    // Text and window belong to the editor window, which gives a new macro its name.
    MacroDocument(EngineHost& engineHost, EditableText& shownText, DocumentWindow& editorWindow,
                  std::string untitledName = "");

    bool LoadMacroFile(const std::string& file);  // false: told the user why not
    void FollowFile();           // which another program may have changed; what was changed here stays
    SaveResult Save() override;  // when there is something to save
    SaveResult SaveAs();
    bool QueryClose();  // whether the window may close; asks about changes
    void OnClose();     // the window goes
    void OnTextChanged();

    // With a dialog as it is being drawn, unless that is empty.
    UnsavedMacro Unsaved(const std::string& drawnDialog = "") const;
    void Recover(const UnsavedMacro& lost);  // in a new window

    std::string GetPath() const override { return path; }
    bool IsModified() const override { return isModified; }
    bool IsUntitled() const override { return isUntitled; }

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
    void ShowModified();
    std::string TextOf(const std::string& contents);  // as it is read now
    void Take(const std::string& contents);
    void KnowFile(const std::string& contents);
    bool ChooseSaveName();
    std::string FileContents() const;
    std::string FileContents(const TextLines& lines) const;
    bool WriteMacroFile();
    void ForgetErrors();
    void ChangeMarks(int line, std::uint8_t removed, std::uint8_t added);

    EngineHost& host;
    EditableText& text;
    DocumentWindow& window;
    std::string path;          // of an untitled macro its name alone
    std::string proposedPath;  // of an untitled macro
    std::string fileContents;  // as they were read or saved here
    enum class FileState { asKnown, changed, gone };
    FileState fileState = FileState::asKnown;
    platform::TextEncoding encoding = platform::TextEncoding::codePage1252;  // of the file
    std::string_view lineEnd = "\r\n";                                       // likewise
    bool lacksCharacters = false;  // of the file, as macros can't hold them
    TextRange shownLine;           // which was selected to show it
    bool isModified = false;
    bool isUntitled = true;
    bool hasErrorMarks = false;
};
