#pragma once

#include <QEvent>
#include <QObject>
#include <QPointer>
#include <deque>
#include <functional>
#include <memory>

class QWidget;
class QWindow;

// Blocks the keys and clicks for a window while the gate is closed, and lets them come in their order later.
// The window itself stays as it is: disabling it would take its focus away for good.
class InputGate : public QObject {
public:
    std::function<void()> onMouse;  // the mouse moved or was pressed in the window

    InputGate(QWidget& guarded, std::function<bool()> isOpen);

    void LetThrough();  // what was kept, when events are handled next and as long as the gate is open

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
