#include "editor/dialog_editor/dialog_window.h"

#include <QApplication>
#include <QClipboard>
#include <QCloseEvent>
#include <QMessageBox>
#include <QPushButton>
#include <QScrollArea>
#include <QStatusBar>
#include <QTimer>

#include "editor/dialog_editor/control_list.h"
#include "editor/dialog_editor/dialog_canvas.h"
#include "editor/dialog_editor/dialog_trial.h"
#include "editor/dialog_editor/properties_panel.h"
#include "editor/text/editable_text.h"
#include "windows/engine_text.h"
#include "windows/menus/command_drawings.h"
#include "windows/unknown_characters.h"
#include "windows/window_numbers.h"

static TextLines linesOf(const std::string& text) {
    EditableText lines;
    lines.rules.keptTabs = KeptTabs::quoted;
    lines.Load(text);
    return lines.Lines();
}

DialogWindow::DialogWindow()
    : sent(design.Block().Text()),
      watched(design.Block()),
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
    connect(properties, &PropertiesPanel::typed, this, &DialogWindow::FollowTyping);
    connect(properties, &PropertiesPanel::finished, canvas, [this] { canvas->setFocus(); });
    Refresh();
    canvas->setFocus();
}

DialogWindow::~DialogWindow() {
    KeepFormerTexts();
    disconnect(properties, nullptr, this, nullptr);  // its fields tell what was typed once more while they go
    disconnect(controls, nullptr, this, nullptr);
    hide();  // the field with the focus looks at the dialog then, which must still be there
}

void DialogWindow::Open(const DialogContents& dialog) {
    KeepFormerTexts();
    design = DialogDesign(dialog.text, dialog.dialogName);
    properties->ForgetRefused();
    sent = dialog.text.empty() ? design.Block().Text() : dialog.text;
    watched = design.Block();
    formerTexts = {};
    keptLines = {};
    keptLines.Add(linesOf(sent));
    TakeSettings(dialog);
    if (design.Block().IncludesFile())
        Tell("Controls of included files belong to the dialog, but aren't shown.");
}

// Those of the macro editor.
void DialogWindow::TakeSettings(const DialogContents& dialog) {
    design.UseWordUnits(dialog.wordUnits);
    design.UseConstants(dialog.constants);
    macroName = dialog.macroName;
    if (!dialog.fontName.empty())
        canvas->setFont(QFont(fromEngineText(dialog.fontName), std::max(dialog.fontSize, 1)));
    Refresh();
}

// ---- Changes

void DialogWindow::Do(const DialogStep& step) {
    const DialogBlock before = design.Block();
    if (Refusal refusal = step(design); !refusal.empty()) {
        QApplication::beep();
        Tell(QString::fromStdString(refusal));
    } else if (std::string needed = neededInMacro(design.Block(), before); !needed.empty()) {
        Tell(fromEngineText(needed));
    } else if (!(design.Block() == before)) {
        statusBar()->clearMessage();
    }
    Refresh();  // first, as the fields may still show another control
    Watch(Written(), design.History().CanRedo());
}

// What went from a field before the dialog got it was written too.
void DialogWindow::FollowTyping() {
    Watch(Written(), false);
    KeepUnsent();
}

void DialogWindow::Watch(const DialogBlock& present, bool isBroughtBack) {
    if (present == watched) return;
    formerTexts.Watch(linesOf(watched.Text()), watched.LettersTakenBy(present),
                      isBroughtBack ? 0 : present.LettersTakenBy(watched));
    watched = present;
    KeepFormerTexts();  // at once: whoever kills this program leaves it no time
}

void DialogWindow::KeepFormerTexts() {
    const TextLines present = linesOf(watched.Text());
    for (const FormerText& former : formerTexts.All()) {
        if (keptLines.LettersLost(*former, present) <= someLetters) continue;
        keepFormer(former->TextIn({{}, former->End()}));
        keptLines.Add(*former);
        Tell("What was taken out stays for a week: File > Open Former Version in the macro editor");
    }
}

void DialogWindow::Discard() {
    const std::string discarded = Written().Text();
    keepFormer(discarded);
    keptLines.Add(linesOf(discarded));
}

void DialogWindow::DoCommand(const DialogStep& step) {
    properties->TakeWhatIsTyped();
    Do(step);
}

