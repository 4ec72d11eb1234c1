#include "designeragent/windows/dialog_habits.h"

#include <QDialogButtonBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QShortcut>
#include <QTabWidget>
#include <QTimer>

#include "designeragent/windows/command_keys.h"
#include "designeragent/windows/designer_help.h"
#include "reporting/application/settings.h"
#include "windows/screen_room.h"

static const char* const section = "designer windows";

DialogHabits::DialogHabits(QDialog& ofDialog, QString placeName)
    : QObject(&ofDialog), dialog(ofDialog), name(std::move(placeName)) {
    dialog.installEventFilter(this);
}

bool DialogHabits::eventFilter(QObject* watched, QEvent* event) {
    if (watched == &dialog) {
        // Polish comes once, before the dialog gets its size.
        if (event->type() == QEvent::Polish) {
            AddPageKeys();
            if (hasHelpPage(name)) AddHelp();
            letScrollOnLowScreen(dialog);
        }
        if (event->type() == QEvent::Show && !event->spontaneous()) {
            RestorePlace();
            // Some desktops put it first, where Return would press it. Now another button has been chosen for
            // that.
            if (help) QTimer::singleShot(0, help, [this] { help->setAutoDefault(true); });
        }
        if (event->type() == QEvent::Hide && !event->spontaneous()) StorePlace();
        const bool isKey = event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress;
        if (isKey && RepeatsTyping(static_cast<QKeyEvent&>(*event))) return true;
    }
    return QObject::eventFilter(watched, event);
}

void DialogHabits::AddHelp() {
    auto showHelp = [this] { showHelpPage(dialog, name); };
    connect(new QShortcut(QKeySequence::HelpContents, &dialog), &QShortcut::activated, this, showHelp);
    auto* buttons = dialog.findChild<QDialogButtonBox*>();
    if (!buttons) return;
    help = buttons->addButton(QDialogButtonBox::Help);
    help->setAutoDefault(false);
    connect(buttons, &QDialogButtonBox::helpRequested, this, showHelp);
}

// A QTabWidget knows these keys, but never gets them from a QComboBox, which takes them for a search.
void DialogHabits::AddPageKeys() {
    auto* pages = dialog.findChild<QTabWidget*>();
    if (!pages) return;
    auto turn = [pages](int step) {
        int page = pages->currentIndex();
        do page = (page + step + pages->count()) % pages->count();
        while (!pages->isTabEnabled(page));
        pages->setCurrentIndex(page);
    };
    connect(new QShortcut(QKeySequence::NextChild, &dialog), &QShortcut::activated, pages,
            [turn] { turn(1); });
    connect(new QShortcut(QKeySequence::PreviousChild, &dialog), &QShortcut::activated, pages,
            [turn] { turn(-1); });
}

// A text leaves the dialog those keys that its desktop has no use for.
bool DialogHabits::RepeatsTyping(QKeyEvent& key) const {
    auto* line = qobject_cast<QLineEdit*>(dialog.focusWidget());
    auto* lines = qobject_cast<QPlainTextEdit*>(dialog.focusWidget());
    const QKeySequence pressed(key.keyCombination());
    if ((!line && !lines) || !keysOf(DesignerCommand::redo).contains(pressed)) return false;
    key.accept();  // so that it is no shortcut
    if (key.type() == QEvent::KeyPress) line ? line->redo() : lines->redo();
    return true;
}

void DialogHabits::RestorePlace() {
    std::string place = reporting::Settings(section).Text(name.toStdString()).value_or("");
    // Qt refuses a place from a screen of another size, and gives a new window two thirds of this one at
    // most.
    if (place.empty() || !dialog.restoreGeometry(QByteArray::fromBase64(QByteArray::fromStdString(place))))
        dialog.resize(dialog.size().expandedTo(dialog.sizeHint()));
    keepOnScreen(dialog);
}

void DialogHabits::StorePlace() {
    reporting::Settings places(section);
    places.Set(name.toStdString(), dialog.saveGeometry().toBase64().toStdString());
    // A place that can't be written is only missed when the dialog opens again.
    (void)places.Save();
}
