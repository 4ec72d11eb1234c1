#include "designeragent/windows/property_sheet.h"

#include <QMainWindow>
#include <QPushButton>

#include "designeragent/windows/designer_questions.h"

PropertySheet::PropertySheet(UniverseWindows& ofUniverse, const QString& placeName)
    : DesignerDialog(&ofUniverse.Frame().Window(), placeName), universe(ofUniverse) {
    universe.AddSheet(*this);
    connect(this, &QDialog::finished, this, &QObject::deleteLater);
}

void PropertySheet::UseButtons(QDialogButtonBox& box) {
    buttons = &box;
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    connect(buttons->button(QDialogButtonBox::Apply), &QPushButton::clicked, this, [this] { TryToApply(); });
}

void PropertySheet::ShowButtons() {
    bool hasChanges = HasChanges();
    buttons->button(QDialogButtonBox::Apply)->setEnabled(hasChanges && CanBeApplied());
    buttons->button(QDialogButtonBox::Ok)->setEnabled(!hasChanges || CanBeApplied());
}

bool PropertySheet::TryToApply() {
    if (!HasChanges()) return true;
    bool isApplied = universe.Frame().Attempt([this] { Apply(); });
    ShowButtons();
    return isApplied;
}

bool PropertySheet::IsSettled() {
    if (!HasChanges()) return true;
    switch (universe.Frame().Ask().AskToApply(Subject())) {
        case ApplyAnswer::apply: return TryToApply();
        case ApplyAnswer::discard: Discard(); return true;
        case ApplyAnswer::cancel: break;
    }
    return false;
}

void PropertySheet::accept() {
    if (TryToApply()) DesignerDialog::accept();
}

void PropertySheet::reject() {
    DesignerDialog::reject();
    Discard();  // a closed sheet follows no change that comes of this
}
