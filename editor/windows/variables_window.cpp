#include "editor/windows/variables_window.h"

#include <QShortcut>

#include "editor/host/variables_model.h"
#include "editor/windows/main_frame.h"
#include "editor/windows/variable_popup.h"

CVariablesWindow::CVariablesWindow(CMainFrame& mainFrame)
    : CPaneWindow(mainFrame, WindowKind::variables),
      model(std::make_unique<VariablesModel>(mainFrame.Host())) {
    setWindowTitle("Variables");
    Pane().SetReadOnly(true);
    model->changed = [this](bool isSameCall) { ShowLines(isSameCall); };
    connect(&Pane(), &CTextEdit::lineActivated, this, &CVariablesWindow::OpenOrChange);
    for (Qt::Key key : {Qt::Key_Return, Qt::Key_Enter})
        new QShortcut(key, this, this, &CVariablesWindow::OpenOrChange, Qt::WidgetWithChildrenShortcut);
    connect(&Pane(), &CTextEdit::wordClicked, this,
            [this](const QString&, TextPosition position, const QPoint& place) {
                std::string name;
                if (auto variable = model->FindVariableAtLine(position.line, name))
                    showVariablePopup(frame, *variable, name, place);
            });
    model->Refresh();
}

CVariablesWindow::~CVariablesWindow() = default;

void CVariablesWindow::OpenOrChange() {
    std::size_t line = Pane().Text().Caret().line;
    if (line >= model->Lines().size()) return;
    if (model->Lines()[line].expandable) {
        model->ToggleAtLine(line);
    } else {
        ChangeValueAt(line);
    }
}

bool CVariablesWindow::Execute(Command command) {
    if (command != Command::changeValue) return CPaneWindow::Execute(command);
    ChangeValueAt(Pane().Text().Caret().line);
    return true;
}

void CVariablesWindow::ChangeValueAt(std::size_t line) {
    std::string name;
    if (auto variable = model->FindVariableAtLine(line, name)) changeVariable(frame, *variable, name);
}

void CVariablesWindow::ShowLines(bool isSameCall) {
    TextPosition caret = Pane().Text().Caret();
    std::string text;
    for (const VariableLine& line : model->Lines()) text += line.text + '\n';
    if (!text.empty()) text.pop_back();
    Pane().Text().Load(text);
    for (std::size_t line = 0; line < model->Lines().size(); line++) {
        if (model->Lines()[line].expandable) Pane().Text().Lines().SetMarks(line, valueMark);
    }
    if (isSameCall) Pane().Text().MoveCaret(caret);
    Pane().ShowCaret();
}
