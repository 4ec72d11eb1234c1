/*
 * Joins a text pane with a macro document and its recovery copy. Changes in the pane go to the
 * document and start the delayed copy, while the document calls back through the DocumentWindow
 * methods for titles, questions and notices. These translate between the engine's paths and text
 * and the native names that the user sees. Questions first bring the window to the top, so that
 * the user sees which macro is meant.
 */
#include "editor/windows/macro_window.h"

#include <QCloseEvent>
#include <QMdiSubWindow>

#include "editor/text/text_words.h"
#include "editor/windows/main_frame.h"
#include "editor/windows/printing.h"
#include "editor/windows/variable_popup.h"
#include "runner/variable_lookup.h"
#include "windows/engine_text.h"

MacroWindow::MacroWindow(MainFrame& mainFrame, const QString& untitledName)
    : PaneWindow(mainFrame, WindowKind::editor),
      document(mainFrame.Host(), Pane().Text(), *this, toEngineText(untitledName)),
      recovery(mainFrame, document) {
    Pane().Text().rules.indentsNewLines = true;
    // A window can also open while a macro runs, and must then refuse changes from the start.
    Pane().SetReadOnly(!mainFrame.Host().IsEditable());
    SetTitle(document.GetPath());
    connect(&Pane(), &TextEdit::changed, this, [this] {
        document.OnTextChanged();
        recovery.UpdateSoon();
    });
    connect(&Pane(), &TextEdit::lineActivated, this, [this] { frame.Execute(Command::toggleBreakpoint); });
    connect(&Pane(), &TextEdit::wordClicked, this, &MacroWindow::ShowVariable);
    connect(&Pane(), &TextEdit::charactersReplaced, this, [this] {
        frame.Bars().ShowPrompt("Characters that macros can't hold have become question marks.");
    });
    connect(&Pane(), &TextEdit::editRefused, this,
            [this] { frame.Bars().ShowPrompt("No macro can be changed while one runs. Stop it first."); });
}

// True means that the command belongs to this window, not that it succeeded. The others are left
// to PaneWindow.
bool MacroWindow::Execute(Command command) {
    switch (command) {
        case Command::save: document.Save(); break;
        case Command::saveAs: document.SaveAs(); break;
        case Command::compile: frame.Host().compiler.CompileMacro(document); break;
        case Command::print:
            // The print gets the name of the file without folder and extension.
            printText(frame, Pane(), fromEngineText(replaceExtension(fileNameOf(document.GetPath()), "")));
            break;
        default: return PaneWindow::Execute(command);
    }
    return true;
}

void MacroWindow::BringToTop() {
    auto* window = qobject_cast<QMdiSubWindow*>(parentWidget());
    // Restores only a minimized or shaded window, as showNormal would also shrink a maximized one.
    if (window && (window->isMinimized() || window->isShaded())) window->showNormal();
    frame.Activate(*this);
}

void MacroWindow::SetTitle(const std::string& path) {
    // Qt shows a star in place of [*] while the window is marked as modified, and nothing
    // otherwise.
    setWindowTitle(frame.NativeName(path) + "[*]");
}

void MacroWindow::ShowModified(bool isModified) {
    setWindowModified(isModified);
    if (frame.ActiveWindow() == this) frame.UpdateCommands();  // for the star in its title
    recovery.UpdateSoon();
    // Update writes only while the timer runs, and UpdateSoon has just made sure of that. So the
    // copy of a saved macro is removed at once, not two seconds later, unless a dialog is still
    // being drawn.
    if (!isModified) recovery.Update();
}

void MacroWindow::ShowNotice(const std::string& text) {
    frame.Bars().ShowPrompt(fromEngineText(text));
}

void MacroWindow::AddToRecentFiles(const std::string& path) {
    frame.AddToRecentFiles(frame.NativeName(path));
}

bool MacroWindow::ChooseSaveName(const std::string& proposed,
                                 const std::function<MacroName(const std::string& typed)>& complete) {
    BringToTop();
    // Lets the document complete or refuse a name while the dialog works with native ones: what is
    // typed is converted for the engine, and the path and refusal are converted back.
    auto completeNative = [&](const QString& typed) -> NameToSave {
        const MacroName name = complete(toEngineName(typed));
        return {QString::fromStdString(frame.Host().files.NativePath(name.path).native()),
                fromEngineText(name.refusal)};
    };
    return frame.Ask().ChooseFileToSave(frame.NativeName(proposed), completeNative).has_value();
}

// Activates the window that the question is about.
SaveAnswer MacroWindow::AskToSave(const std::string& path) {
    BringToTop();
    return frame.Ask().AskToSave(frame.NativeName(path));
}

bool MacroWindow::ConfirmReplacing(const std::string& path) {
    BringToTop();
    const QString question =
        "File %1 has been changed by another program since it was opened here. Replace it?";
    return frame.Ask().ConfirmLoss(question.arg(frame.NativeName(path)), "&Replace");
}

// Closes this window alone. MainFrame::MayCloseEditors asks for all of them.
void MacroWindow::closeEvent(QCloseEvent* event) {
    // The document may ask about unsaved changes. If it doesn't agree, the window stays open and
    // nothing below may happen.
    if (!document.MayClose()) return event->ignore();
    document.ForgetErrors();
    frame.Bars().ShowPrompt("");
    frame.ActivateEditorBehind(*this);
    event->accept();
}

// Tries the value of a variable first, then help on the word, and beeps if there is neither.
void MacroWindow::ShowVariable(const QString& word, TextPosition position, const QPoint& place) {
    EngineHost& host = frame.Host();
    const std::string name = memberAt(Pane().Text().Lines(), position);
    const bool isMember = name.find('.') != std::string::npos;
    // The pane counts lines from 0 and the lookup from 1, so the first line is passed as 1.
    if (auto variable = findVariable(host, host.files.PathOf(document), int(position.line) + 1, name))
        return showVariablePopup(frame, *variable, name, place);
    // A word after a dot is first looked up as a member: for Count in list.Count, help is sought
    // on .Count and then on Count.
    if ((isMember && frame.HelpOnWord('.' + word)) || frame.HelpOnWord(word)) return;
    host.WarnBeep(
        isIdleState(host.GetRunState()) ? "" : "F2 shows all variables, with their elements and fields.");
}
