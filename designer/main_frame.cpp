#include "designer/main_frame.h"

#include <QApplication>
#include <QClipboard>
#include <QCloseEvent>
#include <QFileInfo>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenu>
#include <QMimeData>
#include <QScreen>
#include <QStatusBar>
#include <QStyle>
#include <QTimer>
#include <algorithm>

#include "designer/command_line_files.h"
#include "designer/options_sheet.h"
#include "designer/progress_display.h"
#include "designer/suite_commands.h"
#include "designer/tool_bars_dialog.h"
#include "designeragent/document/universe_passwords.h"
#include "designeragent/windows/creation_wizard.h"
#include "designeragent/windows/designer_help.h"
#include "designeragent/windows/element_icons.h"
#include "designeragent/windows/find_dialog.h"
#include "designeragent/windows/universe_parameters_sheet.h"
#include "outside/dac/connection_manager.h"
#include "outside/mavik/application/module_use.h"
#include "outside/mavik/application/settings.h"
#include "windows/example_copy.h"

CMDIDesignFrameWnd::CMDIDesignFrameWnd()
    : questions(std::make_unique<DesignerQuestions>(*this)),
      area(new QMdiArea),
      formulaBar(new FormulaBar(actions[DesignerCommand::cancelFormula],
                                actions[DesignerCommand::acceptFormula],
                                actions[DesignerCommand::editItem])) {
    setWindowTitle("Plinth");
    setWindowIcon(classIcon());
    setCentralWidget(area);
    setAcceptDrops(true);
    resize(QSize(1000, 720).boundedTo(screen()->availableSize() * 0.9));
    AddCommands();
    AddFormulaBar();
    new ProgressDisplay(*statusBar(), application.progress);
    RestoreToolBars();
    statusBar()->setVisible(application.settings.isStatusBarShown);
    connect(&actions.WindowMenu(), &QMenu::aboutToShow, this, &CMDIDesignFrameWnd::ListWindows);
    connect(&actions, &FrameActions::triggered, this, &CMDIDesignFrameWnd::Execute);
    connect(&actions, &FrameActions::fileChosen, this, &CMDIDesignFrameWnd::OpenUniverse);
    actions.ShowRecentFiles(application.recentFiles.Paths());
    connect(area, &QMdiArea::subWindowActivated, this, &CMDIDesignFrameWnd::ActivationChanged);
    connect(qApp, &QApplication::focusChanged, this, &CMDIDesignFrameWnd::ActivationChanged);
    connect(QApplication::clipboard(), &QClipboard::dataChanged, this, &CMDIDesignFrameWnd::UpdateCommands);
    connect(&recoveryTimer, &QTimer::timeout, this, &CMDIDesignFrameWnd::KeepRecoveryCopies);
    StartRecoveryTimer();
    actions.Update([this](DesignerCommand command) { return StateOf(command); });
}

CMDIDesignFrameWnd::~CMDIDesignFrameWnd() {
    // Universes that were closed last still wait for their end, and need the frame for it.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    disconnect(qApp, nullptr, this, nullptr);
    disconnect(area, nullptr, this, nullptr);
    formulaBar->Show(nullptr);
    recoveryCopies.clear();
    for (UniverseWindows* universe : universes) delete universe;
}

void CMDIDesignFrameWnd::AddFormulaBar() {
    addToolBarBreak();
    formulaBar->setIconSize({18, 18});
    addToolBar(formulaBar);
}

void CMDIDesignFrameWnd::ListWindows() {
    qDeleteAll(listedWindows);
    listedWindows.clear();
    for (QMdiSubWindow* window : area->subWindowList()) {
        QString title = window->windowTitle().remove("[*]").replace('&', "&&");
        auto* action = new QAction(QString("&%1 %2").arg(listedWindows.size() + 1).arg(title), this);
        action->setCheckable(true);
        action->setChecked(window == area->currentSubWindow());
        connect(action, &QAction::triggered, window, [this, window] { area->setActiveSubWindow(window); });
        listedWindows << action;
    }
    actions.WindowMenu().addActions(listedWindows);
}

