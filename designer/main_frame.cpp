/*
 * Routes commands, follows which pane is active and couples the formula bar to the active
 * universe. Both the state of a command and its execution start from TargetOf, so the target that
 * enables a command is the one that runs it. Changes of focus or window lead to ActivationChanged,
 * which first stores a typed formula and only then switches to the new pane; if the formula is
 * refused, the focus returns to the bar. UpdateCommands gathers requests from many places into one
 * refresh by the event loop. Closing first asks about the open universes and only then closes
 * them.
 */
#include "designer/main_frame.h"

#include <QApplication>
#include <QClipboard>
#include <QCloseEvent>
#include <QLabel>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenu>
#include <QMimeData>
#include <QScreen>
#include <QStatusBar>
#include <QTimer>
#include <algorithm>

#include "designer/changed_connections.h"
#include "designer/options_sheet.h"
#include "designer/progress_display.h"
#include "designer/suite_commands.h"
#include "designer/tool_bars_dialog.h"
#include "designer/window_arrangement.h"
#include "designeragent/windows/connections/connection_manager.h"
#include "designeragent/windows/designer_help.h"
#include "designeragent/windows/element_icons.h"
#include "designeragent/windows/find/find_dialog.h"
#include "designeragent/windows/parameters/universe_parameters_sheet.h"
#include "designeragent/windows/wizard/creation_wizard.h"
#include "reporting/application/module_use.h"
#include "reporting/application/settings.h"
#include "reporting/connections/connection_passwords.h"
#include "reporting/files/file_kinds.h"
#include "windows/files_to_open.h"
#include "windows/menus/recent_file_items.h"
#include "windows/menus/window_list.h"
#include "windows/screen_room.h"
#include "windows/window_area.h"

static const QString programTitle = "Plinth";

DesignerMainFrame::DesignerMainFrame()
    : questions(std::make_unique<DesignerQuestions>(*this)),
      universes(std::make_unique<OpenUniverses>(*this, application)),
      area(new WindowArea),
      formulaBar(new FormulaBar(actions[DesignerCommand::cancelFormula],
                                actions[DesignerCommand::acceptFormula],
                                actions[DesignerCommand::editItem])) {
    setWindowTitle(programTitle);
    setWindowIcon(classIcon());
    setCentralWidget(area);
    area->setActivationOrder(QMdiArea::ActivationHistoryOrder);  // also when a window is closed
    setAcceptDrops(true);
    // Takes at most nine tenths of the free screen: 1000 x 720 becomes 922 x 691 where 1024 x 768
    // are available. RestorePlaces replaces this size if a place was kept.
    resize(QSize(1000, 720).boundedTo(screen()->availableSize() * 0.9));
    // Looks up questions at each call, so answers that AnswerWith puts in later are used here too.
    // An empty result means that no password was given.
    application.askForPassword = [this](const reporting::UniverseDefinition& universe) {
        auto password =
            questions->AskForPassword(QString::fromStdString(reporting::questionForPassword(universe)));
        return password ? std::optional(password->toStdString()) : std::nullopt;
    };
    AddCommands();
    AddFormulaBar();
    new WindowList(actions.MenuOf(DesignerCommand::cascade), *area);
    new ProgressDisplay(*statusBar(), application.progress);
    // restoreState can only arrange tool bars that exist already, so this has to follow
    // AddFormulaBar.
    RestorePlaces();
    statusBar()->setVisible(application.settings.isStatusBarShown);
    auto* recentItems = new RecentFileItems(actions.MenuOf(DesignerCommand::exitProgram),
                                            actions[DesignerCommand::exitProgram], application.recentFiles);
    connect(recentItems, &RecentFileItems::chosen, this, &DesignerMainFrame::OpenUniverse);
    connect(area, &QMdiArea::subWindowActivated, this, &DesignerMainFrame::ActivationChanged);
    connect(qApp, &QApplication::focusChanged, this, &DesignerMainFrame::ActivationChanged);
    connect(QApplication::clipboard(), &QClipboard::dataChanged, this, &DesignerMainFrame::UpdateCommands);
    connect(universes.get(), &OpenUniverses::closed, this, &DesignerMainFrame::ActivationChanged);
    // Updates at once instead of through UpdateCommands, so the actions have their right states
    // before the window is first shown.
    actions.Update([this](DesignerCommand command) { return StateOf(command); });
}

