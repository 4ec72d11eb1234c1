#pragma once

#include <QApplication>
#include <functional>

// Catches exceptions that leave the handlers of events, for which Qt would end the program. Work is kept
// before the user hears of one, when the session ends the program, and when the display goes. Labels,
// messages and tool tips show their texts as they are written, unless they are told that these are HTML.
class SteadyApplication : public QApplication {
public:
    SteadyApplication(int& count, char** arguments);

    std::function<void()> keepWork;  // called when the program may end without a question
    // Gets each fault before the user hears of it.
    std::function<void(const QString& fault)> onFault;

    bool notify(QObject* receiver, QEvent* event) override;

private:
    void KeepWork() const;
    void Tell(const QString& fault);

    QString told;  // each fault once, as drawing a window again would repeat it for ever
};
