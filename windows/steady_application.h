#pragma once

#include <QApplication>
#include <functional>

// Survives exceptions in event handlers, for which Qt would end the program. Saves the user's work before it
// reports one, when the session ends the program, and when the display goes. Labels, messages and tool tips
// show plain text, unless they are set to HTML.
class SteadyApplication : public QApplication {
public:
    SteadyApplication(int& count, char** arguments);

    std::function<void()> keepWork;  // saves the user's work when the program may end without a question
    // Called with each fault before the user sees it.
    std::function<void(const QString& fault)> onFault;

    bool notify(QObject* receiver, QEvent* event) override;

private:
    void KeepWork() const;
    void Report(const QString& fault);

    QString reported;  // the last fault; painting a window would report it again and again
};
