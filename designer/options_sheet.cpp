/*
 * Moves the user's settings into the controls of a sheet and back. Fill and FillUniverse load them
 * once, when the sheet is made. Apply stores three pages and leaves the sheet open; accept also
 * stores the values page, the folder and the passwords, and then goes through Apply. Both first
 * ask IsUniversePageRight, which remembers confirmed passwords, so that a password isn't asked for
 * again while its field stays the same.
 */
#include "designer/options_sheet.h"

#include <QFileInfo>
#include <QPushButton>
#include <algorithm>
#include <utility>

#include "designer/main_frame.h"
#include "platform/secrets/password_hash.h"

namespace {

// Fill looks up the row of a unit, and Apply reads the unit of a row: 8 selects row 2, and row 2
// stores 8.
constexpr std::uint32_t gridUnits[] = {12, 10, 8, 6};  // in the order of the list
// Stands in for a stored hash, which can't be turned back into text. StoreUniversePage takes a
// field that still holds it as unchanged.
const QString dots = QString(8, QChar(0x2022));        // a password that is set

}  // namespace

OptionsSheet::OptionsSheet(DesignerMainFrame& programFrame, UniverseWindows* openUniverse)
    : DesignerDialog(&programFrame, "Dsgn Params"), frame(programFrame), universe(openUniverse) {
    controls.setupUi(this);
    // A read-only universe counts as none: its password fields are disabled, and StoreUniversePage
    // stops before them.
    if (universe && universe->Document().isReadOnly) universe = nullptr;
    Fill();
    // Reads the state of the keepsRecoveryCopies box, so it comes after Fill.
    FillUniverse();
    connect(controls.buttons->button(QDialogButtonBox::Apply), &QPushButton::clicked, this,
            &OptionsSheet::Apply);
    shownPage = controls.pages->currentWidget();
    // Queued, so that the page has changed before a question opens.
    connect(controls.pages, &QTabWidget::currentChanged, this, &OptionsSheet::PageChanged,
            Qt::QueuedConnection);
    connect(controls.keepsRecoveryCopies, &QCheckBox::toggled, controls.minutesBetweenSaves,
            &QWidget::setEnabled);
    connect(controls.chooseFolder, &QPushButton::clicked, this, [this] {
        if (auto chosen = frame.Ask().ChooseFolder(controls.folder->text()))
            controls.folder->setText(*chosen);
    });
}

void OptionsSheet::ShowGraphics() {
    controls.pages->setCurrentWidget(controls.graphics);
}

void OptionsSheet::Fill() {
    const DesignerSettings& settings = frame.Settings();
    // Options and controls are matched by name; an option without a control is skipped and keeps
    // its value.
    for (const DesignerSwitch& option : designerSwitches()) {
        if (auto* box = findChild<QCheckBox*>(option.name)) box->setChecked(settings.*option.field);
    }
    for (const DesignerNumber& option : designerNumbers()) {
        auto* box = findChild<QSpinBox*>(option.name);
        if (!box) continue;
        // Before the value, because a spin box cuts a value to its range: with a maximum of 99,
        // 250 would become 99.
        box->setMaximum(int(option.largest));
        box->setValue(int(settings.*option.field));
    }
    controls.joinLineStyle->setCurrentIndex(int(settings.joinLineStyle));
    // For a value that isn't offered, nothing is chosen, and the value stays.
    controls.cardinalityNotation->setCurrentIndex(int(settings.cardinalityNotation) - 1);
    controls.gridUnit->setCurrentIndex(int(std::ranges::find(gridUnits, settings.gridUnit) - gridUnits));
}

void OptionsSheet::FillUniverse() {
    controls.folder->setText(frame.UniversesFolder());
    controls.minutesBetweenSaves->setEnabled(controls.keepsRecoveryCopies->isChecked());
    controls.passwords->setEnabled(universe != nullptr);
    if (!universe) return;
    const reporting::UniverseDefinition& definition = universe->Document().Universe().Definition();
    controls.passwords->setTitle("Passwords of " + QString::fromStdString(universe->Document().Name()));
    if (!definition.readPassword.empty()) controls.readPassword->setText(dots);
    if (!definition.writePassword.empty()) controls.writePassword->setText(dots);
    confirmedRead = controls.readPassword->text();
    confirmedWrite = controls.writePassword->text();
}

