/*
 * Gives windows a word of 3000 letters without a place to break, and checks that they stay within
 * their screen and that a status bar keeps its height.
 */
#include "designer/word_breaks.h"

#include <QApplication>
#include <QLabel>
#include <QMainWindow>
#include <QMessageBox>
#include <QScreen>
#include <QStatusBar>
#include <QVBoxLayout>

#include "tests/windows_tools/window_test.h"

class WordBreaksTest : public WindowTest {
protected:
    // Nothing calls it: it just has to exist before the windows are shown.
    WordBreaks breaks;
};

TEST_F(WordBreaksTest, LeaveWindowsNarrowerThanTheirScreen) {
    const QString name(3000, 'n');
    QMessageBox question(QMessageBox::Question, "Plinth", "Delete " + name + "?");
    question.show();
    int widest = question.screen()->availableSize().width();
    EXPECT_LE(question.width(), widest);

    QWidget window;
    auto* label = new QLabel("None");
    (new QVBoxLayout(&window))->addWidget(label);
    window.show();
    label->setText(name);
    // Qt adapts the layout to the new text when posted events are handled.
    QCoreApplication::processEvents();
    EXPECT_LE(window.width(), widest);

    QMainWindow main;
    auto* status = new QLabel;
    // Ignored keeps the text from widening the window, which leaves the height to be checked.
    status->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    main.statusBar()->addWidget(status, 1);
    main.show();
    const int height = main.statusBar()->height();
    status->setText(name);
    QCoreApplication::processEvents();
    EXPECT_EQ(main.statusBar()->height(), height);
}
