#pragma once

#include <QWidget>

#include "editor/commands/command_state.h"
#include "editor/windows/text_edit.h"

class CMainFrame;

// A window inside the main window, filled by a text pane.
class CPaneWindow : public QWidget {
    Q_OBJECT

public:
    CPaneWindow(CMainFrame& mainFrame, WindowKind windowKind);

    WindowKind Kind() const { return kind; }
    CTextEdit& Pane() { return pane; }
    void AddFactsTo(CommandFacts& facts) const;

    // False: this window doesn't know the command.
    virtual bool Execute(Command command);

protected:
    void ChooseFont();

    CMainFrame& frame;

private:
    WindowKind kind;
    CTextEdit pane;
};