// The universe page can only be left when its fields are valid.
void OptionsSheet::PageChanged() {
    QWidget* chosen = controls.pages->currentWidget();
    bool isLeft = std::exchange(shownPage, chosen) == controls.universe && chosen != controls.universe;
    // Asking for a password turns back to the universe page, so the chosen page is set again. That
    // queues another call, which finds the password confirmed and ends.
    if (isLeft && IsUniversePageRight()) controls.pages->setCurrentWidget(chosen);
}

// ---- Storing

void OptionsSheet::Take(const QWidget& page) {
    DesignerSettings& settings = frame.Settings();
    for (const DesignerSwitch& option : designerSwitches()) {
        // Looks on this page alone, so that Apply can leave the options of other pages untouched.
        if (auto* box = page.findChild<QCheckBox*>(option.name)) settings.*option.field = box->isChecked();
    }
    for (const DesignerNumber& option : designerNumbers()) {
        if (auto* box = page.findChild<QSpinBox*>(option.name))
            settings.*option.field = std::uint32_t(box->value());
    }
}

bool OptionsSheet::Apply() {
    if (!IsUniversePageRight()) return false;
    DesignerSettings& settings = frame.Settings();
    for (const QWidget* page : {controls.general, controls.graphics, controls.print}) Take(*page);
    if (int style = controls.joinLineStyle->currentIndex(); style >= 0)
        settings.joinLineStyle = std::uint32_t(style);
    if (int notation = controls.cardinalityNotation->currentIndex(); notation >= 0)
        settings.cardinalityNotation = std::uint32_t(notation) + 1;
    // A row of -1, when nothing is chosen, is raised to 0, as it would be read from outside the
    // array.
    settings.gridUnit = gridUnits[std::max(controls.gridUnit->currentIndex(), 0)];
    frame.SettingsChanged();
    return true;
}

void OptionsSheet::accept() {
    if (!IsUniversePageRight()) return;
    Take(*controls.values);
    // Ahead of Apply, whose SettingsChanged then covers these pages too. After a failure the sheet
    // stays open.
    if (!frame.Attempt([this] { StoreUniversePage(); })) return;
    if (Apply()) QDialog::accept();
}

bool OptionsSheet::IsUniversePageRight() {
    // setText clears the modified mark, so the test is for a folder typed by hand; a stored folder
    // that has gone missing doesn't keep the sheet open.
    if (controls.folder->isModified() && !QFileInfo(controls.folder->text()).isDir()) {
        controls.pages->setCurrentWidget(controls.universe);
        controls.folder->setFocus();
        frame.Ask().ShowMessage("There is no folder \"" + controls.folder->text() +
                                "\". Choose the one of the universes.");
        return false;
    }
    return IsConfirmed(*controls.readPassword, "The new password for reading once more:", confirmedRead) &&
           IsConfirmed(*controls.writePassword, "The new password for changing once more:", confirmedWrite);
}

// Asks until the answers match or the user cancels. An empty field passes at once, as do the text
// it was filled with and one confirmed before.
bool OptionsSheet::IsConfirmed(QLineEdit& edit, const QString& question, QString& confirmed) {
    if (edit.text().isEmpty() || edit.text() == confirmed) return true;
    controls.pages->setCurrentWidget(controls.universe);
    while (auto typed = frame.Ask().AskForPassword(question)) {
        if (*typed == edit.text()) {
            confirmed = edit.text();
            return true;
        }
        frame.Ask().ShowMessage("The two passwords differ.");
    }
    return false;
}

void OptionsSheet::StoreUniversePage() {
    if (controls.folder->text() != frame.UniversesFolder())
        frame.Application().SetUniversesFolder(controls.folder->text().toStdString());
    // Before the test for a universe, since these settings are the user's and are stored without
    // one too.
    Take(*controls.universe);
    if (!universe) return;
    const reporting::UniverseDefinition& definition = universe->Document().Universe().Definition();
    auto hashOf = [](const QLineEdit& edit, const std::string& present) {
        return edit.text() == dots ? present : platform::hashOfPassword(edit.text().toStdString());
    };
    std::string read = hashOf(*controls.readPassword, definition.readPassword);
    std::string write = hashOf(*controls.writePassword, definition.writePassword);
    // With both hashes unchanged, the document gets no new step.
    if (read == definition.readPassword && write == definition.writePassword) return;
    universe->Document().Run("Change Passwords", [&](reporting::Universe& changed) {
        changed.ModifyDefinition([&](reporting::UniverseDefinition& values) {
            values.readPassword = read;
            values.writePassword = write;
        });
    });
}
