/*
 * Leads the unsaved changes of one element to being applied, discarded or kept open. OK and Apply
 * go through TryToApply, closing the window goes through MaybeApply, which asks first, and reject
 * discards without a question. Derived sheets supply the changes and what applying means. They
 * must call UseButtons before ShowButtons or an attempt to apply changes, as the pointer to the
 * buttons is null until then.
 */
#include "designeragent/windows/property_sheet.h"

#include <QCloseEvent>
#include <QPushButton>
#include <QShortcut>
#include <utility>

#include "designeragent/windows/command_keys.h"
#include "designeragent/windows/designer_frame.h"
#include "designeragent/windows/designer_questions.h"

// Commands of the main window whose keys work here too, except while a text field needs them.
static constexpr DesignerCommand reachedCommands[] = {
    DesignerCommand::save,           DesignerCommand::undo,          DesignerCommand::redo,
    DesignerCommand::find,           DesignerCommand::findNext,      DesignerCommand::newClass,
    DesignerCommand::newObject,      DesignerCommand::newCondition,  DesignerCommand::showObjects,
    DesignerCommand::showConditions, DesignerCommand::showStructure,
};

PropertySheet::PropertySheet(EditedUniverse& ofUniverse, const QString& placeName)
    : DesignerDialog(ofUniverse.DialogParent(), placeName), universe(ofUniverse) {
    universe.AddSheet(*this);
    // The sheet deletes itself once it is finished, so it must be created with new. The deletion
    // waits until the running handlers have returned.
    connect(this, &QDialog::finished, this, &QObject::deleteLater);
    for (DesignerCommand command : reachedCommands)
        for (const QKeySequence& keys : keysOf(command))
            new QShortcut(keys, this, [this, command] { universe.Execute(command); });
}

void PropertySheet::UseButtons(QDialogButtonBox& box) {
    buttons = &box;
    connect(buttons->button(QDialogButtonBox::Apply), &QPushButton::clicked, this, [this] {
        if (TryToApply()) buttons->button(QDialogButtonBox::Ok)->setFocus();  // Return then presses OK
    });
}

void PropertySheet::ShowButtons() {
    bool hasChanges = HasChanges();
    // Apply needs changes that can be applied. OK is also enabled without changes, when it just
    // closes the sheet; changes that can't be applied disable both.
    buttons->button(QDialogButtonBox::Apply)->setEnabled(hasChanges && CanBeApplied());
    buttons->button(QDialogButtonBox::Ok)->setEnabled(!hasChanges || CanBeApplied());
}

bool PropertySheet::TryToApply() {
    // Having nothing to apply counts as success, so that OK closes an unchanged sheet.
    if (!HasChanges()) return true;
    if (!ConfirmDeletions()) return false;
    bool isApplied = universe.Frame().Attempt([this] { Apply(); });
    // Runs after a failure too, so the buttons match whatever changes are left.
    ShowButtons();
    return isApplied;
}

bool PropertySheet::MaybeApply() {
    if (!HasChanges()) return true;
    // Events go on while the question is open, so a second request to close can arrive. It gets
    // false and leaves the first question to decide.
    if (std::exchange(isAsking, true)) return false;
    ApplyAnswer answer = universe.Frame().Ask().AskToApply(Subject());
    isAsking = false;
    switch (answer) {
        case ApplyAnswer::apply: return TryToApply();
        case ApplyAnswer::discard: Discard(); return true;
        case ApplyAnswer::cancel: break;
    }
    return false;
}

void PropertySheet::accept() {
    if (TryToApply()) DesignerDialog::accept();
}

void PropertySheet::closeEvent(QCloseEvent* event) {
    // An ignored close event keeps the window open, with its changes.
    if (!MaybeApply()) return event->ignore();
    DesignerDialog::closeEvent(event);
}

void PropertySheet::reject() {
    DesignerDialog::reject();
    universe.Frame().Attempt([this] { Discard(); });  // last, as an open sheet would go on to another item
}
