#include "editor/dialog_editor/dialog_window.h"

#include <QApplication>
#include <QClipboard>
#include <QCloseEvent>
#include <QDockWidget>
#include <QMenuBar>
#include <QMessageBox>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>
#include <QStatusBar>
#include <QToolBar>

#include "editor/dialog_editor/dialog_canvas.h"
#include "editor/dialog_editor/properties_panel.h"
#include "windows/engine_text.h"

DialogWindow::DialogWindow()
    : sent(block), canvas(new DialogCanvas(block)), properties(new PropertiesPanel(block)) {
    auto* area = new QScrollArea;
    area->setWidget(canvas);
    area->setWidgetResizable(true);
    area->setFocusPolicy(Qt::NoFocus);
    setCentralWidget(area);
    auto* dock = new QDockWidget("Properties");
    dock->setFeatures(QDockWidget::NoDockWidgetFeatures);
    dock->setWidget(properties);
    addDockWidget(Qt::RightDockWidgetArea, dock);
    MakeMenus();
    resize(QSize(860, 560).boundedTo(screen()->availableSize() * 0.9));

    connect(canvas, &DialogCanvas::chosen, this, &DialogWindow::Select);
    connect(canvas, &DialogCanvas::placed, this, &DialogWindow::Place);
    connect(properties, &PropertiesPanel::chosen, this, &DialogWindow::Select);
    connect(properties, &PropertiesPanel::changed, this,
            [this](const std::function<bool(DialogLine&)>& change) {
                Change([&](DialogBlock& changed) { return change(changed.Lines()[selected]); });
            });
    Select(0);
    canvas->setFocus();
}

DialogWindow::~DialogWindow() {
    disconnect(properties, nullptr, this, nullptr);  // its fields tell what was typed once more while they go
}

void DialogWindow::MakeMenus() {
    QMenu* file = menuBar()->addMenu("&File");
    update = file->addAction("&Update Macro", QKeySequence("Ctrl+S"), this, &DialogWindow::Update);
    file->addSeparator();
    file->addAction("&Close", QKeySequence("Alt+F4"), this, &QWidget::close);

    QMenu* edit = menuBar()->addMenu("&Edit");
    undo = edit->addAction("&Undo", QKeySequence("Ctrl+Z"), this, [this] { Step(done, undone); });
    redo = edit->addAction("&Redo", QKeySequence("Ctrl+Y"), this, [this] { Step(undone, done); });
    edit->addSeparator();
    remove = edit->addAction("&Delete", this, &DialogWindow::Delete);
    remove->setShortcut(QKeySequence("Del"));

    QMenu* controls = menuBar()->addMenu("&Insert");
    QToolBar* bar = addToolBar("Dialog");
    bar->setMovable(false);
    bar->addActions({update, undo, redo, remove});
    for (const ControlKind& kind : controlKinds())
        controls->addAction(fromEngineText(kind.keyword), this, [this, &kind] { Add(kind); });
    QAction* add = bar->addAction("Insert");
    add->setMenu(controls);
    connect(add, &QAction::triggered, this, [controls] { controls->popup(QCursor::pos()); });
}

void DialogWindow::Open(const std::string& text) {
    block = DialogBlock(text);
    sent = block;
    done.clear();
    undone.clear();
    Select(0);
}

void DialogWindow::ShowFont(const QFont& font) {
    canvas->setFont(font);
}

void DialogWindow::Select(std::size_t line) {
    selected = line < block.Lines().size() && block.Lines()[line].Kind() ? line : 0;
    canvas->Show(selected);
    properties->Show(selected);
    undo->setEnabled(!done.empty());
    redo->setEnabled(!undone.empty());
    remove->setEnabled(selected > 0);
    setWindowTitle(fromEngineText(block.Lines()[0].Name()) + "[*] - Dialog Editor");
    setWindowModified(!IsSent());
}

void DialogWindow::Change(const std::function<bool(DialogBlock&)>& change) {
    DialogBlock before = block;
    if (!change(block)) {
        QApplication::beep();
        statusBar()->showMessage(
            "This can only be changed in the macro's text, isn't a name, or has letters that macros can't "
            "hold.",
            5000);
        block = before;
    }
    if (!(block == before)) {
        done.push_back(std::move(before));
        undone.clear();
    }
    Select(selected);
}

void DialogWindow::Step(std::vector<DialogBlock>& from, std::vector<DialogBlock>& to) {
    if (from.empty()) return;
    to.push_back(std::exchange(block, from.back()));
    from.pop_back();
    Select(selected);
}

void DialogWindow::Place(const QRect& place) {
    Change([&](DialogBlock& changed) {
        DialogLine& line = changed.Lines()[selected];
        QRect before = canvas->PlaceOf(selected);
        bool isDone = true;
        auto set = [&](Measure measure, int from, int to) {
            if (from != to) isDone &= line.SetNumber(measure, to);
        };
        set(Measure::x, before.x(), place.x());
        set(Measure::y, before.y(), place.y());
        set(Measure::width, before.width(), place.width());
        set(Measure::height, before.height(), place.height());
        return isDone;
    });
}

void DialogWindow::Add(const ControlKind& kind) {
    std::size_t added = selected;
    Change([&](DialogBlock& changed) {
        added = changed.Add(kind, 8, 8);
        return true;
    });
    Select(added);
    canvas->setFocus();
}

void DialogWindow::Delete() {
    Change([&](DialogBlock& changed) {
        changed.Remove(selected);
        return true;
    });
    Select(0);
}

// ---- The macro

// A line edit gives its text away when it loses the focus.
void DialogWindow::TakeWhatIsTyped() {
    QWidget* focused = QApplication::focusWidget();
    if (!focused || !properties->isAncestorOf(focused)) return;
    focused->clearFocus();
    focused->setFocus();
}

void DialogWindow::Update() {
    TakeWhatIsTyped();
    std::string text = block.Text();
    if (send(text)) {
        statusBar()->showMessage("The dialog is in the macro.", 5000);
    } else {
        QApplication::clipboard()->setText(fromEngineText(text).replace("\r\n", "\n"));
        QMessageBox::warning(
            this, "Dialog Editor",
            "No macro editor takes the dialog. Its text is on the clipboard: paste it into the macro.");
    }
    sent = block;
    Select(selected);
}

void DialogWindow::CloseUnlessChanged() {
    send = [](const std::string&) { return false; };
    TakeWhatIsTyped();
    if (IsSent()) {
        close();
    } else {
        statusBar()->showMessage("The macro editor has gone. Update puts the dialog on the clipboard.");
    }
}

void DialogWindow::closeEvent(QCloseEvent* event) {
    TakeWhatIsTyped();
    if (IsSent()) return event->accept();
    auto answers = QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel;
    QMessageBox question(QMessageBox::Question, "Dialog Editor",
                         "The dialog has been changed. Update the macro before closing?", answers, this);
    question.setDefaultButton(QMessageBox::Save);
    question.button(QMessageBox::Save)->setText("&Update");
    int answer = question.exec();
    if (answer == QMessageBox::Save) Update();
    event->setAccepted(answer != QMessageBox::Cancel);
}
