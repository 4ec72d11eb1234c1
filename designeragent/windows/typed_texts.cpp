/*
 * Copies what is typed in an open dialog to a recovery file, and hands back such files at a later
 * start. A timer calls Update every two seconds, which writes the file when the gathered texts
 * differ from those kept. The end of the dialog removes it. takeLostTexts moves the texts of files
 * left behind to a place for discarded ones and makes a message of each.
 */
#include "designeragent/windows/typed_texts.h"

#include <QDialog>
#include <QDialogButtonBox>
#include <QFile>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <algorithm>
#include <chrono>

#include "designeragent/document/effort.h"
#include "platform/file_replacement.h"

static const RecoveryFolder recoveryFolder("plinth", "typed");

TypedTexts::TypedTexts(const QDialog& ofDialog) : dialog(ofDialog) {
    // The timer is the receiver in this connection. As a member it dies with this object, so a
    // dialog that outlives it no longer calls Remove.
    QObject::connect(&dialog, &QDialog::finished, &timer, [this] { Remove(); });
    QObject::connect(&timer, &QTimer::timeout, [this] { Update(); });
    timer.start(std::chrono::seconds(2));
}

void TypedTexts::Remove() {
    if (file) file->Remove();
    file.reset();
    // With kept empty again, the same text typed later is written anew.
    kept.clear();
}

// ---- What is typed

// Others, such as the search, hold nothing that a user would miss.
static bool storesTexts(const QDialog& dialog) {
    // A button such as OK or Save has the accepting role. A box with just Close does not count.
    const auto* ends = dialog.findChild<QDialogButtonBox*>();
    return ends && std::ranges::any_of(ends->buttons(), [&](QAbstractButton* button) {
               return ends->buttonRole(button) == QDialogButtonBox::AcceptRole;
           });
}

// Empty: nobody has typed there.
static QString textTypedIn(const QWidget& field) {
    // Setting a text by code clears the modified mark, so a field filled by the program counts as
    // untouched.
    if (const auto* lines = qobject_cast<const QPlainTextEdit*>(&field))
        return lines->document()->isModified() ? lines->toPlainText() : QString();
    const auto* line = qobject_cast<const QLineEdit*>(&field);
    const bool isTyped = line && line->isModified() && line->echoMode() == QLineEdit::Normal;
    return isTyped ? line->text() : QString();
}

// The field of an editable list has the label of the list.
static QString labelOf(const QDialog& dialog, const QWidget& field) {
    const QWidget& labelled = field.focusProxy() ? *field.focusProxy() : field;
    for (const QLabel* label : dialog.findChildren<QLabel*>())
        if (label->buddy() == &labelled) return label->text().remove('&');
    // Without a label, the accessible name or else the object name tells the fields apart.
    return (labelled.accessibleName().isEmpty() ? labelled.objectName() : labelled.accessibleName()) + ':';
}

static QString textsIn(const QDialog& dialog) {
    if (!dialog.isVisible() || !storesTexts(dialog)) return {};
    QString texts;
    Effort effort = 0;
    for (const QWidget* field : dialog.findChildren<QWidget*>()) {
        const QString text = textTypedIn(*field);
        if (text.isEmpty()) continue;
        texts += labelOf(dialog, *field) + ' ' + text + '\n';
        // The effort is summed over the fields, so several short texts can be worth keeping
        // together.
        effort += effortOfTyping("", text.toStdString());
    }
    return isWork(effort) ? texts : QString();
}

void TypedTexts::Update() {
    const QString texts = textsIn(dialog);
    if (texts == kept) return;
    if (texts.isEmpty()) return Remove();
    if (!file) file = recoveryFolder.NewFile();
    const QString whole = dialog.windowTitle() + '\n' + texts;
    // A true result means failure. The texts are then not noted as kept, so the next tick tries
    // again.
    if (!platform::replaceFile(file->path.toStdString(), whole.toStdString())) kept = texts;
}

// ---- At the next start

QStringList takeLostTexts() {
    QStringList found;
    for (const RecoveryFile& copy : recoveryFolder.LostFiles()) {
        QFile file(copy.path);
        if (!file.open(QFile::ReadOnly)) continue;
        // Update wrote the window title as the first line, and the texts after it.
        const QString title = QString::fromUtf8(file.readLine()).trimmed();
        const QString texts = QString::fromUtf8(file.readAll());
        // A slash in a title would be taken for a folder in the path.
        const QString place = recoveryFolder.PlaceOfDiscarded(QString(title).replace('/', '-') + ".txt");
        if (platform::replaceFile(place.toStdString(), texts.toStdString())) continue;
        // The recovery file goes once its text is stored elsewhere. If that failed, it stays for
        // another start.
        copy.Remove();
        found << QString(
                     "Plinth ended while \"%1\" was open. This was typed there, and stays for a week in "
                     "%2:\n\n%3")
                     .arg(title, place, texts);
    }
    return found;
}
