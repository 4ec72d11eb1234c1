#include "designeragent/windows/designer_dialog.h"

#include <QDialogButtonBox>
#include <QHideEvent>
#include <QShortcut>
#include <QShowEvent>

#include "designeragent/windows/designer_help.h"
#include "outside/mavik/application/settings.h"

static const char* const section = "designer windows";

DesignerDialog::DesignerDialog(QWidget* parent, QString placeName)
    : QDialog(parent), name(std::move(placeName)) {}

bool DesignerDialog::event(QEvent* event) {
    // Comes once, before the dialog gets its size.
    if (event->type() == QEvent::Polish && hasHelpPage(name)) AddHelp();
    return QDialog::event(event);
}

void DesignerDialog::AddHelp() {
    auto showHelp = [this] { showHelpPage(*this, name); };
    connect(new QShortcut(QKeySequence::HelpContents, this), &QShortcut::activated, this, showHelp);
    auto* buttons = findChild<QDialogButtonBox*>();
    if (!buttons) return;
    buttons->addButton(QDialogButtonBox::Help);
    connect(buttons, &QDialogButtonBox::helpRequested, this, showHelp);
}

void DesignerDialog::showEvent(QShowEvent* event) {
    if (!event->spontaneous()) {
        std::string place = mavik::Settings(section).Text(name.toStdString()).value_or("");
        if (!place.empty()) restoreGeometry(QByteArray::fromBase64(QByteArray::fromStdString(place)));
    }
    QDialog::showEvent(event);
}

void DesignerDialog::hideEvent(QHideEvent* event) {
    if (!event->spontaneous()) {
        mavik::Settings places(section);
        places.Set(name.toStdString(), saveGeometry().toBase64().toStdString());
        // A place that can't be written is only missed when the dialog opens again.
        (void)places.Save();
    }
    QDialog::hideEvent(event);
}
