#include "windows/stray_letter.h"

#include <QAbstractSpinBox>
#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTextEdit>

namespace {

bool takesText(const QObject* object) {
    return qobject_cast<const QLineEdit*>(object) || qobject_cast<const QPlainTextEdit*>(object) ||
           qobject_cast<const QTextEdit*>(object) ||
           qobject_cast<const QAbstractSpinBox*>(object) ||  // which gets the keys of its line
           qobject_cast<const QComboBox*>(object);           // likewise, or looks for an item by the letter
}

class StrayLetterFilter : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() != QEvent::KeyPress || !takesText(watched)) return false;
        const auto& key = static_cast<const QKeyEvent&>(*event);
        const bool isStray = (key.modifiers() & ~Qt::ShiftModifier) == Qt::AltModifier &&
                             !key.text().isEmpty() && key.text().front().isPrint();
        if (isStray) event->ignore();  // the windows around it may know the key
        return isStray;
    }
};

}  // namespace

void guardFromStrayLetters(QObject& watched) {
    watched.installEventFilter(new StrayLetterFilter(&watched));
}
