/*
 * Runs the main window: it sends commands to the code that can do them, manages the windows of
 * macros, console and variables, and decides when they may close. A command goes through Execute,
 * which checks its state and offers it to the active window, then to the host with the engine,
 * then to the frame itself. Signals for activation, caret moves and titles lead to UpdateCommands,
 * which works out the state of commands and bars anew. The pointer editorInFront remembers the
 * macro in use while a pane has the focus. Windows use the host, so they have to be gone before it
 * is.
 */
#include "editor/windows/main_frame.h"

#include <QApplication>
#include <QCloseEvent>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMessageBox>
#include <QMimeData>
#include <QPointer>
#include <QScreen>
#include <QTimer>
#include <ranges>
#include <stdexcept>

#include "editor/text/text_columns.h"
#include "editor/text/text_words.h"
#include "editor/windows/accessible_text.h"
#include "platform/suite_files.h"
#include "windows/engine_text.h"
#include "windows/example_copy.h"
#include "windows/files_to_open.h"
#include "windows/menus/recent_file_items.h"
#include "windows/menus/window_list.h"
#include "windows/screen_room.h"
#include "windows/window_area.h"

static const QString programTitle = "Orx Demo";
static const QString untitledName = "File";  // with a number

static uint32_t instanceFlags(const EngineHost& host) {
    return OrxGetInstanceFlags(host.Instance());
}

MainFrame::MainFrame() : questions(std::make_unique<Questions>(*this)), area(new WindowArea) {
    AccessibleText::Provide();
    setWindowTitle(programTitle);
    QApplication::setWindowIcon(actions[Command::newMacro]->icon());
    setCentralWidget(area);
    area->setActivationOrder(QMdiArea::ActivationHistoryOrder);  // also when a window is closed
    setAcceptDrops(true);
    resize(QSize(1000, 720).boundedTo(screen()->availableSize() * 0.9));
    if (!host.StartEngineInstance()) throw std::runtime_error("the macro engine can't start");
    host.AllowWindows();
    constexpr int readableDelay = 500;  // milliseconds
    host.debugger.ChangeAnimateDelay(readableDelay);
    connect(&bars, &MainBars::callChosen, this, [this](int index) { host.calls.CallStackSelected(index); });
    connect(&bars, &MainBars::callsAreOld, this, [this] {
        // The signal comes from a timer, so the run may have ended in the meantime. In a state
        // other than running, the empty list starts the timer again and this handler asks once
        // more 200 ms later. Running ends the chain, since the bar hides the calls then.
        const RunState state = host.GetRunState();
        if (isIdleState(state)) return;
        host.calls.ShowGoingOn();
        if (state != RunState::running) bars.ShowCallStack({});
    });
    auto* recentItems =
        new RecentFileItems(actions.MenuOf(Command::exit), actions[Command::exit], recentFiles);
    connect(recentItems, &RecentFileItems::chosen, this, &MainFrame::OpenFile);
    new WindowList(actions.MenuOf(Command::tile), *area);
    connect(area, &QMdiArea::subWindowActivated, this, [this] {
        // Only a macro's window replaces the pointer. When the console or the variables are
        // activated it keeps the last macro, which ReturnToMacro and Facts rely on.
        if (auto* editor = dynamic_cast<MacroWindow*>(ActiveWindow())) editorInFront = editor;
        UpdateCommands();
        ShowTitle();
    });
    connect(&help, &HelpWindow::exampleChosen, this, [this](const QString& path) {
        const QString examples = QString::fromStdString(platform::exampleFolder());
        if (examples.isEmpty()) return questions->ShowMessage("The examples aren't installed.");
        OpenFile(examples + '/' + path);
        raise();
        activateWindow();
    });
    UpdateCommands();
}

// The deletions stand in the body, while the members are still alive. The base class would delete
// these children only after the members are gone, but a dialog's destroyed handler, for one, calls
// UpdateCommands, which needs the host and the bars.
MainFrame::~MainFrame() {
    // Windows use the host until they are deleted, which Qt may have postponed for closed ones.
    delete findDialog;
    delete replaceDialog;
    for (QMdiSubWindow* window : area->findChildren<QMdiSubWindow*>()) delete window;
}

// ---- Commands

