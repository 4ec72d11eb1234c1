#pragma once

#include <QEvent>
#include <QObject>
#include <QPointer>
#include <deque>
#include <functional>
#include <memory>

class QWidget;
class QWindow;

// Holds back keys and clicks for a window while the gate is closed, and delivers them in order when it opens.
// The window stays enabled, so that it keeps its focus.
class InputGate : public QObject {
public:
    std::function<void()> onMouse;  // the mouse moved or was pressed in the window

    InputGate(QWidget& guarded, std::function<bool()> isOpen);

    void LetThrough();  // delivers what was held back, in the next turn of the event loop

private:
    struct Input {
        std::unique_ptr<QEvent> event;
        QPointer<QObject> receiver;
    };

    bool eventFilter(QObject* receiver, QEvent* event) override;
    bool IsForGuarded(QObject* receiver) const;
    void Keep(QObject* receiver, QEvent* event);
    void DeliverKept();
    void Deliver(const Input& input) const;

    QWidget& guarded;
    const std::function<bool()> isOpen;
    std::deque<Input> kept;
    bool isDelivering = false;
};
