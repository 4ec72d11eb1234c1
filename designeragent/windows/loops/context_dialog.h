#pragma once

#include <memory>

#include "designeragent/loops/context_edit.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/loops/join_preview.h"

class UniverseWindows;
namespace Ui {
class ContextDialog;
}

// Edits the name, the description and the joins of a context. The drawing shows the joins meanwhile.
class ContextDialog : public DesignerDialog {
    Q_OBJECT

public:
    ContextDialog(UniverseWindows& ofUniverse, const ContextEdit& opened);
    ~ContextDialog() override;

    void accept() override;

private:
    void ListJoins();
    void TakeJoins();
    void JoinsChanged();
    void TellJoins();
    void Propose();
    void Check();
    void EnableOk();

    std::unique_ptr<Ui::ContextDialog> controls;
    UniverseWindows& universe;
    ContextEdit edit;
    std::set<reporting::ElementId> givenJoins;  // opened or proposed, not chosen by hand
    JoinPreview preview;
    bool isLoading = false;  // the list changes by itself
};