void MainFrame::Execute(Command command) {
    if (!StateOf(command).isEnabled) return;
    if (isForMacroInFront(host.GetRunState(), command)) ReturnToMacro();
    // Looked up after ReturnToMacro, which may have activated another window. The first of the
    // three that takes the command ends the search, so a window can give a command its own
    // meaning.
    PaneWindow* active = ActiveWindow();
    if (!(active && active->Execute(command)) && !ExecuteInHost(command)) ExecuteHere(command);
    UpdateCommands();
}

bool MainFrame::ExecuteInHost(Command command) {
    switch (command) {
        case Command::run: host.debugger.RunCommand(); break;
        case Command::stepInto: host.debugger.StepIntoCommand(); break;
        case Command::stepOver: host.debugger.StepOverCommand(); break;
        case Command::stepOut: host.debugger.StepOutCommand(); break;
        case Command::animate: host.debugger.AnimateCommand(); break;
        case Command::animateFaster: ChangeAnimateDelay(-Debugger::animateStep); break;
        case Command::animateSlower: ChangeAnimateDelay(Debugger::animateStep); break;
        case Command::pause:
        case Command::escape: host.debugger.PauseOrHalt(); break;
        case Command::stop: host.debugger.Halt(); break;
        case Command::toggleBreakpoint: host.breakpoints.ToggleBreakpointCommand(); break;
        case Command::runToCursor: host.breakpoints.RunToCursorCommand(); break;
        case Command::nextError: host.errors.NextError(); break;
        case Command::previousError: host.errors.PreviousError(); break;
        case Command::logToFile: host.logsToFile = !host.logsToFile; break;
        case Command::dumpAfterCompile:
            host.compiler.dumpAfterCompile = !host.compiler.dumpAfterCompile;
            break;
        case Command::runTimeCallback:
            host.debugger.asksWhileRunning = !host.debugger.asksWhileRunning;
            break;
        case Command::wordUnits:
            OrxSetInstanceFlags(host.Instance(), instanceFlags(host) ^ ORX_INSTANCE_WORD_UNITS);
            break;
        default: return false;
    }
    return true;
}

void MainFrame::ChangeAnimateDelay(int milliseconds) {
    host.debugger.ChangeAnimateDelay(milliseconds);
    const double seconds = host.debugger.AnimateDelay() / 1000.0;
    bars.ShowPrompt(QString("Seconds at each statement: %1").arg(seconds));
}

bool MainFrame::ExecuteHere(Command command) {
    switch (command) {
        case Command::newMacro: OpenEditor(""); break;
        case Command::open:
            if (auto name = questions->ChooseFileToOpen()) OpenFile(*name);
            break;
        case Command::exit: close(); break;
        case Command::find: OpenFindDialog(false); break;
        case Command::replace: OpenFindDialog(true); break;
        case Command::findNext: FindAgain(false); break;
        case Command::findPrevious: FindAgain(true); break;
        case Command::console: Toggle(console); break;
        case Command::variables: Toggle(variables); break;
        case Command::tile: area->tileSubWindows(); break;
        case Command::cascade: Cascade(); break;
        case Command::arrange: Arrange(); break;
        case Command::arrangeIcons: ArrangeIcons(); break;
        case Command::editDialog: EditDialog(); break;
        case Command::closeAll: CloseAll(); break;
        case Command::help: ShowHelp(); break;
        case Command::helpContents: help.ShowPage("first hour"); break;
        case Command::languageReference: help.ShowPage("words"); break;
        case Command::about: ShowAbout(); break;
        default: return false;
    }
    return true;
}

CommandFacts MainFrame::Facts() const {
    CommandFacts facts;
    if (PaneWindow* active = ActiveWindow()) active->AddFactsTo(facts);
    const QMdiSubWindow* macro = editorInFront ? FrameOf(*editorInFront) : nullptr;
    facts.hasMacro = macro && !macro->isMinimized() && !macro->isHidden();  // or it is being closed
    facts.hasSearchText = !search.text.isEmpty();
    facts.isConsoleShown = console;
    facts.areVariablesShown = variables;
    facts.dumpsAfterCompile = host.compiler.dumpAfterCompile;
    facts.logsToFile = host.logsToFile;
    facts.usesWordUnits = instanceFlags(host) & ORX_INSTANCE_WORD_UNITS;
    facts.asksWhileRunning = host.debugger.asksWhileRunning;
    return facts;
}

