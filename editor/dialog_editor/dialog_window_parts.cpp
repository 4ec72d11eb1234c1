// The menus, bars and docks of the dialog editor's window.

#include <QApplication>
#include <QClipboard>
#include <QDockWidget>
#include <QMenuBar>
#include <QScreen>
#include <QScrollArea>
#include <QStatusBar>
#include <QToolBar>
#include <QToolButton>
#include <QVBoxLayout>

#include "editor/dialog_editor/control_list.h"
#include "editor/dialog_editor/dialog_canvas.h"
#include "editor/dialog_editor/dialog_window.h"
#include "editor/dialog_editor/properties_panel.h"
#include "windows/engine_text.h"

// Makes a menu entry that runs its step through DoCommand, so typed text is applied first and
// refusals are shown. The step is copied into the entry, as it is used long after this call.
QAction* DialogWindow::AddStep(QMenu* menu, const QString& text, const QKeySequence& keys,
                               const DialogStep& step) {
    return menu->addAction(text, keys, this, [this, step] { DoCommand(step); });
}

// Has to run before MakeEditMenu, which looks up the tool bar by the object name given here.
// Update and Try aren't steps: they take the typed text themselves and don't go through Do.
void DialogWindow::MakeFileMenu() {
    QMenu* menu = menuBar()->addMenu("&File");
    update = menu->addAction("&Update Macro", QKeySequence("Ctrl+S"), this, &DialogWindow::Update);
    QAction* trial = menu->addAction("&Try It", QKeySequence("F5"), this, &DialogWindow::Try);
    menu->addSeparator();
    menu->addAction("&Close", QKeySequence("Alt+F4"), this, &QWidget::close);
    QToolBar* bar = addToolBar("Dialog");
    bar->setObjectName("bar");
    bar->setMovable(false);
    bar->addActions({update, trial});
    bar->addSeparator();
}

void DialogWindow::MakeEditMenu() {
    QMenu* menu = menuBar()->addMenu("&Edit");
    auto copyChosen = [](DialogDesign& design) {
        // The engine's text ends its lines with "\r\n", while Qt's clipboard text uses "\n".
        QApplication::clipboard()->setText(fromEngineText(design.Copy()).replace("\r\n", "\n"));
        return Refusal();
    };
    // Undo and redo return an empty refusal, as Refresh disables them when there is nothing to
    // undo or redo.
    undo = AddStep(menu, "&Undo", QKeySequence("Ctrl+Z"), [](DialogDesign& design) {
        design.Undo();
        return Refusal();
    });
    redo = AddStep(menu, "&Redo", QKeySequence("Ctrl+Y"), [](DialogDesign& design) {
        design.Redo();
        return Refusal();
    });
    menu->addSeparator();
    cut = AddStep(menu, "Cu&t", QKeySequence("Ctrl+X"), [=](DialogDesign& design) {
        // Copies first, since Delete takes the chosen controls out of the design.
        copyChosen(design);
        return design.Delete();
    });
    copy = AddStep(menu, "&Copy", QKeySequence("Ctrl+C"), copyChosen);
    // Isn't kept in a member, so Refresh never disables it. Whether the clipboard holds something
    // usable is decided by Paste, which may refuse.
    QAction* paste = AddStep(menu, "&Paste", QKeySequence("Ctrl+V"), [](DialogDesign& design) {
        return design.Paste(toEngineText(QApplication::clipboard()->text()));
    });
    remove =
        AddStep(menu, "&Delete", QKeySequence("Del"), [](DialogDesign& design) { return design.Delete(); });
    menu->addSeparator();
    AddStep(menu, "Select &All", QKeySequence("Ctrl+A"), [](DialogDesign& design) {
        design.ChooseAll();
        return Refusal();
    });
    findChild<QToolBar*>("bar")->addActions({undo, redo, cut, copy, paste, remove});
}

// Gives each name a mnemonic of its own.
static QString withMnemonic(QString name, QString& taken) {
    // `taken` collects the capitals used so far. "Button" becomes "&Button", and a following "Box"
    // finds its B taken and becomes "B&ox". If all its letters are taken, a name stays without a
    // mnemonic.
    for (int i = 0; i < name.size(); i++) {
        QChar letter = name[i].toUpper();
        if (!letter.isLetter() || taken.contains(letter)) continue;
        taken += letter;
        return name.insert(i, '&');
    }
    return name;
}

