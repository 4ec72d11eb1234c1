/*
 * Shows a tooltip below a line edit that refuses input because it is full. An event filter on the
 * watched object notices line edits when they are polished, and connects to their signal for
 * refused input.
 */
#include "windows/full_field.h"

#include <QEvent>
#include <QLineEdit>
#include <QToolTip>

namespace {

void tellIfFull(QLineEdit* field) {
    if (field->text().size() < field->maxLength()) return;  // it refused a letter, not their number
    QToolTip::showText(field->mapToGlobal(QPoint(0, field->height())),
                       QString("No more than %1 letters fit here.").arg(field->maxLength()), field);
}

class FullFieldFilter : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject* watched, QEvent* event) override {
        auto* field = event->type() == QEvent::Polish ? qobject_cast<QLineEdit*>(watched) : nullptr;
        // With the field as its context, the connection ends when the field is destroyed, so the
        // lambda's pointer stays valid.
        if (field) connect(field, &QLineEdit::inputRejected, field, [field] { tellIfFull(field); });
        // The filter only watches: the event goes on to its receiver.
        return false;
    }
};

}  // namespace

void tellOfFullFields(QObject& watched) {
    // The watched object is the filter's parent and deletes it.
    watched.installEventFilter(new FullFieldFilter(&watched));
}