CommandState MainFrame::StateOf(Command command) const {
    PaneWindow* active = ActiveWindow();
    return commandState(host.GetRunState(), active ? active->Kind() : WindowKind::none, command, Facts());
}

void MainFrame::UpdateCommands() {
    PaneWindow* active = ActiveWindow();
    CommandFacts facts = Facts();
    actions.Update([&](Command command) {
        return commandState(host.GetRunState(), active ? active->Kind() : WindowKind::none, command, facts);
    });
    bars.ShowButtonsFor(host.GetRunState());
    // With the console or the variables active, the last caret position stays on show while there
    // is a macro. It is cleared only when hasMacro is false.
    if (active && active->Kind() == WindowKind::editor) {
        const EditableText& text = active->Pane().Text();
        const TextPosition caret = text.Caret();
        bars.ShowCaretPosition(
            TextPosition{caret.line, shownColumn(text.Lines()[caret.line].text, caret.column)});
    } else if (!facts.hasMacro) {
        bars.ShowCaretPosition({});
    }
    // setWindowModified redraws the title each time.
    bool isModified = active && active->isWindowModified();
    if (windowTitle().contains("[*]") && isModified != isWindowModified()) setWindowModified(isModified);
}

// ---- Windows

PaneWindow* MainFrame::ActiveWindow() const {
    // Unlike activeSubWindow, currentSubWindow still names the window while another program is
    // active. A hidden one counts as none, as after ShowEditors(false).
    QMdiSubWindow* active = area->currentSubWindow();
    return active && active->isVisible() ? dynamic_cast<PaneWindow*>(active->widget()) : nullptr;
}

// Stacking order runs from the bottom up, and inserting at the front turns it round: macros A and
// B with B on top give B, A. ActivateEditorBehind and ShowEditors rely on this order.
std::vector<MacroWindow*> MainFrame::Editors() const {
    std::vector<MacroWindow*> editors;
    for (QMdiSubWindow* window : area->subWindowList(QMdiArea::StackingOrder)) {
        if (auto* editor = dynamic_cast<MacroWindow*>(window->widget()))
            editors.insert(editors.begin(), editor);
    }
    return editors;
}

// The engine's path has question marks for characters outside of its code page.
QString MainFrame::NativeName(const std::string& path) const {
    if (path.find('?') == std::string::npos) return fromEngineText(path);
    return QString::fromStdString(host.files.NativePath(path).native());
}

void MainFrame::AddToRecentFiles(const QString& path) {
    recentFiles.Add(path.toStdString());
}

QMdiSubWindow* MainFrame::FrameOf(PaneWindow& window) const {
    return qobject_cast<QMdiSubWindow*>(window.parentWidget());
}

// Takes a pane into the area. From here on its frame owns it, and closing the frame deletes both.
// The caller shows the window, after setting its place if need be.
QMdiSubWindow* MainFrame::AddWindow(PaneWindow* window) {
    QMdiSubWindow* subWindow = area->addSubWindow(window);
    subWindow->setAttribute(Qt::WA_DeleteOnClose);
    connect(&window->Pane(), &TextEdit::caretMoved, this, &MainFrame::UpdateCommands);
    connect(window, &QWidget::windowTitleChanged, this, &MainFrame::ShowTitle);
    connect(subWindow, &QMdiSubWindow::windowStateChanged, this, &MainFrame::ShowTitle);
    connect(subWindow, &QObject::destroyed, this, &MainFrame::ShowTitle);  // Qt removes the title's star
    return subWindow;
}

// Qt adds the title of a maximized window, unless it finds the title in these brackets.
void MainFrame::ShowTitle() {
    // Put off to the next turn of the event loop, because the signals come in the middle of a
    // change: at destroyed, the frame is already partly taken down and ActiveWindow mustn't meet
    // it. With no active window only the program's title is left.
    QTimer::singleShot(0, this, [this] {
        PaneWindow* active = ActiveWindow();
        QString title = active ? " - [" + active->windowTitle() + "]" : QString();
        setWindowTitle(programTitle + title);
        UpdateCommands();  // whether it is modified too
    });
}