// Whoever copies lines of a macro hears which of them the dialog doesn't get: they may be controls with a
// slip.
void DialogWindow::Paste() {
    const std::string copied = toEngineText(QApplication::clipboard()->text());
    bool isPasted = false;
    DoCommand([&](DialogDesign& changed) {
        const Refusal refusal = changed.Paste(copied);
        isPasted = refusal.empty();
        return refusal;
    });
    QStringList others;
    for (const std::string& line : linesWithoutControls(copied)) others += fromEngineText(line).simplified();
    if (isPasted && !others.isEmpty()) Tell("Not pasted, as it is no control: " + others.join("; "));
}

void DialogWindow::Refresh() {
    canvas->Refresh();
    controls->Refresh();
    properties->Refresh();
    undo->setEnabled(design.History().CanUndo());
    redo->setEnabled(design.History().CanRedo());
    for (QAction* action : {cut, copy, remove, earlier, later})
        action->setEnabled(!design.Selection().All().empty());
    setWindowTitle(fromEngineText(design.Line(0).Name()) + "[*] - Dialog Editor");
    setWindowModified(!IsSent());
    KeepUnsent();
    // Once the canvas has its new size, and not while the mouse holds something on it.
    if (QApplication::mouseButtons() == Qt::NoButton) QTimer::singleShot(0, this, &DialogWindow::ShowChosen);
}

void DialogWindow::KeepUnsent() {
    const std::string unsent = Unsent();
    keepUnsent(unsent);
    keepCopy(unsent, left);
}

DialogDesign DialogWindow::Typed() const {
    DialogDesign typed = design;
    for (const auto& text : properties->WhatIsTyped()) text.take(typed);
    return typed;
}

DialogBlock DialogWindow::Written() const {
    DialogBlock block = Typed().Block();
    for (const auto& [control, text] : properties->RefusedTexts()) {
        if (text.size() <= qsizetype(someLetters)) continue;
        const std::string known = toEngineText(withKnownCharacters(text.simplified()));
        block.Insert(block.LineOf(control) + 1, "' The dialog can't have this text: " + known);
    }
    return block;
}

std::string DialogWindow::Unsent() const {
    const std::string text = Written().Text();
    return text == sent ? "" : text;
}

void DialogWindow::ShowChosen() {
    if (design.Selection().All().empty()) return;
    const QRect chosen = canvas->PixelsOf(placeOf(design.Chosen()));
    for (QPoint corner : {chosen.bottomRight(), chosen.topLeft()})
        area->ensureVisible(corner.x(), corner.y(), 8, 8);
}

QRect DialogWindow::SubjectOnScreen() const {
    const QRect seen = canvas->PixelsOf(placeOf(design.Line(0))) & canvas->visibleRegion().boundingRect();
    return {canvas->mapToGlobal(seen.topLeft()), seen.size()};
}

void DialogWindow::Tell(const QString& text) {
    constexpr int time = 10000;  // milliseconds
    statusBar()->showMessage(text, time);
}

void DialogWindow::Try() {
    if (std::exchange(isTrying, true)) return;
    properties->TakeWhatIsTyped();
    std::string problem = tryDialog(design.Block(), numberOfWindow(*this));
    isTrying = false;
    if (!problem.empty()) Tell("The dialog can't be shown: " + fromEngineText(problem));
    if (std::exchange(closesAfterTrial, false)) CloseUnlessChanged();
}

// ---- The macro

void DialogWindow::CopyWholeDialog() const {
    QApplication::clipboard()->setText(fromEngineText(design.Block().Text()).replace("\r\n", "\n"));
}

void DialogWindow::Update() {
    properties->TakeWhatIsTyped();
    const std::string text = design.Block().Text();
    if (send && send(text)) {
        sent = text;
        Tell(properties->RefusedTexts().empty()
                 ? "The dialog is in the macro."
                 : "The dialog is in the macro, but without a text that it can't have.");
    } else {
        CopyWholeDialog();
        QMessageBox::warning(
            this, "Dialog Editor",
            "No macro editor waits for this dialog. Its text is on the clipboard now: paste it "
            "into the macro.");
    }
    Refresh();
}

