/*
 * Holds back the input of one window while isOpen returns false and delivers it later in the same
 * order. As an event filter of the application it sees events before their receivers do, and it
 * passes them on or has Keep store a copy. Opening the gate delivers nothing by itself: LetThrough
 * has to be called, which queues DeliverKept. While that runs, isDelivering lets the events
 * through the filter.
 */
#include "windows/dialogs/input_gate.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWidget>
#include <QWindow>
#include <algorithm>

#include "windows/keys/send_key.h"

static bool isMouse(QEvent::Type type) {
    return type == QEvent::MouseMove || type == QEvent::MouseButtonPress ||
           type == QEvent::MouseButtonRelease || type == QEvent::MouseButtonDblClick;
}

static bool isInput(QEvent::Type type) {
    constexpr QEvent::Type others[] = {QEvent::ShortcutOverride, QEvent::KeyPress,    QEvent::KeyRelease,
                                       QEvent::InputMethod,      QEvent::Wheel,       QEvent::Close,
                                       QEvent::TouchBegin,       QEvent::TouchUpdate, QEvent::TouchEnd};
    return isMouse(type) || std::find(std::begin(others), std::end(others), type) != std::end(others);
}

InputGate::InputGate(QWidget& guarded, std::function<bool()> isOpen)
    : guarded(guarded), isOpen(std::move(isOpen)) {
    qApp->installEventFilter(this);
}

// Events of the mouse and the keyboard arrive at the QWindow, events of an input method at a widget.
bool InputGate::IsForGuarded(QObject* receiver) const {
    if (auto* widget = qobject_cast<QWidget*>(receiver)) return widget->window() == &guarded;
    // A popup counts as part of the window it belongs to, also through several popups in a row.
    auto* window = qobject_cast<QWindow*>(receiver);
    while (window && window->type() == Qt::Popup) window = window->transientParent();
    return window && window == guarded.windowHandle();
}

bool InputGate::eventFilter(QObject* receiver, QEvent* event) {
    const QEvent::Type type = event->type();
    // A QWindow hands its mouse and key events on to its widgets. Only the first arrival counts,
    // or the same input would be handled twice.
    if (!isInput(type) || (receiver->isWidgetType() && type != QEvent::InputMethod) ||
        !IsForGuarded(receiver))
        return false;
    // New input waits behind kept input even if the gate is open, or it would overtake it.
    if (isDelivering || (kept.empty() && isOpen())) {
        if (isMouse(type) && onMouse) onMouse();
        return false;
    }
    Keep(receiver, event);
    event->setAccepted(type != QEvent::Close);  // the window stays open
    return true;
}

void InputGate::Keep(QObject* receiver, QEvent* event) {
    if (event->type() == QEvent::ShortcutOverride) return;  // repeated together with its key
    const bool movesOn =
        event->type() == QEvent::MouseMove && !kept.empty() && kept.back().event->type() == QEvent::MouseMove;
    // Only the last of several moves in a row is kept: press, move, move, release becomes press,
    // move, release.
    if (movesOn) kept.pop_back();
    // The event doesn't outlive its delivery, so the queue owns a clone.
    kept.push_back({std::unique_ptr<QEvent>(event->clone()), receiver});
}

void InputGate::LetThrough() {
    // Queued, so that the caller finishes before the kept events run.
    if (!kept.empty() && isOpen())
        QMetaObject::invokeMethod(this, &InputGate::DeliverKept, Qt::QueuedConnection);
}

void InputGate::DeliverKept() {
    // A delivered event may delete this gate, so no member is used again before this pointer is
    // tested.
    const QPointer<InputGate> still = this;
    // isOpen is asked again for each event, as the one before may have closed the gate. The rest
    // then stays kept. isDelivering ends a nested call that comes while an event is being
    // delivered.
    while (still && !isDelivering && !kept.empty() && isOpen()) {
        const Input input = std::move(kept.front());
        kept.pop_front();
        isDelivering = true;
        Deliver(input);
        if (still) isDelivering = false;
    }
}

void InputGate::Deliver(const Input& input) const {
    // If the receiver is gone by now, such as a closed popup, the guarded window gets the event.
    QObject* receiver = input.receiver ? input.receiver.data() : guarded.windowHandle();
    if (!receiver) return;
    if (auto* key = dynamic_cast<const QKeyEvent*>(input.event.get())) {
        sendKey(qobject_cast<QWindow*>(receiver), key->type(), key->key(), key->modifiers(), key->text(),
                key->isAutoRepeat());
    } else {
        QCoreApplication::sendEvent(receiver, input.event.get());
    }
}