DesignerMainFrame::~DesignerMainFrame() {
    // Deletes closed universes, which need the frame.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    // Deleting the windows moves the focus and the activation. Without these two lines, that would
    // call ActivationChanged on a frame that is half destroyed.
    disconnect(qApp, nullptr, this, nullptr);
    disconnect(area, nullptr, this, nullptr);
    // Takes the formula away from the bar before the next line deletes the universe that it
    // belongs to.
    formulaBar->Show(nullptr);
    universes.reset();
}

void DesignerMainFrame::AddFormulaBar() {
    addToolBarBreak();
    formulaBar->setIconSize({18, 18});
    addToolBar(formulaBar);
    connect(formulaBar, &FormulaBar::left, this, [this] {
        if (DesignerPane* pane = ActivePane()) pane->setFocus();
    });
}

// The formula bar has no toggle action here, since its visibility is kept in the settings. Its
// command changes the setting and the bar together, whereas the toggle action would change only
// the bar. The caller owns the menu, as with the method of QMainWindow.
QMenu* DesignerMainFrame::createPopupMenu() {
    auto* menu = new QMenu(this);
    for (QToolBar* bar : findChildren<QToolBar*>(QString(), Qt::FindDirectChildrenOnly))
        if (bar != formulaBar) menu->addAction(bar->toggleViewAction());
    menu->addSeparator();
    menu->addAction(actions[DesignerCommand::showFormulaBar]);
    menu->addSeparator();
    menu->addAction(actions[DesignerCommand::customiseToolBars]);
    return menu;
}

static const char* const toolBarKey = "ToolBarState";
static const char* const placeKey = "WindowPlace";

// On Wayland, programs can't place their windows, so a floating tool bar would be lost.
static void keepToolBars(QMainWindow& frame) {
    // A prefix is compared because Qt has several Wayland platforms, such as "wayland" and
    // "wayland-egl".
    if (!QGuiApplication::platformName().startsWith("wayland")) return;
    for (QToolBar* bar : frame.findChildren<QToolBar*>(QString(), Qt::FindDirectChildrenOnly)) {
        bar->setFloatable(false);
        // A bar that restoreState has made floating is docked again, as setFloatable only prevents
        // later floating.
        if (bar->isFloating()) frame.addToolBar(bar);
    }
}

// At the first start the keys are missing and give empty arrays, which restoreGeometry and
// restoreState refuse, so the defaults stay. The steps build on each other: keepOnScreen corrects
// the restored geometry, keepToolBars the restored bars, and the setting has the last word on
// whether the formula bar is visible.
void DesignerMainFrame::RestorePlaces() {
    const reporting::Settings settings("designer");
    auto kept = [&](const char* key) {
        return QByteArray::fromBase64(QByteArray::fromStdString(settings.Text(key).value_or("")));
    };
    restoreGeometry(kept(placeKey));
    keepOnScreen(*this);
    restoreState(kept(toolBarKey));
    keepToolBars(*this);
    formulaBar->setVisible(Settings().isFormulaBarShown);
}

// ---- Commands

void DesignerMainFrame::AddCommands() {
    using enum DesignerCommand;
    // Goes through closeEvent, so leaving by the menu asks the same questions as closing the
    // window.
    commands.Add(exitProgram, [this] { QWidget::close(); });
    commands.Add(connections, [this] { RunConnectionManager(); });
    commands.Add(options, [this] { OpenOptions(false); });
    commands.Add(graphicsOptions, [this] { OpenOptions(true); });
    commands.Add(helpContents, [this] { showHelpPage(*this, "plinth"); });
    commands.AddWhen(
        find, [this] { return ActivePane() && ActivePane()->commands.Knows(findNext); },
        [this] {
            // One dialog serves all panes and is reused. If it has been deleted, the QPointer is
            // null and a new one is made.
            if (!findDialog) findDialog = new FindDialog(*this);
            findDialog->show();
            findDialog->raise();
            findDialog->activateWindow();
        });
    AddFileCommands();
    AddViewCommands();
    AddWindowCommands();
    AddFormulaCommands();
    addSuiteCommands(*this, commands);
}

void DesignerMainFrame::AddFileCommands() {
    using enum DesignerCommand;
    commands.Add(newUniverse, [this] {
        if (application.settings.newUniverseOpensWizard)
            RunCreationWizard();
        else
            askForParameters(NewUniverse());
    });
    // Shown only while the plain command for a new universe opens the wizard. Otherwise both
    // commands would do the same.
    commands.Add(
        newEmptyUniverse, [this] { askForParameters(NewUniverse()); },
        [this] { return CommandState{.isShown = Settings().newUniverseOpensWizard}; });
    commands.Add(newUniverseByWizard, [this] { RunCreationWizard(); });
    commands.Add(open, [this] {
        UniverseWindows* active = ActiveUniverse();
        const QString folder = active ? active->FolderOfFile() : UniversesFolder();
        for (const QString& path : questions->ChooseUniverses("Open Universes", folder))
            universes->Open(path);
    });
}

