#pragma once

#include <QLabel>
#include <memory>

namespace platform {
class X11Display;
}

// Shows in the status bar whether Caps Lock, Num Lock and Scroll Lock are on. Hidden without X11, which
// reports them.
class KeyboardIndicators : public QLabel {
    Q_OBJECT

public:
    KeyboardIndicators();
    ~KeyboardIndicators() override;

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    void ShowLocks();

    std::unique_ptr<platform::X11Display> display;
};
