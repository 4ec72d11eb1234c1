#pragma once

#include <QMainWindow>
#include <functional>
#include <string>

#include "editor/dialog_editor/dialog_design.h"
#include "editor/documents/dialog_contents.h"
#include "editor/text/former_texts.h"
#include "windows/question_box.h"

class ControlList;
class DialogCanvas;
class PropertiesPanel;
class QAction;
class QMenu;
class QScrollArea;

// The dialog editor's main window. What the user does to the dialog is done by its design.
class DialogWindow : public QMainWindow, public QuestionSubject {
    Q_OBJECT

public:
    DialogWindow();
    ~DialogWindow() override;

    // Puts the block into the macro. False: the macro editor doesn't take it. Null: none waits for it.
    std::function<bool(const std::string& text)> send;

    // Gives the macro editor what isn't in the macro yet, in case that this program dies. Empty: nothing.
    std::function<void(const std::string& text)> keepUnsent = [](const std::string&) {};

    // Gets the same, as the macro editor may be gone too. What is left offers its next start: in the macro
    // that has the former dialog, if there is one. False: there is no room for it.
    std::function<bool(const std::string& text, const std::string& former)> keepCopy =
        [](const std::string&, const std::string&) { return false; };

    // Gets a dialog that was discarded, or as it was before controls or texts went that Redo doesn't bring
    // back.
    std::function<void(const std::string& text)> keepFormer = [](const std::string&) {};

    void Open(const DialogContents& dialog);
    // Asks about changes that are in no macro. False: the user stays with them.
    bool OpenUnlessChanged(const DialogContents& dialog);
    bool IsSent() const { return Unsent().empty(); }
    // With what is still being typed, and with texts that the dialog can't have as remarks. Empty: nothing.
    std::string Unsent() const;
    void KeepFormerTexts();
    const std::string& MacroName() const { return macroName; }  // as in the contents; empty: none is known
    void Update();
    void BelievePut(const std::string& text);  // the macro has it, without an update
    void CloseUnlessChanged();                 // the macro editor ended the conversation
    QRect SubjectOnScreen() const override;    // the dialog

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void MakeParts();
    void MakeFileMenu();
    void MakeEditMenu();
    void MakeInsertMenu();
    void MakeArrangeMenu();
    QAction* AddStep(QMenu* menu, const QString& text, const QKeySequence& keys, const DialogStep& step);

    void TakeSettings(const DialogContents& dialog);
    void Do(const DialogStep& step);
    void DoCommand(const DialogStep& step);  // behind what is still being typed
    DialogDesign Typed() const;              // with what is still being typed
    DialogBlock Written() const;             // with all that would be lost with this window
    void FollowTyping();
    void Watch(const DialogBlock& present, bool isBroughtBack);
    void Discard();
    bool MayForgetRefused();
    bool IsInMacro() const { return design.Block().Text() == sent; }  // but for texts that it can't have
    int AskToPutIntoMacro();
    void KeepUnsent();
    void Refresh();
    void ShowChosen();
    void Tell(const QString& text);
    void Paste();
    void CopyWholeDialog() const;
    void Try();

    DialogDesign design;
    std::string macroName;
    std::string sent;
    std::string left;     // with the macro editor, as that ended
    DialogBlock watched;  // with what was being typed
    FormerTexts formerTexts;
    KnownLines keptLines;  // in the macro as the dialog was opened, or in a former text
    bool isTrying = false;
    bool closesAfterTrial = false;

    DialogCanvas* canvas;
    QScrollArea* area;  // around the canvas
    ControlList* controls;
    PropertiesPanel* properties;
    QAction *update, *undo, *redo, *cut, *copy, *remove, *earlier, *later;
};