// The blanks before its lines tell nothing, as the macro indents a new dialog.
static bool isSameDialog(const DialogBlock& block, const DialogBlock& other) {
    return std::ranges::equal(block.Lines(), other.Lines(), {}, &DialogLine::Statement,
                              &DialogLine::Statement);
}

bool DialogWindow::OpenUnlessChanged(const DialogContents& dialog) {
    properties->TakeWhatIsTyped();
    statusBar()->clearMessage();  // which may say that nobody waits
    const DialogBlock opened(dialog.text);
    if (IsSent() || isSameDialog(opened, Written())) return Open(dialog), true;

    // Others may have the same name.
    const bool replacesNothing = dialog.text.empty() || isSameDialog(opened, DialogBlock(sent)) ||
                                 isSameDialog(opened, DialogBlock(left));
    QuestionBox question(this, "Dialog Editor",
                         QString("The dialog \"%1\" has changes that are in no macro.")
                             .arg(fromEngineText(design.Line(0).Name())),
                         QMessageBox::Discard | QMessageBox::Cancel);
    question.Guard(*question.button(QMessageBox::Discard));
    question.setInformativeText(replacesNothing
                                    ? "Do you want to go on with them in this macro?"
                                    : "Do you want to copy it before another dialog takes its place?");
    QPushButton* keep =
        question.addButton(replacesNothing ? "&Keep Changes" : "Co&py", QMessageBox::AcceptRole);
    question.setDefaultButton(keep);
    const int answer = question.exec();
    if (answer == QMessageBox::Cancel) return false;
    if (question.clickedButton() == keep && replacesNothing) {
        sent = dialog.text;
        TakeSettings(dialog);
        return true;
    }
    if (question.clickedButton() == keep) CopyWholeDialog();
    Discard();  // what was copied goes with the next text that is copied
    Open(dialog);
    return true;
}

void DialogWindow::BelievePut(const std::string& text) {
    properties->TakeWhatIsTyped();
    sent = text;
    Refresh();
}

void DialogWindow::CloseUnlessChanged() {
    closesAfterTrial = isTrying;
    if (isTrying) return;
    if (send) left = Written().Text();
    send = nullptr;
    keepUnsent = [](const std::string&) {};
    properties->TakeWhatIsTyped();
    if (IsSent()) {
        close();
    } else {
        Tell("The macro editor no longer waits for this dialog. Its Edit > Dialog takes up the changes.");
    }
}

// Nothing else has a text that the dialog can't have.
bool DialogWindow::MayForgetRefused() {
    for (const auto& [control, text] : properties->RefusedTexts()) {
        if (text.size() <= qsizetype(someLetters)) continue;
        Do([shown = control](DialogDesign& changed) { return changed.Choose(shown), Refusal(); });
        const QString question =
            "The dialog can't have this text, which still stands in its field. Close without it?";
        if (!confirmLoss(this, "Dialog Editor", question, "C&lose", text)) return false;
    }
    return true;
}

int DialogWindow::AskToPutIntoMacro() {
    QuestionBox question(this, "Dialog Editor",
                         send ? "The dialog has been changed. Update the macro before closing?"
                              : "No macro editor waits for this dialog. Keep its changes for the next "
                                "start of Quillon?",
                         QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel);
    question.setDefaultButton(QMessageBox::Save);
    question.button(QMessageBox::Save)->setText(send ? "&Update" : "&Keep");
    question.Guard(*question.button(QMessageBox::Discard));
    return question.exec();
}

void DialogWindow::closeEvent(QCloseEvent* event) {
    properties->TakeWhatIsTyped();
    if (IsSent()) return event->accept();
    if (!MayForgetRefused()) return event->ignore();
    const bool isAwaited = bool(send);
    const int answer = IsInMacro() ? int(QMessageBox::Discard) : AskToPutIntoMacro();
    if (answer == QMessageBox::Save && !isAwaited && keepCopy(Unsent(), left)) return event->accept();
    if (answer == QMessageBox::Save) Update();
    // What is only on the clipboard goes with the next text that is copied.
    const bool mayClose = answer == QMessageBox::Discard || (answer == QMessageBox::Save && IsInMacro());
    if (mayClose && !IsSent()) {
        Discard();
        keepUnsent("");
        keepCopy("", "");
    }
    event->setAccepted(mayClose);
}
