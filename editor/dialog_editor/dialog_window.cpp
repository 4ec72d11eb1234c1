/*
 * Connects the design with the canvas, the control list, the properties and the macro editor.
 * Changes arrive as steps: Do applies a step to the design, reports a refusal or what the macro
 * needs, and Refresh then brings all parts up to date. `sent` holds the text that the macro has,
 * and comparing it with the design's text decides whether the window is modified, what goes to
 * keepUnsent and whether closing asks. A trial runs inside Try, and a wish to close that comes
 * meanwhile waits until it is over.
 */
#include "editor/dialog_editor/dialog_window.h"

#include <QApplication>
#include <QClipboard>
#include <QCloseEvent>
#include <QMessageBox>
#include <QScrollArea>
#include <QStatusBar>
#include <QTimer>

#include "editor/dialog_editor/control_list.h"
#include "editor/dialog_editor/dialog_canvas.h"
#include "editor/dialog_editor/dialog_trial.h"
#include "editor/dialog_editor/properties_panel.h"
#include "windows/engine_text.h"
#include "windows/menus/command_drawings.h"
#include "windows/question_box.h"
#include "windows/window_numbers.h"

// The order counts: `sent` reads the design, which is declared before it, the menus connect to the
// canvas and create the actions that MakeParts and Refresh use, and MakeArrangeMenu has to come
// before MakeParts.
DialogWindow::DialogWindow()
    : sent(design.Block().Text()),
      canvas(new DialogCanvas(design)),
      area(new QScrollArea),
      controls(new ControlList(design)),
      properties(new PropertiesPanel(design)) {
    static constexpr Stroke icon[] = {{Ink::line, drawnDialog}, {Ink::blue, drawnDialogButton}};
    QApplication::setWindowIcon(drawnIcon(icon));
    MakeFileMenu();
    MakeEditMenu();
    MakeInsertMenu();
    MakeArrangeMenu();
    MakeParts();
    connect(canvas, &DialogCanvas::wanted, this, &DialogWindow::Do);
    connect(canvas, &DialogCanvas::editing, properties, &PropertiesPanel::EditText);
    connect(controls, &ControlList::wanted, this, &DialogWindow::Do);
    connect(controls, &ControlList::editing, properties, &PropertiesPanel::EditText);
    connect(properties, &PropertiesPanel::wanted, this, &DialogWindow::Do);
    connect(properties, &PropertiesPanel::finished, canvas, [this] { canvas->setFocus(); });
    Refresh();
    canvas->setFocus();
}

// The base class deletes the child widgets after the design and the other members are gone, so by
// then nothing may call back into this class.
DialogWindow::~DialogWindow() {
    disconnect(properties, nullptr, this, nullptr);  // its fields emit their texts while they are destroyed
    disconnect(controls, nullptr, this, nullptr);
    hide();  // the focused field reads the design when it loses the focus
}

void DialogWindow::Open(const DialogContents& dialog) {
    design = DialogDesign(dialog.text, dialog.dialogName);
    design.UseWordUnits(dialog.wordUnits);
    // An empty text stands for a new dialog, which counts as sent until it is changed. Otherwise
    // the text is kept as it came, so a design that writes it differently counts as unsent.
    sent = dialog.text.empty() ? design.Block().Text() : dialog.text;
    Refresh();
    if (design.Block().IncludesFile())
        ShowNotice("Controls of included files belong to the dialog, but aren't shown.");
}

// ---- Changes

bool DialogWindow::Do(const DialogStep& step) {
    const DialogBlock before = design.Block();
    const Refusal refusal = step(design);
    if (!refusal.empty()) {
        QApplication::beep();
        ShowNotice(QString::fromStdString(refusal));
    } else if (std::string needed = neededInMacro(design.Block(), before); !needed.empty()) {
        ShowNotice(fromEngineText(needed));
    } else if (!(design.Block() == before)) {
        // A step that changes only the selection leaves the last message in place.
        statusBar()->clearMessage();
    }
    Refresh();
    return refusal.empty();
}

bool DialogWindow::DoCommand(const DialogStep& step) {
    // If the typed text isn't accepted, the step doesn't run at all.
    return properties->TakeWhatIsTyped() && Do(step);
}

void DialogWindow::Refresh() {
    canvas->Refresh();
    controls->Refresh();
    properties->Refresh();
    undo->setEnabled(design.History().CanUndo());
    redo->setEnabled(design.History().CanRedo());
    for (QAction* action : {cut, copy, remove, earlier, later})
        action->setEnabled(!design.Selection().All().empty());
    // The others are aligned to the last one, so at least two are needed.
    for (QAction* action : alignments) action->setEnabled(design.Selection().All().size() > 1);
    // Qt shows its mark for a modified window at "[*]", as setWindowModified tells it.
    setWindowTitle(fromEngineText(design.Line(0).Name()) + "[*] - Dialog Editor");
    setWindowModified(!IsSent());
    // Runs at each refresh, so the copy follows each change and is emptied as soon as the macro
    // has the same text.
    keepUnsent(Unsent());
    // After the canvas is resized, and not during a drag.
    if (QApplication::mouseButtons() == Qt::NoButton) QTimer::singleShot(0, this, &DialogWindow::ShowChosen);
}

