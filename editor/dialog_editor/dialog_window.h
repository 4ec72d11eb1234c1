#pragma once

#include <QMainWindow>
#include <functional>
#include <string>

#include "editor/dialog_editor/dialog_design.h"
#include "editor/documents/dialog_contents.h"

class ControlList;
class DialogCanvas;
class PropertiesPanel;
class QAction;
class QMenu;
class QScrollArea;

// The dialog editor's main window. What the user does to the dialog is done by its design.
class DialogWindow : public QMainWindow {
    Q_OBJECT

public:
    DialogWindow();
    ~DialogWindow() override;

    // Puts the block into the macro. False: the macro editor doesn't take it. Null: none waits for it.
    std::function<bool(const std::string& text)> send;

    // Gives the macro editor what isn't in the macro yet, in case that this program dies. Empty: nothing.
    std::function<void(const std::string& text)> keepUnsent = [](const std::string&) {};

    void Open(const DialogContents& dialog);
    // Asks about changes that are in no macro. False: the user stays with them.
    bool OpenUnlessChanged(const DialogContents& dialog);
    bool IsSent() const { return Unsent().empty(); }
    std::string Unsent() const;  // the dialog, when the macro has another one; else nothing
    void Update();
    void BelievePut(const std::string& text);  // the macro has it, without an update
    void CloseUnlessChanged();                 // the macro editor ended the conversation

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
    void Refresh();
    void ShowChosen();
    void Tell(const QString& text);
    void Paste();
    void Try();

    DialogDesign design;
    std::string sent;
    bool isTrying = false;
    bool closesAfterTrial = false;

    DialogCanvas* canvas;
    QScrollArea* area;  // around the canvas
    ControlList* controls;
    PropertiesPanel* properties;
    QAction *update, *undo, *redo, *cut, *copy, *remove, *earlier, *later;
};
