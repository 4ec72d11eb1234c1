#include "editor/windows/macro_window.h"

#include <QCloseEvent>
#include <QMdiSubWindow>
#include <QScopedValueRollback>

#include "editor/host/variable_lookup.h"
#include "editor/windows/main_frame.h"
#include "editor/windows/printing.h"
#include "editor/windows/variable_popup.h"
#include "windows/engine_text.h"

CMacroWindow::CMacroWindow(CMainFrame& mainFrame, const QString& untitledName)
    : CPaneWindow(mainFrame, WindowKind::editor),
      document(mainFrame.Host(), Pane().Text(), *this, toEngineText(untitledName)) {
    Pane().Text().rules.indentsNewLines = true;
    Pane().SetReadOnly(!mainFrame.Host().IsEditable());
    SetTitle(document.GetPath());
    connect(&Pane(), &CTextEdit::changed, this, [this] { document.OnTextChanged(); });
    connect(&Pane(), &CTextEdit::lineActivated, this, [this] { frame.Execute(Command::toggleBreakpoint); });
    connect(&Pane(), &CTextEdit::wordClicked, this, &CMacroWindow::ShowVariable);
    connect(&Pane(), &CTextEdit::leftOut, this, [this](const QString& characters) {
        frame.Bars().ShowPrompt("Left out, since macros can't hold them: " + characters);
    });
}

bool CMacroWindow::Execute(Command command) {
    CEngineHost& host = frame.Host();
    switch (command) {
        case Command::save: document.Save(); break;
        case Command::saveAs: document.SaveAs(); break;
        case Command::compile: host.compiler.CompileMacro(document); break;
        case Command::print:
            printText(frame, Pane(), fromEngineText(ReplaceExtension(FileNameOf(document.GetPath()), "")));
            break;
        default: return CPaneWindow::Execute(command);
    }
    return true;
}

void CMacroWindow::BringToTop() {
    frame.Activate(*this);
}

void CMacroWindow::SetTitle(const std::string& path) {
    setWindowTitle(fromEngineText(path) + "[*]");
}

void CMacroWindow::AddToRecentFiles(const std::string& path) {
    frame.AddToRecentFiles(fromEngineText(path));
}

std::optional<std::string> CMacroWindow::ChooseSaveName(const std::string& proposed) {
    const QScopedValueRollback asks(isAsking, true);
    auto chosen = frame.Ask().ChooseFileToSave(fromEngineText(proposed));
    return chosen ? std::optional(toEngineText(*chosen)) : std::nullopt;
}

SaveAnswer CMacroWindow::AskToSave(const std::string& path) {
    const QScopedValueRollback asks(isAsking, true);
    return frame.Ask().AskToSave(fromEngineText(path));
}

// While a macro runs, the debugger needs the text that it was compiled from.
bool CMacroWindow::MayClose(const std::string&) {
    if (isAsking) return false;
    if (IsIdle(frame.Host().GetRunState())) return true;
    frame.Host().WarnBeep("Stop the macro before you close its window.");
    return false;
}

void CMacroWindow::closeEvent(QCloseEvent* event) {
    if (!document.QueryClose()) return event->ignore();
    document.OnClose();
    event->accept();
}

void CMacroWindow::ShowVariable(const QString& word, TextPosition position, const QPoint& place) {
    const CEngineHost& host = frame.Host();
    std::string name = toEngineText(word);
    auto variable = FindVariable(host, host.files.PathOf(document), int(position.line) + 1, name);
    if (variable) {
        showVariablePopup(frame, *variable, name, place);
    } else if (!frame.HelpOnWord(word)) {
        frame.Host().Beep();
    }
}
