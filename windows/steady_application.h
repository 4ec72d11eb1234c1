#pragma once

#include <QApplication>
#include <QElapsedTimer>
#include <QPointer>
#include <functional>

#include "windows/file_icons.h"

class QDialog;

// Catches the exceptions that handlers of events let through, for which Qt would end the program with all
// that isn't saved. Work is also kept when the session ends the program, or the display goes. Labels,
// messages and tool tips show their texts as they are written, unless they are told that these are HTML. No
// question that Qt asks itself is answered by a letter that was typed ahead, and no file is moved by the
// mouse or deleted where one is chosen. After a dialog, the keyboard is for the window that opened it, or for
// the one that takes its place; after a menu that Esc closes, for what had it before. Hints in empty fields
// can be read, whatever the colours of the desktop.
class SteadyApplication : public QApplication {
public:
    SteadyApplication(int& count, char** arguments);

    std::function<void()> keepWork;  // called when the program may end without a question
    // Gets each fault before the user hears of it.
    std::function<void(const QString& fault)> onFault;

    bool notify(QObject* receiver, QEvent* event) override;

protected:
    bool event(QEvent* event) override;

private:
    void KeepWork() const;
    void Tell(const QString& fault);
    void GiveKeyboardBack(const QDialog& ended);
    void LeaveMenuBar();
    bool IsForMenuBar(QEvent& event);

    FileIcons fileIcons;
    QPointer<QWidget> opener;    // of the dialog that has just ended; null: another window opened since
    QElapsedTimer sinceMenuBar;  // had the keyboard
    QString told;                // each fault once, as drawing a window again would repeat it for ever
};