MacroWindow* MainFrame::OpenEditor(const std::string& path) {
    QMdiSubWindow* active = area->currentSubWindow();
    const bool isMaximized = active ? active->isMaximized() : !console && !variables;
    // The next number is only tried here and is used up below by a new macro alone. With a count
    // of 2, a new macro is named File3 and the count becomes 3, while a loaded file leaves it at
    // 2.
    auto window = std::make_unique<MacroWindow>(*this, untitledName + QString::number(untitledCount + 1));
    if (path.empty()) {
        untitledCount++;
    } else if (!window->Document().LoadMacroFile(path)) {
        // The window was never added to the area, so the unique_ptr simply deletes it.
        return nullptr;
    }
    MacroWindow* editor = window.release();
    QMdiSubWindow* subWindow = AddWindow(editor);
    // Set before the window is shown: a maximized one would shrink.
    subWindow->setGeometry(Places().editors);
    if (isMaximized)
        subWindow->showMaximized();
    else
        subWindow->show();
    Activate(*editor);
    return editor;
}

void MainFrame::RecoverMacros() {
    for (LostMacro& lost : findLostMacros()) {
        // OpenEditor raises the count for each macro, so the count from before is kept and
        // compared with the recovered number. From 0, a lost File3 sets it to 3 and the next new
        // macro is File4. A path that leaves no plain number converts to 0, and the old count
        // returns.
        const int countBefore = untitledCount;
        MacroWindow* editor = OpenEditor("");
        editor->Document().Recover(lost.macro);
        editor->Recovery().GoOnWith(std::move(lost.copy));
        // A recovered macro keeps its number, which no new macro gets.
        untitledCount = std::max(countBefore, fromEngineText(lost.macro.path).remove(untitledName).toInt());
    }
}

void MainFrame::KeepRecoveryCopies() {
    for (MacroWindow* editor : Editors()) editor->Recovery().Update();
}

void MainFrame::OpenFile(const QString& name) {
    if (auto file = ChangeableFile(name)) host.files.OpenFileCommand(toEngineName(*file));
}

std::optional<QString> MainFrame::ChangeableFile(const QString& name) {
    return changeableFile(name, [this](const QString& question, const QString& action) {
        return questions->Confirm(question, action);
    });
}

void MainFrame::Activate(PaneWindow& window) {
    area->setActiveSubWindow(FrameOf(window));
    window.Pane().setFocus();
}

void MainFrame::CloseWindow(PaneWindow& window) {
    FrameOf(window)->close();
}

// Otherwise Qt activates the console if it was used after the other macros.
void MainFrame::ActivateEditorBehind(const MacroWindow& closing) {
    // Closing a window in the background changes nothing in front. Otherwise the first other macro
    // in Editors that isn't minimized is the nearest one behind. If there is none, the choice is
    // left to Qt.
    if (ActiveWindow() != &closing) return;
    for (MacroWindow* editor : Editors())
        if (editor != &closing && !FrameOf(*editor)->isMinimized()) return Activate(*editor);
}

// Qt activates each window that is shown. The one in front comes last, so that Ctrl+Tab keeps its order.
void MainFrame::ShowEditors(bool shown) {
    for (MacroWindow* editor : Editors() | std::views::reverse) FrameOf(*editor)->setVisible(shown);
}

void MainFrame::ReturnToMacro() {
    if (editorInFront && !dynamic_cast<MacroWindow*>(ActiveWindow())) Activate(*editorInFront);
}

// Opens or closes a pane and lays out the area anew. The argument must be a member of the frame
// and not a local pointer, because the destroyed handler keeps a reference to it. That handler
// sets it to null whether the pane goes through this command, its own close button or CloseAll,
// and Facts and Places read null as closed.
template <typename Window>
void MainFrame::Toggle(Window*& shown) {
    QPointer<QMdiSubWindow> before = area->currentSubWindow();
    if (shown) {
        delete FrameOf(*shown);
        if (!before && editorInFront) before = FrameOf(*editorInFront);
    } else {
        shown = new Window(*this);
        connect(shown, &QObject::destroyed, this, [&shown] { shown = nullptr; });
        AddWindow(shown)->show();
    }
    Arrange();
    // Showing a pane activates it, so the window from before gets the focus back. Without one, as
    // with the first pane in an empty area, the new pane stays active.
    if (auto* window = before ? dynamic_cast<PaneWindow*>(before->widget()) : nullptr) Activate(*window);
}

// The order of windows makes the active one the last, so that it covers no titles.
void MainFrame::Cascade() {
    QMdiArea::WindowOrder order = area->activationOrder();
    area->setActivationOrder(QMdiArea::StackingOrder);
    area->cascadeSubWindows();
    area->setActivationOrder(order);
}