void DesignerMainFrame::AddViewCommands() {
    using enum DesignerCommand;
    commands.Add(customiseToolBars, [this] {
        ToolBarsDialog dialog(this, toolBars.Look(), actions);
        if (dialog.exec() != QDialog::Accepted) return;
        // Saved before Show, while toolBars.Look() is still the look from before the dialog,
        // against which the changes are determined.
        dialog.Look().SaveChanges(toolBars.Look());
        toolBars.Show(dialog.Look());
    });
    // Makes a command that flips one setting. The check mark reads the same field that the action
    // changes, and SettingsChanged shows or hides the bar, so the three can't disagree.
    auto addSwitch = [this](DesignerCommand command, bool DesignerSettings::*shown) {
        commands.Add(
            command,
            [this, shown] {
                Settings().*shown = !(Settings().*shown);
                SettingsChanged();
            },
            [this, shown] { return CommandState{.isChecked = Settings().*shown}; });
    };
    addSwitch(showFormulaBar, &DesignerSettings::isFormulaBarShown);
    addSwitch(showStatusBar, &DesignerSettings::isStatusBarShown);
}

void DesignerMainFrame::AddWindowCommands() {
    using enum DesignerCommand;
    for (DesignerCommand command : {cascade, tileHorizontally, tileVertically})
        commands.AddWhen(
            command, [this] { return !universes->All().empty(); },
            [this, command] { arrangeWindows(*area, universes->All(), command); });
}

void DesignerMainFrame::AddFormulaCommands() {
    // Makes a command that works on the formula of the active universe. Afterwards the focus goes
    // back to the pane, unless the formula still counts as typed: then the user stays in the bar
    // to go on with it.
    auto add = [this](DesignerCommand command, const std::function<void(FormulaText&)>& action) {
        commands.AddWhen(
            command, [this] { return ActiveUniverse() && ActiveUniverse()->Document().formula.IsEditable(); },
            [this, action] {
                FormulaText& formula = ActiveUniverse()->Document().formula;
                action(formula);
                DesignerPane* pane = ActivePane();
                if (pane && !formula.IsTyped()) pane->setFocus();
            });
    };
    // Not made by add, because it moves the focus into the bar instead of out of it, and it needs
    // a visible bar to do so.
    commands.AddWhen(
        DesignerCommand::editFormula,
        [this] {
            return formulaBar->isVisible() && ActiveUniverse() &&
                   ActiveUniverse()->Document().formula.IsEditable();
        },
        [this] { formulaBar->Edit().setFocus(Qt::ShortcutFocusReason); });  // selects the text
    add(DesignerCommand::acceptFormula, &FormulaText::Accept);
    add(DesignerCommand::cancelFormula, &FormulaText::Cancel);
}

// The first target that knows the command gets it, even if it has it disabled at the moment; the
// search doesn't go on to an enabled one. While the formula bar has the focus, its commands take
// the place of the pane's, so a command that only the pane knows has no target then. Null: nobody
// knows the command.
CommandTarget* DesignerMainFrame::TargetOf(DesignerCommand command) {
    DesignerPane* pane = ActivePane();
    UniverseWindows* universe = ActiveUniverse();
    CommandTarget* focused = pane ? &pane->commands : nullptr;
    if (formulaBar->Edit().hasFocus()) focused = &formulaBar->commands;
    for (CommandTarget* target : {focused, universe ? &universe->commands : nullptr, &commands}) {
        if (target && target->Knows(command)) return target;
    }
    return nullptr;
}

// A command without an entry in the texts gives 0, and StateOf then asks for the level of right 0.
static int rightFor(DesignerCommand command) {
    auto texts = designerCommandTexts();
    auto text = std::ranges::find(texts, command, &DesignerCommandText::command);
    return text == texts.end() ? 0 : text->right;
}

