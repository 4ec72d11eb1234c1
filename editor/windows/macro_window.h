/*
 * Declares the window that is both a pane of the frame and the DocumentWindow through which its
 * macro document asks questions and reports its state. Both the document and its recovery copy
 * belong to the window and end with it.
 */
#pragma once

#include "editor/documents/macro_document.h"
#include "editor/windows/macro_recovery.h"
#include "editor/windows/pane_window.h"

// Edits one macro.
class MacroWindow : public PaneWindow, public DocumentWindow {
    Q_OBJECT

public:
    MacroWindow(MainFrame& mainFrame, const QString& untitledName);

    MacroDocument& Document() { return document; }
    MacroRecovery& Recovery() { return recovery; }
    bool Execute(Command command) override;

    void Refresh() override { Pane().ShowCaret(); }
    void ShowSurroundings() override { Pane().ShowSurroundings(); }
    void MarkPause(int line) override { Pane().MarkPause(line); }
    void BringToTop() override;
    void SetTitle(const std::string& path) override;
    void ShowModified(bool isModified) override;
    void ShowNotice(const std::string& text) override;
    void AddToRecentFiles(const std::string& path) override;
    bool ChooseSaveName(const std::string& proposed,
                        const std::function<MacroName(const std::string& typed)>& complete) override;
    SaveAnswer AskToSave(const std::string& path) override;
    bool ConfirmReplacing(const std::string& path) override;

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void ShowVariable(const QString& word, TextPosition position, const QPoint& place);

    // Must stay before recovery, which keeps a reference to it: members are created in this order
    // and destroyed in reverse, so the document is there as long as its recovery needs it.
    MacroDocument document;
    MacroRecovery recovery;
};
