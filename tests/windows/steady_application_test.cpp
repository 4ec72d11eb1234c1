#include "windows/steady_application.h"

#include <gtest/gtest.h>

#include <QComboBox>
#include <QDropEvent>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QMainWindow>
#include <QMenuBar>
#include <QMessageBox>
#include <QMimeData>
#include <QScrollArea>
#include <QScrollBar>
#include <QShortcut>
#include <QSlider>
#include <QSpinBox>
#include <QTest>
#include <QTimer>
#include <QToolTip>
#include <QTreeView>
#include <QVBoxLayout>
#include <QWidget>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <memory>
#include <stdexcept>

#include "temporary_folder.h"
#include "windows_tools/keys.h"
#include "windows_tools/wheel.h"
#include "windows_tools/window_test.h"

namespace {

// In place of that of the other tests.
std::unique_ptr<SteadyApplication> newApplication() {
    delete qApp;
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
    QObject::connect(&user, &QTimer::timeout, [&] {
        if (QWidget* message = QApplication::activeModalWidget()) {
            messages += message->close();
        } else if (kept.size() >= 2) {
            QApplication::quit();
        }
    });
    user.start(5);
    for (const char* fault : {"first", "first", "second"})
        QTimer::singleShot(0, [fault] { throw std::logic_error(fault); });
    QTimer::singleShot(30'000, application.get(), &QApplication::quit);  // a fault wasn't told
    QApplication::exec();
    return kept == QStringList{"first", "second"} ? messages : -1;
}

// The program works until the desktop ends it.
int waitForEnd() {
    const std::unique_ptr<SteadyApplication> application = newApplication();
    application->keepWork = [] { std::fputs("work is kept", stderr); };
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
    for (QWidget* widget : QApplication::allWidgets()) {
        auto* one = qobject_cast<QLabel*>(widget);
        if (one && one->text() == text) shown += one->textFormat() == Qt::PlainText;
    }
    return shown;
}

// How many themes leave hints that can be read, of a dark and a light one that only know the colour of texts.
int countReadableHints() {
    const std::unique_ptr<SteadyApplication> application = newApplication();
    int readable = 0;
    for (const QColor text : {Qt::white, Qt::black}) {
        QPalette theme = QApplication::palette();
        theme.setColor(QPalette::Text, text);
        QApplication::setPalette(theme);
        QColor hint = QApplication::palette().color(QPalette::PlaceholderText);
        readable += hint.rgb() == text.rgb() && hint.alpha() < 255;
    }
    return readable;
}

// How many files are still in their folder after one was dragged onto a folder in the window for files, and
// Delete was pressed there.
int countFilesThatStay() {
    const std::unique_ptr<SteadyApplication> application = newApplication();
    const TemporaryFolder folder;
    folder.Write("macro.orx", "");
    folder.Write("old/other.orx", "");
    QFileDialog dialog(nullptr, "", QString::fromStdString(folder.Path("")));
    dialog.setOption(QFileDialog::DontUseNativeDialog);
    dialog.show();
    auto& files = *dialog.findChild<QListView*>("listView");
    const auto row = [&](int number) { return files.model()->index(number, 0, files.rootIndex()); };
    if (!QTest::qWaitFor([&] { return files.model()->rowCount(files.rootIndex()) == 2; })) return -1;
    const std::unique_ptr<QMimeData> dragged(files.model()->mimeData({row(1)}));  // folders stand first
    const QPoint place = files.visualRect(row(0)).center();
    QDragEnterEvent enter(place, Qt::MoveAction, dragged.get(), Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(files.viewport(), &enter);
    QDropEvent drop(place, Qt::MoveAction, dragged.get(), Qt::LeftButton, Qt::NoModifier);
    if (files.viewport()->acceptDrops()) QCoreApplication::sendEvent(files.viewport(), &drop);
    if (!QTest::qWaitForWindowActive(&dialog)) return -1;
    files.setFocus();
    files.setCurrentIndex(row(1));
    bool isDeleting = false;
    QTimer::singleShot(100, [&] {
        auto* question = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
        isDeleting = question;
        if (question) question->reject();
    });
    QTest::keyClick(&files, Qt::Key_Delete);
    return std::filesystem::exists(folder.Path("macro.orx")) && !isDeleting;
}

bool areTimesOfFilesWhole() {
    const std::unique_ptr<SteadyApplication> application = newApplication();
    const TemporaryFolder folder;
    folder.Write("macro.orx", "");
    QFileDialog dialog(nullptr, "", QString::fromStdString(folder.Path("")));
    dialog.setOption(QFileDialog::DontUseNativeDialog);
    dialog.setViewMode(QFileDialog::Detail);
    dialog.show();
    const auto& files = *dialog.findChild<QTreeView*>("treeView");
    if (!QTest::qWaitFor([&] { return files.model()->rowCount(files.rootIndex()) == 1; })) return false;
    constexpr int time = 3;
    const QString shown = files.model()->index(0, time, files.rootIndex()).data().toString();
    return QTest::qWaitFor(
        [&] { return files.columnWidth(time) > files.fontMetrics().horizontalAdvance(shown); });
}

// How many of a combo box, a number box and a slider stay as they are when the wheel turns over them while
// somebody types elsewhere, and change once they are in use. Two more: a typed number stays, and so does a
// box on a page, which scrolls.
int countSteadyBoxes() {
    const std::unique_ptr<SteadyApplication> application = newApplication();
    QWidget window;
    QVBoxLayout rows(&window);
    QLineEdit typedText;
    QComboBox choice;
    choice.addItems({"first", "second", "third"});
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
    number.selectAll();
    QTest::keyClicks(&number, "70");
    turnWheelOver(number);
    steady += number.value() == 70;

    QScrollArea page;
    auto* onPage = new QSpinBox;
    page.setWidget(onPage);
    onPage->setFixedHeight(10 * page.height());
    rows.addWidget(&page);
    window.resize(300, 300);
    QCoreApplication::processEvents();
    onPage->setFocus();
    turnWheelOver(*onPage);
    return steady + (onPage->value() == 0 && page.verticalScrollBar()->value() > 0);
}

// How many dialogs have the keyboard after they took the place of another one, or leave it to their window. A
// menu that Esc closes leaves it to the text that had it.
int countKeyboardsInPlace() {
    const std::unique_ptr<SteadyApplication> application = newApplication();
    QMainWindow window;
    QLineEdit text;
    window.setCentralWidget(&text);
    window.menuBar()->addMenu("&File")->addMenu("&Recent Files")->addAction("&First");
    int escapes = 0;
    const QShortcut escape(Qt::Key_Escape, &window, [&] { escapes++; });
    QDialog first(&window), second(&window);
    window.show();
    first.show();
    if (!QTest::qWaitForWindowActive(&first)) return -1;
    first.hide();
    second.show();
    QCoreApplication::processEvents();
    const bool isTaken = second.isActiveWindow();
    second.hide();
    QCoreApplication::processEvents();
    const bool isLeft = window.isActiveWindow();
    text.setFocus();
    pressKeys("Alt+F R Esc");
    const bool isMenuOpen = QApplication::activePopupWidget();  // only the inner one is closed
    pressKeys("Esc Esc");                                       // the second one by habit, for the menu bar
    typeText("for");
    pressKeys("Esc");
    return isTaken + isLeft + (isMenuOpen && text.text() == "for" && escapes == 1);
}

}  // namespace

class SteadyApplicationTest : public WindowTest {};

TEST_F(SteadyApplicationTest, OutlivesFaultsAndKeepsWorkBeforeItTellsOfThem) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(std::_Exit(outliveTwoFaults()), testing::ExitedWithCode(2), "program: fault: first");
}

TEST_F(SteadyApplicationTest, KeepsWorkWhenTheSessionEnds) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(std::_Exit(waitForEnd()), testing::KilledBySignal(SIGTERM), "work is kept");
}

TEST_F(SteadyApplicationTest, ReadsNoTextsAsHtml) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(std::_Exit(countTextsAsWritten()), testing::ExitedWithCode(3), "");
}

TEST_F(SteadyApplicationTest, MovesAndDeletesNoFiles) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(std::_Exit(countFilesThatStay()), testing::ExitedWithCode(1), "");
}

TEST_F(SteadyApplicationTest, ShowsWholeTimesOfFiles) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(std::_Exit(areTimesOfFilesWhole()), testing::ExitedWithCode(1), "");
}

TEST_F(SteadyApplicationTest, ShowsHintsInTheColourOfTexts) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(std::_Exit(countReadableHints()), testing::ExitedWithCode(2), "");
}

TEST_F(SteadyApplicationTest, TurnsNoBoxesThatAreNotInUse) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(std::_Exit(countSteadyBoxes()), testing::ExitedWithCode(5), "");
}

TEST_F(SteadyApplicationTest, LeavesTheKeyboardToTheNextDialogOrTheWindowBehind) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(std::_Exit(countKeyboardsInPlace()), testing::ExitedWithCode(3), "");
}
