/*
 * An event filter keeps the wheel from value fields without the focus and leaves it to what
 * surrounds them. It also ends their focus by wheel when they are polished, or the first turn
 * would give them the focus and then change them.
 */
#include "windows/stray_wheel.h"

#include <QAbstractSpinBox>
#include <QComboBox>
#include <QEvent>
#include <QScrollBar>

namespace {

class StrayWheelFilter : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject* watched, QEvent* event) override;
};

bool holdsValue(const QWidget& widget) {
    // Scroll bars are sliders too, but have to obey the wheel.
    return qobject_cast<const QComboBox*>(&widget) || qobject_cast<const QAbstractSpinBox*>(&widget) ||
           (qobject_cast<const QAbstractSlider*>(&widget) && !qobject_cast<const QScrollBar*>(&widget));
}

bool StrayWheelFilter::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::Wheel && event->type() != QEvent::Polish) return false;
    auto* widget = qobject_cast<QWidget*>(watched);
    if (!widget || !holdsValue(*widget)) return false;
    if (event->type() == QEvent::Polish) {
        if (widget->focusPolicy() == Qt::WheelFocus) widget->setFocusPolicy(Qt::StrongFocus);
        return false;
    }
    if (widget->hasFocus()) return false;
    event->ignore();  // so that the page around it scrolls
    return true;
}

}  // namespace

void guardFromStrayWheel(QObject& watched) {
    watched.installEventFilter(new StrayWheelFilter(&watched));
}
