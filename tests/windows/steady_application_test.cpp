/*
 * Checks that a SteadyApplication survives exceptions in handlers, keeps work when it is ended,
 * shows texts as written and protects boxes from the wheel. Each check needs an application of its
 * own and so runs in a child process, as a death test. A helper does the work there and returns a
 * count, which becomes the exit code that the test compares; what the child writes to stderr is
 * compared too.
 */
#include "windows/steady_application.h"

#include <gtest/gtest.h>

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QSlider>
#include <QSpinBox>
#include <QTest>
#include <QTimer>
#include <QToolTip>
#include <QVBoxLayout>
#include <QWidget>
#include <csignal>
#include <cstdio>
#include <functional>
#include <memory>
#include <stdexcept>

#include "windows_tools/wheel.h"
#include "windows_tools/window_test.h"

namespace {

// In place of that of the other tests.
std::unique_ptr<SteadyApplication> newApplication() {
    // Qt allows one application object at a time.
    delete qApp;
    // QApplication keeps referring to the count and the arguments, so they have to outlive this
    // function.
    static int count = 1;
    static char name[] = "program";
    static char* arguments[] = {name, nullptr};
    return std::make_unique<SteadyApplication>(count, arguments);
}

// Fails in its handlers, and takes the messages about it away.
int outliveTwoFaults() {
    const std::unique_ptr<SteadyApplication> application = newApplication();
    int messages = 0;
    QStringList kept;
    application->onFault = [&](const QString& fault) { kept << fault; };
    QTimer user;
    // Plays the user: every 5 ms it closes a message that is open, and quits once two faults are
    // kept and no message is left. close() gives true, counted as 1, if the message did close.
    QObject::connect(&user, &QTimer::timeout, [&] {
        if (QWidget* message = QApplication::activeModalWidget()) {
            messages += message->close();
        } else if (kept.size() >= 2) {
            QApplication::quit();
        }
    });
    user.start(5);
    // The repeated fault must be neither kept nor told a second time, so three exceptions give two
    // entries and two messages.
    for (const char* fault : {"first", "first", "second"})
        QTimer::singleShot(0, [fault] { throw std::logic_error(fault); });
    QTimer::singleShot(30'000, application.get(), &QApplication::quit);  // a fault wasn't told
    QApplication::exec();
    return kept == QStringList{"first", "second"} ? messages : -1;
}

// The program works until the desktop ends it.
int waitForEnd() {
    const std::unique_ptr<SteadyApplication> application = newApplication();
    // Goes to stderr, where the death test looks, and which isn't buffered, so the text isn't lost
    // when the signal ends the process.
    application->keepWork = [] { std::fputs("work is kept", stderr); };
    // Raised from a timer, so that the event loop is already running.
    QTimer::singleShot(0, [] { std::raise(SIGTERM); });
    return QApplication::exec();
}

// How many of a label, a message and a tool tip show signs as they are written.
int countTextsAsWritten() {
    const std::unique_ptr<SteadyApplication> application = newApplication();
    const QString text = "<img src=\"picture.png\">";
    QWidget window;
    QLabel label(text, &window);
    QMessageBox message(QMessageBox::NoIcon, "", text, QMessageBox::Ok, &window);
    window.show();
    message.show();
    QToolTip::showText({1, 1}, text, &window);
    int shown = 0;
    // The message box and the tool tip show their texts in labels too, so a search through the
    // widgets for this text finds three.
    for (QWidget* widget : QApplication::allWidgets()) {
        auto* one = qobject_cast<QLabel*>(widget);
        if (one && one->text() == text) shown += one->textFormat() == Qt::PlainText;
    }
    return shown;
}

// How many of a combo box, a number box and a slider stay as they are when the wheel turns over them while
// somebody types elsewhere, and change once they are in use.
int countSteadyBoxes() {
    const std::unique_ptr<SteadyApplication> application = newApplication();
    QWidget window;
    QVBoxLayout rows(&window);
    QLineEdit typedText;
    QComboBox choice;
    choice.addItems({"first", "second", "third"});
    // The middle entry leaves the wheel room in both directions. The number and the slider start
    // at 1 as well, so one comparison serves for the three.
    choice.setCurrentIndex(1);
    QSpinBox number;
    number.setValue(1);
    QSlider slider;
    slider.setValue(1);
    for (QWidget* part : std::initializer_list<QWidget*>{&typedText, &choice, &number, &slider})
        rows.addWidget(part);
    window.show();
    window.activateWindow();
    if (!QTest::qWaitForWindowActive(&window)) return -1;
    int steady = 0;
    // Turns the wheel twice, first with the focus in the text field, then in the box. A box counts
    // if the first turn changed neither its value nor the focus and the second did change its
    // value; a box that ignored the wheel altogether would not count.
    auto count = [&](QWidget& box, const std::function<int()>& value) {
        typedText.setFocus();
        turnWheelOver(box);
        const bool isSteady = value() == 1 && typedText.hasFocus();
        box.setFocus();
        turnWheelOver(box);
        steady += isSteady && value() != 1;
    };
    count(choice, [&] { return choice.currentIndex(); });
    count(number, [&] { return number.value(); });
    count(slider, [&] { return slider.value(); });
    return steady;
}

}  // namespace

class SteadyApplicationTest : public WindowTest {};

TEST_F(SteadyApplicationTest, OutlivesFaultsAndKeepsWorkBeforeItTellsOfThem) {
    // In this style the child starts the test program anew instead of going on from a fork of this
    // process with its threads and windows.
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(std::_Exit(outliveTwoFaults()), testing::ExitedWithCode(2), "program: fault: first");
}

TEST_F(SteadyApplicationTest, KeepsWorkWhenTheSessionEnds) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    // The process must still die of the signal after the work is kept, not exit by itself.
    EXPECT_EXIT(std::_Exit(waitForEnd()), testing::KilledBySignal(SIGTERM), "work is kept");
}

TEST_F(SteadyApplicationTest, ReadsNoTextsAsHtml) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(std::_Exit(countTextsAsWritten()), testing::ExitedWithCode(3), "");
}

TEST_F(SteadyApplicationTest, TurnsNoBoxesThatAreNotInUse) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(std::_Exit(countSteadyBoxes()), testing::ExitedWithCode(3), "");
}
