#pragma once

#include <QDialogButtonBox>

#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/edited_universe.h"

// The properties of an element, in a window beside those of a universe that closes with them. OK and Apply
// store the changes, Cancel and Esc discard them, and closing the window asks what to do with them.
class PropertySheet : public DesignerDialog {
    Q_OBJECT

public:
    PropertySheet(EditedUniverse& ofUniverse, const QString& placeName);

    // Asks the user about changes that aren't applied, if there are any, and applies or discards them. False:
    // the user cancelled it, or the question is open already.
    bool MaybeApply();
    virtual bool HasChanges() = 0;

    void accept() override;
    void reject() override;

protected:
    void closeEvent(QCloseEvent* event) override;
    virtual bool CanBeApplied() { return true; }
    virtual bool ConfirmDeletions() { return true; }  // asks before changes delete something else
    virtual void Apply() = 0;                         // throws if they are refused
    virtual void Discard() = 0;                       // shows the stored values again
    virtual QString Subject() = 0;                    // the name of the element, for the question

    void UseButtons(QDialogButtonBox& box);
    void ShowButtons();  // after each change
    bool TryToApply();

    EditedUniverse& universe;

private:
    QDialogButtonBox* buttons = nullptr;
    bool isAsking = false;
};
