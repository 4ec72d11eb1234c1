#include "editor/windows/macro_window.h"

#include <QCloseEvent>
#include <QMdiSubWindow>
#include <QScopedValueRollback>

#include "editor/host/variable_lookup.h"
#include "editor/windows/main_frame.h"
#include "editor/windows/printing.h"
#include "editor/windows/variable_popup.h"
#include "windows/engine_text.h"

MacroWindow::MacroWindow(MainFrame& mainFrame, const QString& untitledName)
    : PaneWindow(mainFrame, WindowKind::editor),
      document(mainFrame.Host(), Pane().Text(), *this, toEngineText(untitledName)) {
    Pane().Text().rules.indentsNewLines = true;
    Pane().SetReadOnly(!mainFrame.Host().IsEditable());
    SetTitle(document.GetPath());
    connect(&Pane(), &TextEdit::changed, this, [this] { document.OnTextChanged(); });
    connect(&Pane(), &TextEdit::lineActivated, this, [this] { frame.Execute(Command::toggleBreakpoint); });
    connect(&Pane(), &TextEdit::wordClicked, this, &MacroWindow::ShowVariable);
    connect(&Pane(), &TextEdit::leftOut, this, [this](const QString& characters) {
        frame.Bars().ShowPrompt("Left out, since macros can't hold them: " + characters);
    });
}

bool MacroWindow::Execute(Command command) {
    EngineHost& host = frame.Host();
    switch (command) {
        case Command::save: document.Save(); break;
        case Command::saveAs: document.SaveAs(); break;
        case Command::compile: host.compiler.CompileMacro(document); break;
        case Command::print:
            printText(frame, Pane(), fromEngineText(replaceExtension(fileNameOf(document.GetPath()), "")));
            break;
        default: return PaneWindow::Execute(command);
    }
    return true;
}

void MacroWindow::BringToTop() {
    frame.Activate(*this);
}

void MacroWindow::SetTitle(const std::string& path) {
    setWindowTitle(fromEngineText(path) + "[*]");
}

void MacroWindow::AddToRecentFiles(const std::string& path) {
    frame.AddToRecentFiles(fromEngineText(path));
}

std::optional<std::string> MacroWindow::ChooseSaveName(const std::string& proposed) {
    const QScopedValueRollback asks(isAsking, true);
    auto chosen = frame.Ask().ChooseFileToSave(fromEngineText(proposed));
    return chosen ? std::optional(toEngineText(*chosen)) : std::nullopt;
}

SaveAnswer MacroWindow::AskToSave(const std::string& path) {
    const QScopedValueRollback asks(isAsking, true);
    return frame.Ask().AskToSave(fromEngineText(path));
}

bool MacroWindow::ConfirmReplacing(const std::string& path) {
    const QScopedValueRollback asks(isAsking, true);
    QString question = "File %1 has been changed by another program since it was opened here. Replace it?";
    return frame.Ask().Confirm(question.arg(fromEngineText(path)), "&Replace");
}

// While a macro runs, the debugger needs the text that it was compiled from.
bool MacroWindow::MayClose(const std::string&) {
    if (isAsking) return false;
    if (isIdleState(frame.Host().GetRunState())) return true;
    frame.Host().WarnBeep("Stop the macro before you close its window.");
    return false;
}

void MacroWindow::closeEvent(QCloseEvent* event) {
    if (!document.QueryClose()) return event->ignore();
    document.OnClose();
    event->accept();
}

void MacroWindow::ShowVariable(const QString& word, TextPosition position, const QPoint& place) {
    const EngineHost& host = frame.Host();
    std::string name = toEngineText(word);
    auto variable = findVariable(host, host.files.PathOf(document), int(position.line) + 1, name);
    if (variable) {
        showVariablePopup(frame, *variable, name, place);
    } else if (!frame.HelpOnWord(word)) {
        frame.Host().Beep();
    }
}
