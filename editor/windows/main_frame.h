#pragma once

#include <QMainWindow>
#include <QPointer>
#include <memory>
#include <vector>

#include "editor/commands/command_state.h"
#include "editor/windows/command_actions.h"
#include "editor/windows/console_window.h"
#include "editor/windows/dialog_link.h"
#include "editor/windows/find_dialog.h"
#include "editor/windows/frame_host.h"
#include "editor/windows/macro_help.h"
#include "editor/windows/macro_window.h"
#include "editor/windows/main_bars.h"
#include "editor/windows/questions.h"
#include "editor/windows/variables_window.h"
#include "platform/recent_files.h"
#include "windows/help/help_window.h"

class QMdiArea;
class QMdiSubWindow;

// The editor's main window with the windows of macros, the console and the variables.
class MainFrame : public QMainWindow {
    Q_OBJECT

public:
    MainFrame();
    ~MainFrame() override;

    FrameHost& Host() { return host; }
    Questions& Ask() { return *questions; }
    void AnswerWith(std::unique_ptr<Questions> answers) { questions = std::move(answers); }

    void Execute(Command command);  // does nothing while the command is disabled
    CommandState StateOf(Command command) const;
    void UpdateCommands();

    // Windows. Null: there is none.
    PaneWindow* ActiveWindow() const;
    std::vector<MacroWindow*> Editors() const;  // the one in front first
    ConsoleWindow* Console() const { return console; }
    QString NativeName(const std::string& path) const;
    MacroWindow* OpenEditor(const std::string& path);  // empty: a new macro
    void OpenFile(const QString& name);
    void RecoverMacros();       // unsaved changes of a program that was killed
    void KeepRecoveryCopies();  // of all changes since the last copies
    std::optional<QString> ChangeableFile(const QString& name);  // see windows/example_copy.h
    void Activate(PaneWindow& window);
    void CloseWindow(PaneWindow& window);
    void ActivateEditorBehind(const MacroWindow& closing);
    void ShowEditors(bool shown);
    void ReturnToMacro();       // from the console or the variables
    void ReloadChangedFiles();  // reloads files that other programs or macros have changed
    void CloseIfAsked();        // if the user closed the program while a macro ran

    MainBars& Bars() { return bars; }
    void AddToRecentFiles(const QString& path);

    bool HelpOnWord(const QString& word);  // false: there is no page about it

protected:
    void closeEvent(QCloseEvent* event) override;
    void changeEvent(QEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    bool ExecuteHere(Command command);
    bool ExecuteInHost(Command command);
    void ChangeAnimateDelay(int milliseconds);
    CommandFacts Facts() const;

    QMdiSubWindow* AddWindow(PaneWindow* window);
    QMdiSubWindow* FrameOf(PaneWindow& window) const;
    void ShowTitle();
    template <typename Window>
    void Toggle(Window*& shown);
    void Cascade();
    void Arrange();
    struct WindowPlaces {
        QRect editors, console, variables;
    };
    WindowPlaces Places() const;
    void ArrangeIcons();
    void EditDialog();
    bool MayCloseEditors();
    void CloseAll();

    void OpenFindDialog(bool replaces);
    void FindAgain(bool backwards);
    void ShowNotFound(const QString& text);
    TextEdit* ActivePane() const;
    void ShowHelp();
    void ShowAbout();

    std::unique_ptr<Questions> questions;
    FrameHost host{*this};
    QMdiArea* area;
    QPointer<MacroWindow> editorInFront;  // the last active editor, even if a pane has the focus now
    ConsoleWindow* console = nullptr;
    VariablesWindow* variables = nullptr;

    platform::RecentFiles recentFiles{"Recent File List"};
    CommandActions actions{*this, [this](Command command) { Execute(command); }};
    MainBars bars{*this, actions};

    SearchState search;
    MacroFindDialog* findDialog = nullptr;
    MacroFindDialog* replaceDialog = nullptr;
    HelpWindow help{macroHelp()};
    DialogEditorLink dialogLink{*this};
    int untitledCount = 0;
    bool closesWhenIdle = false;
};
