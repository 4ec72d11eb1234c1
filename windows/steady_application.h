#pragma once

#include <QApplication>
#include <functional>

// Outlives faults in the handlers of events: Qt would end the program, with all that isn't saved. Labels,
// messages and tool tips show their texts as they are written, unless they are told that these are HTML.
class SteadyApplication : public QApplication {
public:
    using QApplication::QApplication;

    std::function<void()> keepWork;  // does what can be done for it before the user hears of a fault

    bool notify(QObject* receiver, QEvent* event) override;

private:
    void Tell(const QString& fault);

    QString told;  // each fault once, as drawing a window again would repeat it for ever
};
