#pragma once

#include <string>
#include <vector>

#include "editor/documents/document_window.h"
#include "editor/text/editable_text.h"
#include "platform/text.h"
#include "runner/engine_host.h"

// The unsaved changes of a macro, for its recovery copy.
struct UnsavedMacro {
    std::string path;
    bool isUntitled = true;
    std::string fileContents;  // before the changes
    std::string contents;      // with the changes, as saving would write it
};

// The macro of one editor window: where its text is kept, and whether it was changed.
class MacroDocument : public EditedMacro {
public:
    // The text and the window belong to the editor window. A new macro needs a name.
    MacroDocument(EngineHost& engineHost, EditableText& shownText, DocumentWindow& editorWindow,
                  std::string untitledName = "");

    bool LoadMacroFile(const std::string& file);  // false: told the user why not
    void ReloadIfChanged();      // reloads a file that another program has changed; unsaved changes stay
    SaveResult Save() override;  // only if there are changes
    SaveResult SaveAs();
    bool MayClose();      // whether the window may close; asks about changes
    void ForgetErrors();  // the list of errors, if it leads to this macro
    void OnTextChanged();

    // Includes a dialog that is still being drawn in the dialog editor; empty: there is none.
    UnsavedMacro Unsaved(const std::string& drawnDialog = "") const;
    void Recover(const UnsavedMacro& lost);  // into a new window

    std::string GetPath() const override { return path; }
    bool IsModified() const override { return isModified; }
    bool IsUntitled() const override { return isUntitled; }

    int CaretLine() const override { return static_cast<int>(text.Caret().line) + 1; }
    int StatementLine() const override;
    void SetCaretLine(int line) override;
    void ShowLine(int line) override;
    void MarkPause(int line) override;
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
    std::string TextOf(const std::string& contents);  // also determines the encoding
    void Take(const std::string& contents);
    void SetFileContents(const std::string& contents);
    bool ChooseSaveName();
    std::string FileContents() const;
    std::string FileContents(const TextLines& lines) const;
    bool WriteMacroFile();
    void ChangeMarks(int line, std::uint8_t removed, std::uint8_t added);

    EngineHost& host;
    EditableText& text;
    DocumentWindow& window;
    std::string path;          // only a name if the macro is untitled
    std::string proposedPath;  // for an untitled macro
    std::string fileContents;  // when it was last read or saved
    enum class FileState { asKnown, changed, gone };
    FileState fileState = FileState::asKnown;
    platform::TextEncoding encoding = platform::TextEncoding::codePage1252;  // of the file
    std::string_view lineEnd = "\r\n";                                       // of the file
    bool lacksCharacters = false;  // the file has characters that macros can't hold
    TextRange shownLine;           // selected by ShowLine
    bool isModified = false;
    bool isUntitled = true;
    bool hasErrorMarks = false;
};
