#pragma once

#include <QLineEdit>
#include <QToolBar>

#include "designeragent/commands/command_target.h"
#include "designeragent/document/formula_text.h"

// A field for SQL of any length. Line ends are shown as blanks, but kept.
class FormulaEdit : public QLineEdit {
    Q_OBJECT

public:
    FormulaEdit();

Q_SIGNALS:
    void accepted();
    void cancelled();

protected:
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
};

// Shows and changes the SQL text of the active universe's current item.
class FormulaBar : public QToolBar {
    Q_OBJECT

public:
    FormulaBar(QAction* cancel, QAction* accept, QAction* openItem);

    void Show(FormulaText* text);  // null: there is no universe
    FormulaEdit& Edit() { return *edit; }

    CommandTarget commands;  // while it has the focus

Q_SIGNALS:
    void left();  // by the keyboard, or because there is nothing more to edit

protected:
    bool focusNextPrevChild(bool isNext) override;

private:
    void ShowText();
    void ShowRefusal();

    FormulaText* formula = nullptr;
    FormulaEdit* edit;
    QAction* refusal;  // a warning icon behind the text
};
