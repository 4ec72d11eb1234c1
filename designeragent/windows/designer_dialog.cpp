#include "designeragent/windows/designer_dialog.h"

#include <QDialogButtonBox>
#include <QEvent>
#include <QPushButton>
#include <QShortcut>
#include <QTabWidget>

#include "designeragent/windows/designer_help.h"
#include "reporting/application/settings.h"
#include "windows/screen_room.h"

static const char* const section = "designer windows";

DesignerDialog::DesignerDialog(QWidget* parent, const QString& name) : QDialog(parent) {
    new DialogBehaviour(*this, name);
}

DialogBehaviour::DialogBehaviour(QDialog& ofDialog, QString dialogName)
    : QObject(&ofDialog), dialog(ofDialog), name(std::move(dialogName)) {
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

bool DialogBehaviour::eventFilter(QObject* watched, QEvent* event) {
    if (watched == &dialog) {
        // Sent once, before the dialog gets its size.
        if (event->type() == QEvent::Polish) {
            addPageKeys(dialog);
            ConnectButtons();
        }
        if (event->type() == QEvent::Show && !event->spontaneous()) RestoreGeometry();
        if (event->type() == QEvent::Hide && !event->spontaneous()) StoreGeometry();
    }
    return QObject::eventFilter(watched, event);
}

void DialogBehaviour::ConnectButtons() {
    auto* buttons = dialog.findChild<QDialogButtonBox*>();
    if (buttons) {
        connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
        connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
    }
    if (!hasHelpPage(name)) return;
    auto showHelp = [this] { showHelpPage(dialog, name); };
    connect(new QShortcut(QKeySequence::HelpContents, &dialog), &QShortcut::activated, this, showHelp);
    if (!buttons) return;
    // On some desktops it is the first button, which Return would press.
    buttons->addButton(QDialogButtonBox::Help)->setAutoDefault(false);
    connect(buttons, &QDialogButtonBox::helpRequested, this, showHelp);
}

void DialogBehaviour::RestoreGeometry() {
    std::string geometry = reporting::Settings(section).Text(name.toStdString()).value_or("");
    // Qt refuses the geometry of a screen of another size, and limits a new window to two thirds of the
    // screen.
    if (geometry.empty() ||
        !dialog.restoreGeometry(QByteArray::fromBase64(QByteArray::fromStdString(geometry))))
        dialog.resize(dialog.size().expandedTo(dialog.sizeHint()));
    keepOnScreen(dialog);
}

void DialogBehaviour::StoreGeometry() {
    reporting::Settings settings(section);
    settings.Set(name.toStdString(), dialog.saveGeometry().toBase64().toStdString());
    // If that fails, the dialog only opens in its usual place next time.
    (void)settings.Save();
}