// Starts from what the target says and only takes away from it. In a read-only universe, a command
// that changes the universe is disabled even if its pane would allow it. A hidden right disables
// the command as well as hiding it, since hidden isn't usable either.
CommandState DesignerMainFrame::StateOf(DesignerCommand command) {
    const CommandTarget* target = TargetOf(command);
    CommandState state = target ? target->StateOf(command) : CommandState{.isEnabled = false};
    const UniverseWindows* universe = ActiveUniverse();
    if (universe && universe->Document().isReadOnly && changesUniverse(command)) state.isEnabled = false;
    const reporting::RightLevel level = application.rights.Level(rightFor(command));
    if (level != reporting::RightLevel::usable) state.isEnabled = false;
    if (level == reporting::RightLevel::hidden) state.isShown = false;
    return state;
}

void DesignerMainFrame::Execute(DesignerCommand command) {
    auto execute = [&] {
        CommandTarget* target = TargetOf(command);
        // Stores a typed formula first, as the formula bar can't be used while a dialog is open.
        bool mayOpenDialog = changesUniverse(command) || command == DesignerCommand::editItem;
        UniverseWindows* universe = ActiveUniverse();
        // A command of the formula bar itself works on the typed text, so that text isn't stored
        // beforehand. If Accept refuses the formula, it leaves the lambda by an exception and the
        // command doesn't run.
        if (mayOpenDialog && universe && target != &formulaBar->commands)
            universe->Document().formula.Accept();
        target->Execute(command);
    };
    // A command without a target is disabled, so the target in the lambda is never null. The check
    // is repeated here because the actions may still show a state from before the last scheduled
    // update.
    if (StateOf(command).isEnabled) Attempt(execute);
    UpdateCommands();
}

// The first call schedules a refresh, and further calls return until it has run: ten changes
// during one event cause one refresh. The flag is cleared before the refresh, so a change that
// happens during it schedules another one.
void DesignerMainFrame::UpdateCommands() {
    if (std::exchange(updatesCommands, true)) return;
    QTimer::singleShot(0, this, [this] {
        updatesCommands = false;
        actions.Update([this](DesignerCommand command) { return StateOf(command); });
        ShowTitle();
    });
}

void DesignerMainFrame::ShowMenu(const std::vector<DesignerCommand>& shown, const QPoint& place) {
    QMenu menu;
    // A scheduled update may still be pending, and the menu leaves out disabled commands, so the
    // states have to be current now.
    actions.Update([this](DesignerCommand command) { return StateOf(command); });
    for (DesignerCommand command : shown) {
        if (command == DesignerCommand::none) {
            // Separators may end up side by side or at an end when commands are left out. QMenu
            // hides such separators by itself.
            menu.addSeparator();
        } else if (actions[command]->isEnabled()) {
            menu.addAction(actions[command]);
        }
    }
    menu.exec(place);
}

// ---- Windows

static DesignerPane* paneAround(QWidget* widget) {
    while (widget && !qobject_cast<DesignerPane*>(widget)) widget = widget->parentWidget();
    return qobject_cast<DesignerPane*>(widget);
}

// Prefers the pane that has the focus within the current window, then the window's own content,
// then the first pane inside it. currentSubWindow keeps its answer while another program is
// active, so the active universe isn't lost then. A hidden window counts as none.
DesignerPane* DesignerMainFrame::ActivePane() const {
    QMdiSubWindow* window = area->currentSubWindow();
    if (!window || !window->isVisible()) return nullptr;
    if (DesignerPane* pane = paneAround(window->focusWidget())) return pane;
    if (auto* pane = qobject_cast<DesignerPane*>(window->widget())) return pane;
    return window->findChild<DesignerPane*>();
}

UniverseWindows* DesignerMainFrame::ActiveUniverse() const {
    DesignerPane* pane = ActivePane();
    return pane ? &pane->Universe() : nullptr;
}

// Stores a typed formula when the user goes on in a window. False: the formula is refused.
bool DesignerMainFrame::StoreLeftFormula() {
    // There is nothing to store as long as the pane is the same and the focus is outside the
    // panes, for example in the formula bar or a dialog. A click into the same pane does store the
    // formula, because the focus is then in a pane.
    if (!activePane || (ActivePane() == activePane && !paneAround(QApplication::focusWidget()))) return true;
    isReturningToFormula = true;  // while the message is open
    // After a refusal the flag stays set, and ReturnToFormula clears it once the focus is back.
    // Until then ActivationChanged does nothing, so the same formula isn't refused again and
    // again.
    isReturningToFormula = !Attempt([&] { activePane->Universe().Document().formula.Accept(); });
    return !isReturningToFormula;
}

