/*
 * Writes the input of an open dialog to a recovery file and deletes it once the dialog finishes. A
 * timer calls Update every two seconds, which builds the text anew and writes only if it differs
 * from the last one written. At the next start takeLostInput turns the files left behind into
 * messages. Both halves rely on the same layout: the dialog's title in the first line, the entries
 * below.
 */
#include "designeragent/windows/kept_input.h"

#include <QAbstractButton>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFile>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <algorithm>
#include <chrono>

#include "platform/file_replacement.h"

static const RecoveryFolder recoveryFolder("plinth", "typed");

KeptInput::KeptInput(const QDialog& ofDialog, const DialogInput& itsInput)
    : dialog(ofDialog), input(itsInput) {
    // With the timer as context, this connection ends when the timer is destroyed, so a dialog
    // that lives longer doesn't call into a dead object.
    QObject::connect(&dialog, &QDialog::finished, &timer, [this] { Remove(); });
    QObject::connect(&timer, &QTimer::timeout, [this] { Update(); });
    timer.start(std::chrono::seconds(2));
}

// Forgetting the kept text matters as well: if the dialog is shown again with the same input,
// Update has to see a difference and write a new file.
void KeptInput::Remove() {
    if (file) file->Remove();
    file.reset();
    kept.clear();
}

// ---- What it is

// Others, such as the search, hold nothing that a user would miss.
static bool storesInput(const QDialog& dialog) {
    const auto* ends = dialog.findChild<QDialogButtonBox*>();
    return ends && std::ranges::any_of(ends->buttons(), [&](QAbstractButton* button) {
               return ends->buttonRole(button) == QDialogButtonBox::AcceptRole;
           });
}

// The field of an editable list has the label of the list.
static QString labelOf(const QDialog& dialog, const QWidget& control) {
    const QWidget& labelled = control.focusProxy() ? *control.focusProxy() : control;
    for (const QLabel* label : dialog.findChildren<QLabel*>())
        if (label->buddy() == &labelled) return label->text();
    if (const auto* button = qobject_cast<const QAbstractButton*>(&control)) return button->text() + ':';
    if (const auto* group = qobject_cast<const QGroupBox*>(&control)) return group->title() + ':';
    return (labelled.accessibleName().isEmpty() ? labelled.objectName() : labelled.accessibleName()) + ':';
}

// Each echo mode but the normal one counts, also those that show nothing or hide the text only
// after typing.
static bool isPassword(const QWidget& control) {
    const auto* line = qobject_cast<const QLineEdit*>(&control);
    return line && line->echoMode() != QLineEdit::Normal;
}

QString KeptInput::Text() const {
    if (!dialog.isVisible() || !storesInput(dialog)) return {};
    QString text;
    for (const DialogInput::Entry& entry : input.Entries())
        if (!entry.present.isEmpty() && !isPassword(*entry.control))
            text += labelOf(dialog, *entry.control).remove('&') + ' ' + entry.present + '\n';
    return text;
}

void KeptInput::Update() {
    const QString text = Text();
    if (text == kept) return;
    if (text.isEmpty()) return Remove();
    const std::string whole = (dialog.windowTitle() + '\n' + text).toStdString();
    auto write = [&](const std::string& path) { return platform::replaceFile(path, whole); };
    // A true result means failure. The kept text then stays old, so the next tick tries again.
    if (!recoveryFolder.Write(file, write)) kept = text;
}

// ---- At the next start

QStringList takeLostInput() {
    QStringList found;
    for (const RecoveryFile& copy : recoveryFolder.LostFiles()) {
        QFile file(copy.path);
        if (!file.open(QFile::ReadOnly)) continue;
        const QString title = QString::fromUtf8(file.readLine()).trimmed();
        const QString texts = QString::fromUtf8(file.readAll());
        // A slash in the title would be read as a folder: "Sales/Cost" becomes "Sales-Cost.txt".
        const QString place = recoveryFolder.PlaceOfDiscarded(QString(title).replace('/', '-') + ".txt");
        // The recovery file goes only after its text has been written to the new place.
        if (platform::replaceFile(place.toStdString(), texts.toStdString())) continue;
        copy.Remove();
        // One call of arg fills all three places at once, so a "%1" within the typed text isn't
        // replaced.
        found << QString(
                     "Plinth ended while \"%1\" was open. This was entered there, and stays for a week in "
                     "%2:\n\n%3")
                     .arg(title, place, texts);
    }
    return found;
}
