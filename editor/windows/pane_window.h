#pragma once

#include <QWidget>

#include "editor/commands/command_state.h"
#include "editor/windows/text_edit.h"

class MainFrame;

// A window inside the main window, filled by a text pane.
class PaneWindow : public QWidget {
    Q_OBJECT

public:
    PaneWindow(MainFrame& mainFrame, WindowKind windowKind);

    WindowKind Kind() const { return kind; }
    TextEdit& Pane() { return pane; }
    void AddFactsTo(CommandFacts& facts) const;

    // False: this window doesn't know the command.
    virtual bool Execute(Command command);

protected:
    void closeEvent(QCloseEvent* event) override;
    void ChooseFont();

    MainFrame& frame;

private:
    WindowKind kind;
    TextEdit pane;
};
