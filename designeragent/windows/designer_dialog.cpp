#include "designeragent/windows/designer_dialog.h"

#include <QHideEvent>
#include <QShowEvent>

#include "outside/mavik/application/settings.h"

static const char* const section = "designer windows";

DesignerDialog::DesignerDialog(QWidget* parent, QString placeName)
    : QDialog(parent), name(std::move(placeName)) {}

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
