/*
 * Collects printed text and shows it in batches in a read-only pane. Append starts a timer, or
 * shows the text at once when a mebibyte is waiting. ShowWaiting makes room first, then adds the
 * batch at the end and drops its undo data.
 */
#include "editor/windows/console_window.h"

#include <QTimerEvent>

#include "editor/text/text_words.h"
#include "platform/spelled_names.h"

ConsoleWindow::ConsoleWindow(MainFrame& mainFrame) : PaneWindow(mainFrame, WindowKind::console) {
    setWindowTitle("Console");
    Pane().SetReadOnly(true);
    connect(&Pane(), &TextEdit::lineActivated, this,
            [this] { Pane().Select(wordRangeAt(Pane().Text().Lines(), Pane().Text().Caret())); });
}

void ConsoleWindow::Append(std::string_view text) {
    constexpr int delay = 50;              // milliseconds
    constexpr std::size_t most = 1 << 20;  // bytes
    waiting += text;
    if (waiting.size() >= most) {
        ShowWaiting();
    } else if (!showing.isActive()) {
        // A running timer is not started again, or steady output would put off its own display.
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
    MakeRoom();
    EditableText& shown = Pane().Text();
    shown.MoveCaret(shown.Lines().End());
    shown.Replace(platform::readableName(waiting));
    shown.ForgetUndo();
    shownSize += waiting.size();
    waiting.clear();
    Pane().ShowCaret();
}

// Removes the older half of the lines before an endless macro fills the memory.
void ConsoleWindow::MakeRoom() {
    constexpr std::size_t most = 1 << 27, neededByLine = 64;  // bytes
    TextLines& lines = Pane().Text().Lines();
    // The limit is 134,217,728 bytes. At 64 bytes each, 2,097,152 lines reach it whatever their
    // length.
    if (shownSize + lines.Count() * neededByLine < most) return;
    lines.Remove({{}, {lines.Count() / 2, 0}});
    shownSize = lines.Length();
}