// All macros get the same place and lie on top of each other. A minimized macro stays an icon,
// while a minimized console or variables window is opened again.
void MainFrame::Arrange() {
    const WindowPlaces places = Places();
    for (QMdiSubWindow* window : area->subWindowList()) {
        QRect place = places.editors;
        if (window->widget() == console) place = places.console;
        if (window->widget() == variables) place = places.variables;
        if (window->isMinimized() && dynamic_cast<MacroWindow*>(window->widget())) continue;
        if (window->isMaximized() || window->isMinimized()) window->showNormal();
        window->setGeometry(place);
    }
}

// The console has the lower quarter, and the variables have the right one of the rest.
MainFrame::WindowPlaces MainFrame::Places() const {
    // An area of 1000 x 800 with both panes gives the macros 750 x 600, the console 1000 x 200
    // below and the variables 250 x 600 on the right. The panes get what is left by subtraction,
    // so rounding down loses no pixel: a height of 801 is split into 600 and 201. A closed pane
    // gets an empty place.
    const QSize whole = area->viewport()->size();
    const int height = console ? whole.height() * 3 / 4 : whole.height();
    const int width = variables ? whole.width() * 3 / 4 : whole.width();
    return {{0, 0, width, height},
            {0, height, whole.width(), whole.height() - height},
            {width, 0, whole.width() - width, height}};
}

// Side by side at the bottom, in as many rows as they need.
void MainFrame::ArrangeIcons() {
    QRect room = area->viewport()->rect();
    QPoint place = room.bottomLeft();
    for (QMdiSubWindow* window : area->subWindowList()) {
        if (!window->isMinimized()) continue;
        // Starts a row above when the icon would stick out: in a room 500 wide, the third of 200
        // each would end at 600. At x = 0 it doesn't wrap, so an icon wider than the room leaves
        // no empty row.
        if (place.x() > 0 && place.x() + window->width() > room.width())
            place = {0, place.y() - window->height()};
        // bottomLeft names the last row of pixels, hence the 1: in a room 600 high y is 599, and a
        // window 30 high goes to 570, covering 570 to 599.
        window->move(place.x(), place.y() - window->height() + 1);
        place.rx() += window->width();
    }
}

void MainFrame::EditDialog() {
    if (auto* editor = dynamic_cast<MacroWindow*>(ActiveWindow())) dialogLink.Edit(*editor);
}

// Another program may have changed files while this one was inactive.
void MainFrame::changeEvent(QEvent* event) {
    QMainWindow::changeEvent(event);
    if (event->type() == QEvent::ActivationChange && isActiveWindow()) ReloadChangedFiles();
}

// A text stays as it is while a macro runs or a dialog is edited.
void MainFrame::ReloadChangedFiles() {
    if (host.runs.Depth() > 0 || !isEnabled()) return;
    for (MacroWindow* editor : Editors()) editor->Document().ReloadIfChanged();
    UpdateCommands();  // updates the star in the title
}

// ---- Closing

bool MainFrame::MayCloseEditors() {
    // Windows can go while a question is open, so the plain pointers become QPointers before the
    // first one is asked. The search stops at the first refusal, and this method itself closes
    // nothing, so the callers can still give up.
    const QPointer<PaneWindow> active = ActiveWindow();
    const std::vector<MacroWindow*> shown = Editors();
    const std::vector<QPointer<MacroWindow>> editors(shown.begin(), shown.end());
    const bool mayClose = std::ranges::all_of(editors, [](const QPointer<MacroWindow>& editor) {
        return !editor || editor->Document().MayClose();  // an earlier question may have closed it
    });
    if (!mayClose && active) Activate(*active);  // questions have activated other windows
    return mayClose;
}

void MainFrame::CloseAll() {
    if (!MayCloseEditors()) return;
    // Deleting skips the close events, so nothing is asked twice. The list is a copy, which the
    // deletions don't disturb. It holds the console and the variables too, and the handler from
    // Toggle sets their pointers to null.
    for (QMdiSubWindow* window : area->subWindowList()) delete window;
    host.errors.ClearErrorList();
    bars.ShowPrompt("");
    UpdateCommands();
}

