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
    void Append(std::string_view text);  // at the end, shown after a moment

protected:
    void timerEvent(QTimerEvent* event) override;

private:
    void ShowWaiting();
    void MakeRoom();

    std::size_t shownSize = 0;  // bytes
    std::string waiting;        // collected, as showing each part would slow macros down
    QBasicTimer showing;
};