std::string DialogWindow::Unsent() const {
    const std::string text = design.Block().Text();
    // The texts decide, not the history: a change that is undone by hand counts as sent again.
    return text == sent ? "" : text;
}

void DialogWindow::ShowChosen() {
    if (design.Selection().All().empty()) return;
    const QRect chosen = canvas->PixelsOf(placeOf(design.Chosen()));
    // The top left corner comes last, so it is the one that stays visible if the control is larger
    // than the area.
    for (QPoint corner : {chosen.bottomRight(), chosen.topLeft()})
        area->ensureVisible(corner.x(), corner.y(), 8, 8);
}

void DialogWindow::ShowNotice(const QString& text) {
    constexpr int time = 10000;  // milliseconds
    statusBar()->showMessage(text, time);
}

void DialogWindow::Try() {
    // The window may still get events while the trial runs, so a second F5 has to be stopped here.
    if (std::exchange(isTrying, true)) return;
    properties->TakeWhatIsTyped();
    std::string problem = tryDialog(design.Block(), numberOfWindow(*this));
    isTrying = false;
    if (!problem.empty()) ShowNotice("The dialog can't be shown: " + fromEngineText(problem));
    // Needs `isTrying` to be false again, or CloseUnlessChanged would only put the closing off
    // once more.
    if (std::exchange(closesAfterTrial, false)) CloseUnlessChanged();
}

// ---- The macro

void DialogWindow::Update() {
    if (!properties->TakeWhatIsTyped()) return;
    const std::string text = design.Block().Text();
    // If there is no macro editor or it refuses, `sent` stays as it was, and the dialog still
    // counts as unsent.
    if (send && send(text)) {
        sent = text;
        ShowNotice("The dialog is in the macro.");
    } else {
        QApplication::clipboard()->setText(fromEngineText(text).replace("\r\n", "\n"));
        QMessageBox::warning(
            this, "Dialog Editor",
            "No macro editor waits for this dialog. Its text is on the clipboard now: paste it "
            "into the macro.");
    }
    Refresh();
}

// Compares without indents, as the macro editor indents a new dialog.
static bool isSameDialog(const DialogBlock& block, const DialogBlock& other) {
    // The number and the order of the lines have to agree as well.
    return std::ranges::equal(block.Lines(), other.Lines(), {}, &DialogLine::Statement,
                              &DialogLine::Statement);
}

bool DialogWindow::OpenUnlessChanged(const DialogContents& dialog) {
    properties->TakeWhatIsTyped();
    statusBar()->clearMessage();  // the message may be that there is no macro editor
    const QString question = "The dialog \"%1\" has changes that are in no macro. Discard them?";
    // Asks only if something would be lost: neither for a sent dialog nor if the macro's dialog
    // says the same as this one.
    if (!IsSent() && !isSameDialog(DialogBlock(dialog.text), design.Block()) &&
        !confirmLoss(this, "Dialog Editor", question.arg(fromEngineText(design.Line(0).Name())), "&Discard"))
        return false;
    Open(dialog);
    return true;
}

void DialogWindow::MarkSent(const std::string& text) {
    // Typed text goes into the design first, so the comparison with `sent` includes it. If the
    // design differs from the given text, the window stays modified.
    properties->TakeWhatIsTyped();
    sent = text;
    Refresh();
}

void DialogWindow::CloseUnlessChanged() {
    // During a trial this only leaves a note, and Try calls again when the trial is over.
    closesAfterTrial = isTrying;
    if (isTrying) return;
    send = nullptr;
    // Replaced by a function that does nothing, as Refresh calls it without asking whether it is
    // set. Both go before the typed text is taken, which may lead to a refresh.
    keepUnsent = [](const std::string&) {};
    properties->TakeWhatIsTyped();
    if (IsSent()) {
        close();
    } else {
        ShowNotice("The macro editor has ended. Ctrl+S puts the dialog on the clipboard.");
    }
}

void DialogWindow::closeEvent(QCloseEvent* event) {
    if (!properties->TakeWhatIsTyped()) return event->ignore();
    if (IsSent()) return event->accept();
    const int answer = askAboutChanges(this, "Dialog Editor",
                                       "The dialog has been changed. Save it in the macro before closing?",
                                       QMessageBox::Save);
    if (answer == QMessageBox::Save) Update();
    // Saving may fail, and then Update has put the text on the clipboard and the window stays
    // open. Cancelling keeps it open too.
    const bool mayClose = answer == QMessageBox::Discard || IsSent();
    // Discarded changes mustn't come back as a recovered dialog.
    if (mayClose) keepUnsent("");
    event->setAccepted(mayClose);
}