void MainFrame::closeEvent(QCloseEvent* event) {
    // A close during a run takes two rounds. This one is refused, asks for the halt and sets
    // closesWhenIdle, with which CloseIfAsked closes again later. By then the state has to be
    // idle, and the questions about the macros follow.
    if (!isIdleState(host.GetRunState())) {
        event->ignore();
        if (!questions->ConfirmLoss("A macro still runs. Stop it and close Quillon?", "&Stop and Close"))
            return;
        closesWhenIdle = true;
        return host.debugger.Halt();
    }
    dialogLink.Finish();
    if (!MayCloseEditors()) return event->ignore();
    // Comes after the last question, so that a refused close leaves the help open.
    help.close();
    event->accept();
}

// Clears the wish as it reads it. If the user then refuses to close a macro, the end of a later
// run doesn't close the program.
void MainFrame::CloseIfAsked() {
    // The macro's run is still on the stack.
    if (std::exchange(closesWhenIdle, false)) QTimer::singleShot(0, this, &QWidget::close);
}

void MainFrame::dragEnterEvent(QDragEnterEvent* event) {
    acceptFiles(*event);
}

void MainFrame::dropEvent(QDropEvent* event) {
    acceptFiles(*event);
    for (const QUrl& url : event->mimeData()->urls()) {
        if (url.isLocalFile()) OpenFile(url.toLocalFile());
    }
}

// ---- Finding

TextEdit* MainFrame::ActivePane() const {
    PaneWindow* window = ActiveWindow();
    return window ? &window->Pane() : nullptr;
}

void MainFrame::OpenFindDialog(bool replaces) {
    // A reference to the member and not a copy: the assignment below and the destroyed handler,
    // which runs long after this method, both have to reach the member itself. The two dialogs can
    // exist side by side and share the state in search.
    MacroFindDialog*& dialog = replaces ? replaceDialog : findDialog;
    if (!dialog) {
        auto* opened = new MacroFindDialog(this, search, replaces, [this] { return ActivePane(); });
        connect(opened, &MacroFindDialog::notFound, this, [this, opened](const QString& text) {
            opened->BeginNext();
            ShowNotFound(text);
        });
        connect(opened, &MacroFindDialog::replacedAll, this, [this](std::size_t count) {
            bars.ShowPrompt(QString("Replaced from the caret on: %1").arg(count));
        });
        connect(opened, &QObject::destroyed, this, [this, &dialog] {
            dialog = nullptr;
            UpdateCommands();
        });
        dialog = opened;
        placeInCorner(*dialog);
    }
    dialog->BeginNext();
    dialog->show();
    dialog->raise();
    dialog->activateWindow();
}

// Repeats the last search without a dialog, from the state that the dialogs share. Without a text
// or a pane it only beeps.
void MainFrame::FindAgain(bool backwards) {
    TextEdit* pane = ActivePane();
    if (search.text.isEmpty() || !pane) return host.Beep();
    std::string text = toEngineText(search.text);
    if (!pane->Find({text, search.matchesCase, backwards})) ShowNotFound(search.text);
}

void MainFrame::ShowNotFound(const QString& text) {
    questions->ShowMessage("Not able to find '" + text + "'");
}

// ---- Help

void MainFrame::ShowHelp() {
    TextEdit* pane = ActivePane();
    if (pane) {
        const TextLines& lines = pane->Text().Lines();
        TextPosition start = wordRangeAt(lines, pane->Text().Caret()).start;
        QString word = fromEngineText(wordAt(lines, pane->Text().Caret()));
        // In box.show with the caret in show, the word starts at column 4 and column 3 holds the
        // dot, so the page .show is tried first and then show. A word at column 0 has nothing
        // before it to look at.
        bool isMember = start.column > 0 && lines[start.line].text[start.column - 1] == '.';
        if ((isMember && HelpOnWord('.' + word)) || HelpOnWord(word)) return;
    }
    Execute(Command::helpContents);
}

bool MainFrame::HelpOnWord(const QString& word) {
    return help.ShowPage(word);
}

void MainFrame::ShowAbout() {
    constexpr int iconSize = 64;
    QMessageBox box(QMessageBox::NoIcon, "About ORX",
                    "<b>Quillon</b><p>Writes, runs and debugs macros of the engine ORX.</p>", QMessageBox::Ok,
                    this);
    // This is the icon that the constructor set for the whole application.
    box.setIconPixmap(windowIcon().pixmap(iconSize));
    box.setTextFormat(Qt::RichText);
    box.exec();
}
