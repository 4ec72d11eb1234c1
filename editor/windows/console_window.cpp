#include "editor/windows/console_window.h"

CConsoleWindow::CConsoleWindow(CMainFrame& mainFrame) : CPaneWindow(mainFrame, WindowKind::console) {
    setWindowTitle("Console");
    Pane().SetReadOnly(true);
}

void CConsoleWindow::Append(std::string_view text) {
    EditableText& shown = Pane().Text();
    shown.MoveCaret(shown.Lines().End());
    shown.Replace(text);
    shown.ForgetUndo();
    Pane().ShowCaret();
}
