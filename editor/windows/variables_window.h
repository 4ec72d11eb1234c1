/*
 * Shows the lines of a model as read-only text. Line n of the text is line n of the model, which
 * is how the caret or a click finds its variable.
 */
#pragma once

#include <map>
#include <memory>

#include "editor/windows/pane_window.h"
#include "runner/variables_model.h"

// The variables of the call that the debugger shows.
class VariablesWindow : public PaneWindow {
    Q_OBJECT

public:
    explicit VariablesWindow(MainFrame& mainFrame);
    ~VariablesWindow() override;
    bool Execute(Command command) override;

private:
    void OpenOrChange();
    void ShowLines();
    void ChangeValueAt(std::size_t line);

    std::unique_ptr<VariablesModel> model;
    VariablesModel::Owner shownProcedure;
    std::map<VariablesModel::Owner, TextView> views;
};