void DesignerMainFrame::ReturnToFormula() {
    // Filters the events of the whole application, so the rest of a double click can't start
    // something in the window that was clicked. The queued call below takes the filter away again.
    qApp->installEventFilter(this);
    // After the windows have handled the click that left the formula bar.
    QMetaObject::invokeMethod(
        this,
        [this, left = activePane] {
            qApp->removeEventFilter(this);
            // The pane is captured as a QPointer. If it has been deleted by the time this runs,
            // left is null and only the bar gets the focus.
            auto* window = left ? qobject_cast<QMdiSubWindow*>(left->parentWidget()) : nullptr;
            if (window) area->setActiveSubWindow(window);
            formulaBar->Edit().setFocus();
            // Cleared only after the focus is set, as setting it calls ActivationChanged too. The
            // call below then catches up on the changes that were ignored meanwhile.
            isReturningToFormula = false;
            ActivationChanged();
        },
        Qt::QueuedConnection);
}

// Ignores clicks while the focus returns to the formula bar.
bool DesignerMainFrame::eventFilter(QObject*, QEvent* event) {
    return event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick ||
           event->type() == QEvent::ContextMenu;
}

void DesignerMainFrame::ActivationChanged() {
    if (isReturningToFormula) return;
    if (!StoreLeftFormula()) return ReturnToFormula();
    DesignerPane* pane = ActivePane();
    // Without a pane, the last document is about to be deleted.
    if (pane != activePane || !pane) {
        // The old pane is told before activePane changes, and the new one after the bar shows its
        // formula. The old pane may be gone already, in which case the QPointer is null.
        if (activePane) activePane->SetActive(false);
        activePane = pane;
        formulaBar->Show(pane ? &pane->Universe().Document().formula : nullptr);
        if (pane) pane->SetActive(true);
    }
    UpdateCommands();
}

// Qt adds the title of a maximized window, unless it finds the title in these brackets.
void DesignerMainFrame::ShowTitle() {
    const QMdiSubWindow* active = ActivePane() ? area->currentSubWindow() : nullptr;
    // A window titled "Shop" gives "Plinth - [Shop]". The frame takes over the modified state too,
    // which Qt shows where the title has its [*] mark.
    setWindowTitle(active ? programTitle + " - [" + active->windowTitle() + "]" : programTitle);
    setWindowModified(active && active->isWindowModified());
}

// The area takes ownership of the window, and the window that of its content.
QMdiSubWindow& DesignerMainFrame::AddWindow(QWidget& content) {
    QMdiSubWindow* window = area->addSubWindow(&content);
    connect(window, &QMdiSubWindow::windowStateChanged, this, &DesignerMainFrame::UpdateCommands);
    // The window's own menu closes it by Ctrl+W too, and Qt ignores ambiguous shortcuts.
    for (QAction* action : window->systemMenu()->actions()) {
        if (!action->shortcut().isEmpty()) action->setShortcut(QKeySequence("Ctrl+F4"));
    }
    return *window;
}

void DesignerMainFrame::ShowStatus(const QString& text) {
    application.progress.ShowMessage(text.toStdString());
}

void DesignerMainFrame::RememberFile(const QString& path) {
    application.recentFiles.Add(path.toStdString());
}

QString DesignerMainFrame::UniversesFolder() {
    return QString::fromStdString(application.directories.Path(reporting::Directory::universes));
}

void DesignerMainFrame::SettingsChanged() {
    // A failure to save is only reported. The steps below still run, so the new options hold for
    // this session.
    if (std::error_code failure = application.SaveSettings())
        ShowStatus("The options hold until the program ends, but can't be kept: " +
                   QString::fromStdString(failure.message()) + ".");
    formulaBar->setVisible(Settings().isFormulaBarShown);
    statusBar()->setVisible(Settings().isStatusBarShown);
    // Starts the timer for recovery copies or stops it, depending on the setting that may just
    // have changed.
    universes->KeepRecoveryCopiesSoon();
    for (UniverseWindows* universe : universes->All()) Q_EMIT universe->optionsChanged();
}

void DesignerMainFrame::OpenOptions(bool showsGraphics) {
    OptionsSheet sheet(*this, ActiveUniverse());
    if (showsGraphics) sheet.ShowGraphics();
    sheet.exec();
}

void DesignerMainFrame::RunCreationWizard(bool isAtStart) {
    if (!application.modules.IsAvailable("quarl")) return;
    UniverseWindows* active = ActiveUniverse();
    CreationWizard wizard(*this, isAtStart, active ? &active->Document() : nullptr);
    // The draft belongs to the wizard, so its result is fetched while the wizard still exists. A
    // cancelled wizard leaves no universe behind.
    const bool isFinished = wizard.exec() == QDialog::Accepted;
    if (isFinished) universes->Show(wizard.Draft().Result());
}

