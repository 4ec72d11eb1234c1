#pragma once

#include <string_view>

#include "editor/windows/pane_window.h"

// What macros print and what the editor reports.
class CConsoleWindow : public CPaneWindow {
    Q_OBJECT

public:
    explicit CConsoleWindow(CMainFrame& mainFrame);
    void Append(std::string_view text);  // behind the last character
};
