#pragma once

#include <QDialogButtonBox>

#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/edited_universe.h"

// A sheet that stays open beside the windows of a universe, and ends with them. What a user changes in it
// counts once it is applied. Closing its window asks about the rest; Cancel and Esc discard it.
class PropertySheet : public DesignerDialog {
    Q_OBJECT

public:
    PropertySheet(EditedUniverse& ofUniverse, const QString& placeName);

    // Whether nothing is left to apply, if need be after a question. Who asks while it is open hears no.
    bool IsSettled();
    virtual bool HasChanges() = 0;

    void accept() override;
    void reject() override;

protected:
    void closeEvent(QCloseEvent* event) override;
    virtual bool CanBeApplied() { return true; }
    virtual bool IsLossWanted() { return true; }  // asks about what would go by the changes
    virtual void Apply() = 0;                     // what is refused is thrown
    virtual void Discard() = 0;                   // shows again what is stored
    virtual QString Subject() = 0;                // whose properties these are, for the question

    void UseButtons(QDialogButtonBox& box);
    void ShowButtons();  // after each change
    bool TryToApply();

    EditedUniverse& universe;

private:
    QDialogButtonBox* buttons = nullptr;
    bool isAsking = false;
};
