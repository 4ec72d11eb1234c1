#include "editor/windows/console_window.h"

#include <QTimerEvent>

ConsoleWindow::ConsoleWindow(MainFrame& mainFrame) : PaneWindow(mainFrame, WindowKind::console) {
    setWindowTitle("Console");
    Pane().SetReadOnly(true);
}

void ConsoleWindow::Append(std::string_view text) {
    constexpr int delay = 50;              // milliseconds
    constexpr std::size_t most = 1 << 20;  // bytes
    waiting += text;
    if (waiting.size() >= most) {
        ShowWaiting();
    } else if (!showing.isActive()) {
        showing.start(delay, this);
    }
}

void ConsoleWindow::timerEvent(QTimerEvent* event) {
    if (event->timerId() == showing.timerId()) {
        ShowWaiting();
    } else {
        PaneWindow::timerEvent(event);
    }
}

void ConsoleWindow::ShowWaiting() {
    showing.stop();
    EditableText& shown = Pane().Text();
    shown.MoveCaret(shown.Lines().End());
    shown.Replace(waiting);
    shown.ForgetUndo();
    waiting.clear();
    Pane().ShowCaret();
}
