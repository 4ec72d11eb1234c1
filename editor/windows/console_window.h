#pragma once

#include <QBasicTimer>
#include <string>
#include <string_view>

#include "editor/windows/pane_window.h"

// What macros print and what the editor reports.
class ConsoleWindow : public PaneWindow {
    Q_OBJECT

public:
    explicit ConsoleWindow(MainFrame& mainFrame);
    void Append(std::string_view text);  // behind the last character, and soon to be seen

protected:
    void timerEvent(QTimerEvent* event) override;

private:
    void ShowWaiting();
    void MakeRoom();

    std::size_t shownSize = 0;  // bytes
    std::string waiting;        // showing each piece at once would slow down macros that print much
    QBasicTimer showing;
};
