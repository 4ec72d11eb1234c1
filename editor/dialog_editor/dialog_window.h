#pragma once

#include <QMainWindow>
#include <functional>
#include <string>
#include <vector>

#include "editor/dialog_editor/dialog_design.h"
#include "editor/documents/dialog_contents.h"

class ControlList;
class DialogCanvas;
class PropertiesPanel;
class QAction;
class QMenu;
class QScrollArea;

// The main window of the dialog editor.
class DialogWindow : public QMainWindow {
    Q_OBJECT

public:
    DialogWindow();
    ~DialogWindow() override;

    // Puts the dialog into the macro. False: the macro editor doesn't accept it. Null: there is no macro
    // editor.
    std::function<bool(const std::string& text)> send;

    // Gives the macro editor a copy of the unsent dialog, in case that this program crashes. Empty: all is
    // sent.
    std::function<void(const std::string& text)> keepUnsent = [](const std::string&) {};

    void Open(const DialogContents& dialog);
    // Asks before unsent changes are discarded. False: the user keeps them.
    bool OpenUnlessChanged(const DialogContents& dialog);
    bool IsSent() const { return Unsent().empty(); }
    std::string Unsent() const;  // the dialog if the macro has another one, else nothing
    void Update();
    void MarkSent(const std::string& text);  // the macro has got this text without an update
    void CloseUnlessChanged();               // the macro editor ended the conversation

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void MakeParts();
    void MakeFileMenu();
    void MakeEditMenu();
    void MakeInsertMenu();
    void MakeArrangeMenu();
    QAction* AddStep(QMenu* menu, const QString& text, const QKeySequence& keys, const DialogStep& step);

    bool Do(const DialogStep& step);         // false: it was refused with a message
    bool DoCommand(const DialogStep& step);  // applies typed texts first
    void Refresh();
    void ShowChosen();
    void ShowNotice(const QString& text);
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
    std::vector<QAction*> alignments;
};
