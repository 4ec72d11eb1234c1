/*
 * Wraps a text pane as a window inside the main window and links it with the frame's commands.
 * Keys that the pane reports by signals go to the frame as commands, while Execute carries out
 * those that concern the pane itself and returns false for the rest. AddFactsTo reports what the
 * text allows at the moment.
 */
#include "editor/windows/pane_window.h"

#include <QCloseEvent>
#include <QFontDialog>
#include <QTimer>
#include <QVBoxLayout>

#include "editor/windows/main_frame.h"

PaneWindow::PaneWindow(MainFrame& mainFrame, WindowKind windowKind) : frame(mainFrame), kind(windowKind) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(&pane);
    // Focus given to the window goes on to the pane, where the keys are handled.
    setFocusProxy(&pane);
    pane.setFrameShape(QFrame::NoFrame);
    connect(&pane, &TextEdit::stopRequested, this, [this] { frame.Execute(Command::escape); });
    connect(&pane, &TextEdit::helpRequested, this, [this] { frame.Execute(Command::help); });
    connect(&pane, &TextEdit::editRefused, this, [this] {
        if (kind != WindowKind::editor)
            frame.Bars().ShowPrompt("Nothing can be typed here: Ctrl+Tab leads to the next window.");
    });
}

void PaneWindow::AddFactsTo(CommandFacts& facts) const {
    const EditableText& text = pane.Text();
    facts.isEditable = !text.rules.isReadOnly;
    // A read-only text may still hold undo steps, so these alone don't make the command available.
    facts.canUndo = facts.isEditable && text.CanUndo();
    facts.canRedo = facts.isEditable && text.CanRedo();
    facts.hasSelection = !text.Selection().IsEmpty();
}

bool PaneWindow::Execute(Command command) {
    switch (command) {
        case Command::undo: pane.Undo(); break;
        case Command::redo: pane.Redo(); break;
        case Command::cut: pane.Cut(); break;
        case Command::copy: pane.Copy(); break;
        case Command::paste: pane.Paste(); break;
        case Command::clear: pane.ReplaceSelection(""); break;
        case Command::selectAll: pane.SelectAll(); break;
        case Command::setFont: ChooseFont(); break;
        case Command::close: frame.CloseWindow(*this); break;
        // Tells the caller to look for another handler. True means that the command was known,
        // even if it changed nothing.
        default: return false;
    }
    return true;
}

// The command that hides the pane also arranges the other windows.
void PaneWindow::closeEvent(QCloseEvent* event) {
    // Ignoring the event keeps Qt from closing the window by itself.
    event->ignore();
    const Command command = kind == WindowKind::console ? Command::console : Command::variables;
    // Runs once the close event has been dealt with. With this as the context, Qt drops the call
    // if the window is destroyed before.
    QTimer::singleShot(0, this, [this, command] { frame.Execute(command); });
}

void PaneWindow::ChooseFont() {
    bool isChosen = false;
    QFont font =
        QFontDialog::getFont(&isChosen, pane.font(), &frame, "Set Font", QFontDialog::MonospacedFonts);
    // The new font reaches the pane's changeEvent, which measures the characters again.
    if (isChosen) pane.setFont(font);
}