void DialogWindow::MakeInsertMenu() {
    QMenu* menu = menuBar()->addMenu("&Insert");
    auto* bar = new QToolBar("Insert");
    bar->setMovable(false);
    addToolBar(Qt::LeftToolBarArea, bar);
    QString taken;
    for (const ControlKind& kind : controlKinds()) {
        QString name = withMnemonic(fromEngineText(kind.keyword), taken);
        // The menu and the bar share one action. It refers to `kind` instead of copying it, so the
        // list of kinds has to outlive the window. The inner function may refer to local names, as
        // DoCommand runs it before it returns.
        bar->addAction(menu->addAction(name, this, [this, &kind] {
            if (DoCommand([&](DialogDesign& design) { return design.Add(kind); })) properties->EditText();
        }));
    }
}

void DialogWindow::MakeArrangeMenu() {
    QMenu* menu = menuBar()->addMenu("&Arrange");
    // Kept in members, because Refresh enables them with the selection and MakeParts puts them on
    // buttons.
    earlier = AddStep(menu, "&Earlier in Order", QKeySequence("Alt+Up"),
                      [](DialogDesign& design) { return design.MoveInOrder(false); });
    later = AddStep(menu, "&Later in Order", QKeySequence("Alt+Down"),
                    [](DialogDesign& design) { return design.MoveInOrder(true); });
    menu->addSeparator();
    struct Row {
        const char* text;
        Alignment alignment;
    };
    // The mnemonics differ from each other and from those of the other entries: L belongs to
    // "Later", so "Left" uses its F. The alignment is copied into the step, as the rows are gone
    // after the loop.
    for (const Row& row : {Row{"Align Le&ft", Alignment::left}, Row{"Align &Right", Alignment::right},
                           Row{"Align &Top", Alignment::top}, Row{"Align &Bottom", Alignment::bottom},
                           Row{"Same &Width", Alignment::width}, Row{"Same &Height", Alignment::height}})
        alignments.push_back(AddStep(menu, row.text, {}, [alignment = row.alignment](DialogDesign& design) {
            return design.Align(alignment);
        }));
    menu->addSeparator();
    QAction* grid = menu->addAction("&Grid");
    grid->setCheckable(true);
    // Set before the connection, so the canvas isn't told about this first state, only about later
    // changes.
    grid->setChecked(true);
    connect(grid, &QAction::toggled, canvas, &DialogCanvas::SnapToGrid);
}

void DialogWindow::MakeParts() {
    area->setWidget(canvas);
    // Lets the canvas grow with the area when there is more room than it needs.
    area->setWidgetResizable(true);
    // Keeps the keyboard focus on the canvas, as the area would use the arrow keys for scrolling.
    area->setFocusPolicy(Qt::NoFocus);
    setCentralWidget(area);

    auto* order = new QWidget;
    auto* column = new QVBoxLayout(order);
    auto* buttons = new QHBoxLayout;
    column->addWidget(controls);
    column->addLayout(buttons);
    for (QAction* action : {earlier, later}) {
        auto* button = new QToolButton;
        // The button takes its text, state and effect from the action, so it is disabled together
        // with the menu entry.
        button->setDefaultAction(action);
        buttons->addWidget(button);
    }
    for (auto [title, part] : {std::pair<const char*, QWidget*>{"Controls in the Order of Tab", order},
                               {"Properties", properties}}) {
        auto* dock = new QDockWidget(title);
        // The docks can't be closed, moved or detached, so no menu is needed to bring them back.
        dock->setFeatures(QDockWidget::NoDockWidgetFeatures);
        dock->setWidget(part);
        addDockWidget(Qt::RightDockWidgetArea, dock);
    }
    // The first call creates the bar, so its space is there before the first message.
    statusBar();
    // On a screen with 1000 by 700 available, the window gets 900 by 630.
    resize(QSize(1080, 720).boundedTo(screen()->availableSize() * 0.9));
}
