/*
 * Declares the main window, which also serves panes and universes through the DesignerFrame
 * interface. Members are initialised in the order of their declaration, and the constructor relies
 * on it: the application comes before the universes that are given it, and the actions before the
 * tool bars and the formula bar that use them. ActivePane looks up the pane at each call, whereas
 * the field activePane holds the one that ActivationChanged handled last. A difference between the
 * two tells that the user has gone on to another pane.
 */
#pragma once

#include <QMainWindow>
#include <QPointer>
#include <memory>

#include "designer/designer_application.h"
#include "designer/formula_bar.h"
#include "designer/frame_actions.h"
#include "designer/open_universes.h"
#include "designer/tool_bars.h"
#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/designer_frame.h"
#include "designeragent/windows/designer_pane.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/universe_windows.h"

class FindDialog;
class QMdiArea;

// The designer's main window: menus, tool bars, the formula bar and the windows of the open universes.
class DesignerMainFrame : public QMainWindow, public DesignerFrame {
    Q_OBJECT

public:
    DesignerMainFrame();
    ~DesignerMainFrame() override;

    QMainWindow& Window() override { return *this; }
    DesignerQuestions& Ask() override { return *questions; }
    // Destroys the former object, so a reference from an earlier Ask() is no longer valid. Call
    // Ask() anew for each question.
    void AnswerWith(std::unique_ptr<DesignerQuestions> answers) { questions = std::move(answers); }
    DesignerSettings& Settings() override { return application.settings; }
    reporting::Progress& Progress() override { return application.progress; }
    const FrameActions& Actions() const { return actions; }

    // Commands go to the focused pane, then to its universe, then to the program.
    void Execute(DesignerCommand command) override;  // does nothing while it is disabled
    CommandState StateOf(DesignerCommand command);
    void UpdateCommands() override;
    void ShowMenu(const std::vector<DesignerCommand>& commands, const QPoint& place) override;

    // Null: there is none.
    UniverseWindows* ActiveUniverse() const;
    DesignerPane* ActivePane() const;
    OpenUniverses& Universes() const { return *universes; }
    DesignerApplication& Application() { return application; }

    void OpenCommandLine(const QStringList& arguments);
    void RunCreationWizard(bool isAtStart = false);
    void SettingsChanged();  // saves and applies them

    UniverseWindows& NewUniverse() { return universes->Show(std::make_unique<UniverseDocument>()); }
    // Null if the file couldn't be read or the user declined, for example by cancelling the
    // password.
    UniverseWindows* OpenUniverse(const QString& path) { return universes->Open(path); }
    QMdiSubWindow& AddWindow(QWidget& content) override;
    void ShowStatus(const QString& text) override;
    void RememberFile(const QString& path) override;
    QString UniversesFolder() override;
    UniverseWindows* OpenUniverseAt(const QString& path) const override { return universes->FindOpen(path); }

    QMenu* createPopupMenu() override;  // of the tool bars

protected:
    void changeEvent(QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void AddCommands();
    void AddFileCommands();
    void AddViewCommands();
    void AddWindowCommands();
    void AddFormulaCommands();
    void AddFormulaBar();
    CommandTarget* TargetOf(DesignerCommand command);
    void RunConnectionManager();
    void RestorePlaces();  // of the window and its tool bars
    void OpenOptions(bool showsGraphics);
    bool StoreLeftFormula();
    void ReturnToFormula();
    void ActivationChanged();
    void ShowTitle();

    DesignerApplication application;
    std::unique_ptr<DesignerQuestions> questions;
    std::unique_ptr<OpenUniverses> universes;
    // Belongs to Qt's tree of widgets as the central widget, so it isn't deleted here. The same
    // holds for formulaBar.
    QMdiArea* area;
    // The lambda runs Execute only when an action is triggered, so it may refer to the frame while
    // that is still being constructed.
    FrameActions actions{*this, [this](DesignerCommand command) { Execute(command); }};
    ToolBars toolBars{*this, actions};
    FormulaBar* formulaBar;
    CommandTarget commands;
    QPointer<FindDialog> findDialog;
    // A pane can be deleted with its window before ActivationChanged hears of it. The QPointer is
    // null then, and the pane counts as none.
    QPointer<DesignerPane> activePane;
    bool updatesCommands = false;       // an update is scheduled
    bool isReturningToFormula = false;  // a formula was refused
};