QMenu* CMDIDesignFrameWnd::createPopupMenu() {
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

void CMDIDesignFrameWnd::RestoreToolBars() {
    std::string state = mavik::Settings("designer").Text(toolBarKey).value_or("");
    if (!state.empty()) restoreState(QByteArray::fromBase64(QByteArray::fromStdString(state)));
    formulaBar->setVisible(Settings().isFormulaBarShown);
}

// ---- Commands

void CMDIDesignFrameWnd::AddCommands() {
    using enum DesignerCommand;
    commands.Add(newUniverse, [this] {
        if (application.settings.newUniverseOpensWizard)
            RunCreationWizard();
        else
            askForParameters(NewUniverse());
    });
    commands.Add(
        newEmptyUniverse, [this] { askForParameters(NewUniverse()); },
        [this] { return CommandState{.isShown = Settings().newUniverseOpensWizard}; });
    commands.Add(newUniverseByWizard, [this] { RunCreationWizard(); });
    commands.Add(open, [this] { OpenChosenUniverses(); });
    commands.Add(exitProgram, [this] { QWidget::close(); });
    commands.Add(customiseToolBars, [this] {
        ToolBarsDialog dialog(this, toolBars.Look(), actions);
        if (dialog.exec() != QDialog::Accepted) return;
        toolBars.Show(dialog.Look());
        toolBars.Look().Save();
    });
    commands.Add(connections, [this] { RunConnectionManager(); });
    application.askForPassword = [this](const std::string& connection) -> std::optional<std::string> {
        QString question = "Password for the connection " + QString::fromStdString(connection);
        auto password = questions->AskForPassword(question);
        return password ? std::optional(password->toStdString()) : std::nullopt;
    };
    commands.Add(options, [this] { OpenOptions(false); });
    commands.Add(graphicsOptions, [this] { OpenOptions(true); });
    commands.AddWhen(
        find, [this] { return ActivePane() && ActivePane()->commands.Knows(findNext); },
        [this] {
            if (!findDialog) findDialog = new FindDialog(*this);
            findDialog->show();
            findDialog->activateWindow();
        });
    commands.Add(helpContents, [this] { showHelpPage(*this, "plinth"); });
    auto hasWindows = [this] { return !universes.empty(); };
    int step = style()->pixelMetric(QStyle::PM_TitleBarHeight) +
               style()->pixelMetric(QStyle::PM_MdiSubWindowFrameWidth);
    commands.AddWhen(cascade, hasWindows, [this, step] {
        ArrangeWindows(
            [step](auto& pairs, const ArrangedArea& place) { cascadeWindows(pairs, place, step); });
    });
    auto addTile = [&](DesignerCommand command, TileDirection direction) {
        commands.AddWhen(command, hasWindows, [this, direction] {
            ArrangeWindows([direction](auto& pairs, const ArrangedArea& place) {
                tileWindows(pairs, place, direction);
            });
        });
    };
    addTile(tileHorizontally, TileDirection::horizontal);
    addTile(tileVertically, TileDirection::vertical);

    auto formulaIsEditable = [this] {
        return ActiveUniverse() && ActiveUniverse()->Document().formula.IsEditable();
    };
    commands.AddWhen(acceptFormula, formulaIsEditable, [this] {
        ActiveUniverse()->Document().formula.Accept();
        if (DesignerPane* pane = ActivePane()) pane->setFocus();
    });
    commands.AddWhen(cancelFormula, formulaIsEditable, [this] {
        ActiveUniverse()->Document().formula.Cancel();
        if (DesignerPane* pane = ActivePane()) pane->setFocus();
    });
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
    addSuiteCommands(*this, commands);
}

CommandTarget* CMDIDesignFrameWnd::TargetOf(DesignerCommand command) {
    DesignerPane* pane = ActivePane();
    UniverseWindows* universe = ActiveUniverse();
    CommandTarget* focused = pane ? &pane->commands : nullptr;
    if (formulaBar->Edit().hasFocus()) focused = &formulaBar->commands;
    for (CommandTarget* target : {focused, universe ? &universe->commands : nullptr, &commands}) {
        if (target && target->Knows(command)) return target;
    }
    return nullptr;
}

static int rightFor(DesignerCommand command) {
    auto texts = designerCommandTexts();
    auto text = std::ranges::find(texts, command, &DesignerCommandText::command);
    return text == texts.end() ? 0 : text->right;
}

CommandState CMDIDesignFrameWnd::StateOf(DesignerCommand command) {
    const CommandTarget* target = TargetOf(command);
    CommandState state = target ? target->StateOf(command) : CommandState{.isEnabled = false};
    const mavik::RightLevel level = application.rights.Level(rightFor(command));
    if (level != mavik::RightLevel::usable) state.isEnabled = false;
    if (level == mavik::RightLevel::hidden) state.isShown = false;
    return state;
}

void CMDIDesignFrameWnd::Execute(DesignerCommand command) {
    if (StateOf(command).isEnabled) Attempt([&] { TargetOf(command)->Execute(command); });
    UpdateCommands();
}

void CMDIDesignFrameWnd::UpdateCommands() {
    if (std::exchange(updatesCommands, true)) return;
    QTimer::singleShot(0, this, [this] {
        updatesCommands = false;
        actions.Update([this](DesignerCommand command) { return StateOf(command); });
    });
}

void CMDIDesignFrameWnd::ShowMenu(const std::vector<DesignerCommand>& shown, const QPoint& place) {
    QMenu menu;
    actions.Update([this](DesignerCommand command) { return StateOf(command); });
    for (DesignerCommand command : shown) {
        if (command == DesignerCommand::none) {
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

DesignerPane* CMDIDesignFrameWnd::ActivePane() const {
    QMdiSubWindow* window = area->currentSubWindow();
    if (!window || !window->isVisible()) return nullptr;
    if (DesignerPane* pane = paneAround(window->focusWidget())) return pane;
    if (auto* pane = qobject_cast<DesignerPane*>(window->widget())) return pane;
    return window->findChild<DesignerPane*>();
}

UniverseWindows* CMDIDesignFrameWnd::ActiveUniverse() const {
    DesignerPane* pane = ActivePane();
    return pane ? &pane->Universe() : nullptr;
}

void CMDIDesignFrameWnd::ActivationChanged() {
    DesignerPane* pane = ActivePane();
    // Without a pane, the last one may be gone, and its document goes next.
    if (pane != activePane || !pane) {
        if (activePane) activePane->SetActive(false);
        activePane = pane;
        formulaBar->Show(pane ? &pane->Universe().Document().formula : nullptr);
        if (pane) pane->SetActive(true);
    }
    UpdateCommands();
}

QMdiSubWindow& CMDIDesignFrameWnd::AddWindow(QWidget& content) {
    QMdiSubWindow* window = area->addSubWindow(&content);
    // Its menu has Ctrl+W for closing as well, which would leave that key to neither.
    for (QAction* action : window->systemMenu()->actions()) {
        if (!action->shortcut().isEmpty()) action->setShortcut(QKeySequence("Ctrl+F4"));
    }
    return *window;
}

UniverseWindows& CMDIDesignFrameWnd::NewUniverse() {
    return ShowUniverse(std::make_unique<UniverseDocument>());
}

UniverseWindows* CMDIDesignFrameWnd::OpenUniverse(const QString& path) {
    auto confirm = [this](const QString& question, const QString& action) {
        return questions->Confirm(question, action);
    };
    std::optional<QString> chosen = changeableFile(QFileInfo(path).absoluteFilePath(), confirm);
    if (!chosen) return nullptr;
    QString whole = *chosen;
    for (UniverseWindows* universe : universes) {
        if (universe->Document().Path() != whole.toStdString()) continue;
        universe->Show();
        return universe;
    }
    UniverseWindows* opened = nullptr;
    bool isRead = Attempt([&] {
        std::unique_ptr<UniverseDocument> document;
        {
            mavik::BusyTime reading(application.progress);
            document = std::make_unique<UniverseDocument>(whole.toStdString());
        }
        if (MayOpen(*document)) opened = &ShowUniverse(std::move(document));
    });
    if (opened) {
        opened->ReopenStructure();
        if (Settings().checksIntegrityAfterOpen) opened->Integrity().Check(true);
        RememberFile(whole);
        for (const std::string& link : opened->Document().UnreadLinks())
            questions->ShowMessage(
                QString("The linked universe %1 can't be read. Its tables and classes are as they "
                        "were before.")
                    .arg(QString::fromStdString(link)));
    }
    if (!isRead) application.recentFiles.Remove(whole.toStdString());
    return opened;
}

bool CMDIDesignFrameWnd::MayOpen(UniverseDocument& document) {
    const mavik::UniverseDefinition& definition = document.Universe().Definition();
    QString name = QString::fromStdString(document.Name());
    auto ask = [&](const std::string& hash, QString question) {
        if (hash.empty()) return true;
        while (auto typed = questions->AskForPassword(question)) {
            if (isPassword(typed->toStdString(), hash)) return true;
            question = "This isn't the password. " + question;
        }
        return false;
    };
    if (!ask(definition.readPassword, "Password for reading " + name + ":")) return false;
    document.isReadOnly = !ask(definition.writePassword,
                               "Password for changing " + name + " (Cancel opens it for reading only):");
    return true;
}

UniverseWindows& CMDIDesignFrameWnd::ShowUniverse(std::unique_ptr<UniverseDocument> document) {
    auto* universe = new UniverseWindows(*this, std::move(document));
    universes.push_back(universe);
    recoveryCopies[universe] = std::make_unique<RecoveryCopy>(universe->Document());
    connect(universe, &UniverseWindows::closed, this, [this, universe] {
        std::erase(universes, universe);
        recoveryCopies.erase(universe);
        ActivationChanged();
    });
    universe->Show();
    return *universe;
}

void CMDIDesignFrameWnd::OpenChosenUniverses() {
    UniverseWindows* active = ActiveUniverse();
    bool isSaved = active && !active->Document().Path().empty();
    QString folder = QString::fromStdString(
        isSaved ? active->Document().Folder() : application.directories.Path(mavik::Directory::universes));
    for (const QString& path : questions->ChooseUniversesToOpen(folder)) OpenUniverse(path);
}

void CMDIDesignFrameWnd::ArrangeWindows(
    const std::function<void(std::vector<WindowPair>&, const ArrangedArea&)>& arrange) {
    struct Arranged {
        UniverseWindows* universe;
        QMdiSubWindow* first = nullptr;
        QMdiSubWindow* second = nullptr;
    };
    std::vector<Arranged> arranged;
    ArrangedArea place{.width = area->viewport()->width(), .height = area->viewport()->height()};
    place.captionHeight = style()->pixelMetric(QStyle::PM_TitleBarHeight);
    place.leastWidth = 112;
    place.leastHeight = 2 * place.captionHeight;
    QList<QMdiSubWindow*> fromFront = area->subWindowList(QMdiArea::StackingOrder);
    std::ranges::reverse(fromFront);
    for (QMdiSubWindow* window : fromFront) {
        auto universe = std::ranges::find_if(universes, [&](UniverseWindows* open) {
            return std::ranges::count(open->Windows(), window) > 0;
        });
        if (universe == universes.end()) continue;
        if (window->isMinimized()) place.hasMinimised = true;
        if (window->isMinimized()) continue;
        if (window->isMaximized()) window->showNormal();
        auto pair = std::ranges::find(arranged, *universe, &Arranged::universe);
        if (pair == arranged.end()) pair = arranged.insert(arranged.end(), {*universe});
        ((*universe)->Windows().front() == window ? pair->first : pair->second) = window;
    }
    std::vector<WindowPair> pairs;
    for (const Arranged& pair : arranged) pairs.push_back({pair.first != nullptr, pair.second != nullptr});
    arrange(pairs, place);
    auto move = [](QMdiSubWindow* window, const Rectangle& to) {
        if (window) window->setGeometry(to.left, to.top, to.Width(), to.Height());
    };
    for (std::size_t i = 0; i < pairs.size(); i++) {
        move(arranged[i].first, pairs[i].first);
        move(arranged[i].second, pairs[i].second);
    }
}

void CMDIDesignFrameWnd::ShowStatus(const QString& text) {
    statusBar()->showMessage(text);
}

void CMDIDesignFrameWnd::RememberFile(const QString& path) {
    application.recentFiles.Add(path.toStdString());
    actions.ShowRecentFiles(application.recentFiles.Paths());
}

void CMDIDesignFrameWnd::SettingsChanged() {
    application.SaveSettings();
    formulaBar->setVisible(Settings().isFormulaBarShown);
    statusBar()->setVisible(Settings().isStatusBarShown);
    actions.ShowRecentFiles(application.recentFiles.Paths());
    StartRecoveryTimer();
    for (UniverseWindows* universe : universes) Q_EMIT universe->optionsChanged();
}

// ---- Recovery

void CMDIDesignFrameWnd::StartRecoveryTimer() {
    if (!Settings().keepsRecoveryCopies) return recoveryTimer.stop();
    recoveryTimer.start(std::chrono::minutes(Settings().MinutesBetweenSaves()));
}

void CMDIDesignFrameWnd::KeepRecoveryCopies() {
    try {
        for (const auto& [universe, copy] : recoveryCopies) copy->Update();
    } catch (const std::runtime_error& failure) {
        ShowStatus(QString("No recovery copy is kept: ") + failure.what());
    }
}

void CMDIDesignFrameWnd::OfferLostChanges() {
    for (LostChanges& lost : findLostChanges()) {
        RecoveryAnswer answer = questions->AskToRecover(lost.name);
        if (answer == RecoveryAnswer::later) continue;
        if (answer == RecoveryAnswer::recover) {
            if (!MayOpen(*lost.document)) continue;
            ShowUniverse(std::move(lost.document));
            KeepRecoveryCopies();
        }
        forgetLostChanges(lost.copy);
    }
}

void CMDIDesignFrameWnd::OpenOptions(bool showsGraphics) {
    OptionsSheet sheet(*this, ActiveUniverse());
    if (showsGraphics) sheet.ShowGraphics();
    sheet.exec();
}

void CMDIDesignFrameWnd::RunCreationWizard(bool isAtStart) {
    if (!application.modules.IsAvailable("quarl")) return;
    CreationWizard wizard(*this, isAtStart);
    if (wizard.exec() != QDialog::Accepted) return;
    ShowUniverse(wizard.Draft().Result()).commands.Execute(DesignerCommand::showStructure);
}

void CMDIDesignFrameWnd::RunConnectionManager() {
    mavik::ModuleUse<dac::ConnectionManager> manager(application, "DAC");
    if (!manager) return;
    if (UniverseWindows* active = ActiveUniverse()) {
        const mavik::UniverseDefinition& definition = active->Document().Universe().Definition();
        manager->connections.AddOfUniverse(definition.connectionName, definition.connectionText);
    }
    manager->Run(this);
}

void CMDIDesignFrameWnd::OpenCommandLine(const QStringList& arguments) {
    std::vector<std::string> names;
    for (const QString& argument : arguments) names.push_back(argument.toStdString());
    CommandLineFiles files = findFiles(names, application.directories);
    for (const std::string& path : files.found) OpenUniverse(QString::fromStdString(path));
    QStringList missing;
    for (const std::string& name : files.missing) missing << QString::fromStdString(name);
    if (!missing.isEmpty())
        ShowStatus("There is no universe \"" + missing.join("\" and no universe \"") + "\".");
}

void CMDIDesignFrameWnd::changeEvent(QEvent* event) {
    // The area behind the windows keeps the colour that it was made with.
    if (event->type() == QEvent::PaletteChange) area->setBackground(palette().brush(QPalette::Dark));
    QMainWindow::changeEvent(event);
}

void CMDIDesignFrameWnd::closeEvent(QCloseEvent* event) {
    for (UniverseWindows* universe : std::vector(universes)) {
        if (!universe->MayClose()) return event->ignore();
    }
    mavik::Settings places("designer");
    places.Set(toolBarKey, saveState().toBase64().toStdString());
    // Tool bars whose places can't be written stand in their usual ones at the next start.
    (void)places.Save();
    for (UniverseWindows* universe : std::vector(universes)) universe->Close();
    event->accept();
}

void CMDIDesignFrameWnd::dragEnterEvent(QDragEnterEvent* event) {
    if (event->mimeData()->hasUrls()) event->acceptProposedAction();
}

void CMDIDesignFrameWnd::dropEvent(QDropEvent* event) {
    for (const QUrl& url : event->mimeData()->urls()) {
        if (url.isLocalFile()) OpenUniverse(url.toLocalFile());
    }
}