void DesignerMainFrame::RunConnectionManager() {
    reporting::ModuleUse<reporting::ConnectionManager> manager(application, "DAC");
    if (!manager) return;
    const reporting::NamedConnection* ofActive = nullptr;
    // The connection of the active universe joins the manager's list first, so that Run can be
    // given a pointer to it. Without an active universe the pointer stays null.
    if (UniverseWindows* active = ActiveUniverse()) {
        const UniverseDocument& document = active->Document();
        ofActive = manager->connections.AddOfUniverse(
            reporting::connectionOf(document.Universe().Definition()), document.Folder());
    }
    manager->Run(this, ofActive);
    // Applies to all open universes and not just the active one, as several can use the same
    // connection.
    for (UniverseWindows* universe : universes->All())
        applyConnectionChanges(universe->Document(), manager->changes);
}

// A universe by its path, or by its name in the folder of universes, with or without the extension. Nothing:
// there is no such file.
static std::optional<QString> findUniverse(const std::string& name,
                                           const reporting::Directories& directories) {
    // The order decides between equal names: for "Shop", a file in the working directory wins over
    // one in the folder of universes. A folder with a matching name isn't accepted.
    constexpr auto kind = reporting::FileKind::universe;
    for (const std::string& path : {reporting::withExtension(name, kind),
                                    directories.PathOf(name, kind, reporting::Directory::universes)})
        if (const QFileInfo file(QString::fromStdString(path)); file.isFile()) return file.absoluteFilePath();
    return {};
}

// Opens what it finds and reports the rest in one message at the end. If A and B are missing, it
// reads: There is no universe "A" and no universe "B". With the status bar hidden, a dialog shows
// it.
void DesignerMainFrame::OpenCommandLine(const QStringList& arguments) {
    QStringList missing;
    for (const QString& argument : arguments) {
        if (const auto path = findUniverse(argument.toStdString(), application.directories))
            universes->Open(*path);
        else
            missing << argument;
    }
    if (missing.isEmpty()) return;
    QString text = "There is no universe \"" + missing.join("\" and no universe \"") + "\".";
    if (Settings().isStatusBarShown)
        ShowStatus(text);
    else
        questions->ShowMessage(text);
}

void DesignerMainFrame::changeEvent(QEvent* event) {
    // The tip of a command under the mouse would stay after a dialog.
    if (event->type() == QEvent::ActivationChange) statusBar()->clearMessage();
    // Another program may have changed files while this one was inactive.
    if (event->type() == QEvent::ActivationChange && isActiveWindow()) universes->ReloadChangedFiles();
    // QMdiArea keeps the background colour from its creation.
    if (event->type() == QEvent::PaletteChange) area->setBackground(palette().brush(QPalette::Dark));
    QMainWindow::changeEvent(event);
}

// Asks about all universes before it closes the first, so a cancelled question leaves all of them
// open. A refused formula cancels the closing in the same way.
void DesignerMainFrame::closeEvent(QCloseEvent* event) {
    UniverseWindows* active = ActiveUniverse();
    if (active && !Attempt([&] { active->Document().formula.Accept(); })) return event->ignore();
    // Goes through a copy, because a universe that closes removes itself from the list.
    for (UniverseWindows* universe : std::vector(universes->All())) {
        // Shows the universe that the question is about.
        if (universe->Document().IsModified() && universe != ActiveUniverse()) universe->Show();
        if (!universe->MayClose()) return event->ignore();
    }
    // Written only when nothing can cancel the closing any more, and before the windows of the
    // universes go.
    reporting::Settings places("designer");
    places.Set(placeKey, saveGeometry().toBase64().toStdString());
    places.Set(toolBarKey, saveState().toBase64().toStdString());
    // If the places can't be saved, windows open at their usual ones.
    (void)places.Save();
    for (UniverseWindows* universe : std::vector(universes->All())) universe->Close();
    event->accept();
}

void DesignerMainFrame::dragEnterEvent(QDragEnterEvent* event) {
    acceptFiles(*event);
}

void DesignerMainFrame::dropEvent(QDropEvent* event) {
    acceptFiles(*event);
    for (const QUrl& url : event->mimeData()->urls()) {
        // Addresses that aren't local files are skipped without a message.
        if (url.isLocalFile()) universes->Open(url.toLocalFile());
    }
}
