#pragma once

#include <QMainWindow>
#include <functional>
#include <string>
#include <vector>

#include "editor/dialog_editor/dialog_block.h"

class DialogCanvas;
class PropertiesPanel;
class QAction;

// The dialog editor's main window: a dialog, its controls' properties, and what was done to them.
class DialogWindow : public QMainWindow {
    Q_OBJECT

public:
    DialogWindow();
    ~DialogWindow() override;

    // Puts the block into the macro. False: the macro editor doesn't take it, and the text goes to the
    // clipboard.
    std::function<bool(const std::string& text)> send = [](const std::string&) { return false; };

    void Open(const std::string& text);
    void ShowFont(const QFont& font);  // the one of macros' dialogs
    bool IsSent() const { return block == sent; }
    void Update();
    void CloseUnlessChanged();  // the macro editor ended the conversation

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void MakeMenus();
    void TakeWhatIsTyped();
    void Select(std::size_t line);
    void Change(const std::function<bool(DialogBlock&)>& change);
    void Place(const QRect& place);
    void Add(const ControlKind& kind);
    void Delete();
    void Step(std::vector<DialogBlock>& from, std::vector<DialogBlock>& to);

    DialogBlock block, sent;
    std::vector<DialogBlock> undone, done;  // states before and behind this one
    std::size_t selected = 0;

    DialogCanvas* canvas;
    PropertiesPanel* properties;
    QAction *update, *undo, *redo, *remove;
};
