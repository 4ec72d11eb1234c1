/*
 * Carries changes of the model into the pane, and input from the pane back to the model. A key, a
 * click or a command gives a line number, the model finds the variable there, and the functions of
 * the popup show or change it. When the model reports a change, ShowLines loads the whole text
 * anew.
 */
#include "editor/windows/variables_window.h"

#include <QShortcut>

#include "editor/windows/main_frame.h"
#include "editor/windows/variable_popup.h"
#include "platform/spelled_names.h"

VariablesWindow::VariablesWindow(MainFrame& mainFrame)
    : PaneWindow(mainFrame, WindowKind::variables),
      model(std::make_unique<VariablesModel>(mainFrame.Host())) {
    setWindowTitle("Variables");
    Pane().SetReadOnly(true);
    model->changed = [this] { ShowLines(); };
    connect(&Pane(), &TextEdit::lineActivated, this, &VariablesWindow::OpenOrChange);
    // Qt has separate codes for the main key and the one on the keypad.
    for (Qt::Key key : {Qt::Key_Return, Qt::Key_Enter})
        new QShortcut(key, this, this, &VariablesWindow::OpenOrChange, Qt::WidgetWithChildrenShortcut);
    connect(&Pane(), &TextEdit::wordClicked, this,
            [this](const QString&, TextPosition position, const QPoint& place) {
                std::string name;
                if (auto variable = model->FindVariableAtLine(position.line, name))
                    showVariablePopup(frame, *variable, name, place);
            });
    model->Refresh();
}

VariablesWindow::~VariablesWindow() = default;

void VariablesWindow::OpenOrChange() {
    std::size_t line = Pane().Text().Caret().line;
    if (line >= model->Lines().size()) return;
    if (model->Lines()[line].expandable) {
        model->ToggleAtLine(line);
        Pane().ShowCaret();
    } else {
        ChangeValueAt(line);
    }
}

bool VariablesWindow::Execute(Command command) {
    if (command != Command::changeValue) return PaneWindow::Execute(command);
    ChangeValueAt(Pane().Text().Caret().line);
    return true;
}

void VariablesWindow::ChangeValueAt(std::size_t line) {
    std::string name;
    if (auto variable = model->FindVariableAtLine(line, name)) changeVariable(frame, *variable, name);
}

// Restores the view of each procedure.
void VariablesWindow::ShowLines() {
    // Saved before Load replaces the text, and under the procedure that the old text belonged to.
    views[shownProcedure] = Pane().Shown();
    shownProcedure = model->ShownProcedure();
    std::string text;
    for (const VariableLine& line : model->Lines()) text += platform::readableName(line.text) + '\n';
    // Three variables need two line breaks; a third would add a line that the model doesn't have.
    if (!text.empty()) text.pop_back();
    Pane().Text().Load(text);
    for (std::size_t line = 0; line < model->Lines().size(); line++) {
        if (model->Lines()[line].expandable) Pane().Text().Lines().SetMarks(line, valueMark);
    }
    Pane().Show(views[shownProcedure]);
}
