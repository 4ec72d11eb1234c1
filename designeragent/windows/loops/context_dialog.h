#pragma once

#include "designeragent/loops/context_edit.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/loops/join_preview.h"
#include "designeragent/windows/loops/ui_context_dialog.h"

class UniverseWindows;

// Edits the name, the description and the joins of a context, which the drawing shows meanwhile.
class ContextDialog : public DesignerDialog {
    Q_OBJECT

public:
    ContextDialog(UniverseWindows& ofUniverse, const ContextEdit& opened);

    void accept() override;

private:
    void ListJoins();
    void JoinSelectionChanged();
    void JoinsChanged();
    void ShowJoins();
    void Propose();
    void Check();
    void EnableOk();

    Ui::ContextDialog controls;
    UniverseWindows& universe;
    ContextEdit edit;
    std::set<reporting::ElementId> givenJoins;  // as opened or proposed, before the user's choice
    JoinPreview preview;
    bool isLoading = false;  // the program changes the list
};
