#pragma once

#include <memory>

#include "editor/windows/pane_window.h"

class VariablesModel;

// The variables of the call that the debugger shows.
class VariablesWindow : public PaneWindow {
    Q_OBJECT

public:
    explicit VariablesWindow(MainFrame& mainFrame);
    ~VariablesWindow() override;
    bool Execute(Command command) override;

private:
    void OpenOrChange();
    void ShowLines(bool isSameCall);
    void ChangeValueAt(std::size_t line);

    std::unique_ptr<VariablesModel> model;
};
