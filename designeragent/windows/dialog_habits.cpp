#include "designeragent/windows/dialog_habits.h"

#include <QDialogButtonBox>
#include <QEvent>
#include <QPushButton>
#include <QShortcut>
#include <QTabWidget>

#include "designeragent/windows/designer_help.h"
#include "reporting/application/settings.h"
#include "windows/screen_room.h"

static const char* const section = "designer windows";

DialogHabits::DialogHabits(QDialog& ofDialog, QString placeName)
    : QObject(&ofDialog), dialog(ofDialog), name(std::move(placeName)) {
    dialog.installEventFilter(this);
}

// QTabWidget has these keys itself, but a QComboBox on its page takes them for a search (Qt 6.4).
static void addPageKeys(QDialog& dialog) {
    auto* pages = dialog.findChild<QTabWidget*>();
    if (!pages) return;
    for (auto [keys, step] : {std::pair(QKeySequence::NextChild, 1), {QKeySequence::PreviousChild, -1}})
        QObject::connect(new QShortcut(keys, &dialog), &QShortcut::activated, pages, [pages, step = step] {
            pages->setCurrentIndex((pages->currentIndex() + step + pages->count()) % pages->count());
        });
}

bool DialogHabits::eventFilter(QObject* watched, QEvent* event) {
    if (watched == &dialog) {
        // Polish comes once, before the dialog gets its size.
        if (event->type() == QEvent::Polish) {
            addPageKeys(dialog);
            if (hasHelpPage(name)) AddHelp();
        }
        if (event->type() == QEvent::Show && !event->spontaneous()) RestorePlace();
        if (event->type() == QEvent::Hide && !event->spontaneous()) StorePlace();
    }
    return QObject::eventFilter(watched, event);
}

void DialogHabits::AddHelp() {
    auto showHelp = [this] { showHelpPage(dialog, name); };
    connect(new QShortcut(QKeySequence::HelpContents, &dialog), &QShortcut::activated, this, showHelp);
    auto* buttons = dialog.findChild<QDialogButtonBox*>();
    if (!buttons) return;
    // Some desktops put it first, where Return would press it.
    buttons->addButton(QDialogButtonBox::Help)->setAutoDefault(false);
    connect(buttons, &QDialogButtonBox::helpRequested, this, showHelp);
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
