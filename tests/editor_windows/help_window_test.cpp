/*
 * Drives the help window through commands of the main frame and checks what a reader would see in
 * it. The tests open the help, look it up among the application's top-level widgets and take its
 * search line, list and page view by their Qt types. Then they type, press keys or emit a signal,
 * and compare the page's first line with the list. Key presses need an active window and the focus
 * in the right widget, so the tests that press keys see to both first.
 */
#include "windows/help/help_window.h"

#include <QApplication>
#include <QLineEdit>
#include <QScrollBar>
#include <QTextBrowser>
#include <QTreeWidget>

#include "editor/windows/macro_help.h"
#include "editor_windows/editor_fixture.h"
#include "windows_tools/keys.h"

namespace {

QString shownTitle(const HelpWindow& help) {
    return help.findChild<QTextBrowser*>()->toPlainText().section('\n', 0, 0);
}

class HelpWindowTest : public EditorTest {
protected:
    // A command must have opened the help before; otherwise the exception fails the test, where a
    // null pointer would crash it.
    HelpWindow& Help() {
        for (QWidget* window : QApplication::topLevelWidgets())
            if (auto* help = qobject_cast<HelpWindow*>(window)) return *help;
        throw std::runtime_error("no help is open");
    }
};

}  // namespace

TEST_F(HelpWindowTest, SearchesInPagesAndOpensTheFirstWithEnter) {
    frame.Execute(Command::languageReference);
    HelpWindow& help = Help();
    auto* search = help.findChild<QLineEdit*>();
    auto* contents = help.findChild<QTreeWidget*>();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&help));

    search->setFocus();
    typeText("iNegCurr");
    ASSERT_EQ(contents->topLevelItemCount(), 1);
    pressKeys("Return");
    EXPECT_EQ(shownTitle(help), "Settings: numbers, amounts and dates");

    search->setText("xyzzy");
    // A search without a match leaves one entry that is a message and no page, so Return on it
    // must keep the page shown before.
    EXPECT_EQ(contents->topLevelItem(0)->text(0), "No page has these words");
    search->setFocus();
    pressKeys("Return");
    EXPECT_EQ(shownTitle(help), "Settings: numbers, amounts and dates");

    search->clear();
    EXPECT_EQ(contents->topLevelItem(0)->text(0), "First hour");
}

TEST_F(HelpWindowTest, OpensExamplesInTheEditor) {
    frame.Execute(Command::helpContents);
    auto* text = Help().findChild<QTextBrowser*>();
    EXPECT_TRUE(text->toPlainText().contains("Print \"Hello\""));
    Q_EMIT text->anchorClicked(QUrl("example:first_hour/print.orx"));
    EXPECT_TRUE(Editor().windowTitle().contains("first_hour/print.orx"))
        << qPrintable(Editor().windowTitle());
}

TEST_F(HelpWindowTest, LeadsBackAndForwardThroughTheShownPages) {
    frame.Execute(Command::helpContents);
    HelpWindow& help = Help();
    auto* text = help.findChild<QTextBrowser*>();
    auto* contents = help.findChild<QTreeWidget*>();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&help));
    const QString first = shownTitle(help);
    // The window is made so low that the last link lies below its edge. Reaching it scrolls the
    // page, and the place to come back to differs from 0, where a fresh page would start anyway.
    help.resize(600, 200);
    text->setFocus();
    pressKeys("Tab Tab Tab");  // to the last link, which leads to the next page
    const int place = text->verticalScrollBar()->value();
    ASSERT_GT(place, 0);
    pressKeys("Return");
    const QString second = shownTitle(help);
    ASSERT_NE(second, first);
    EXPECT_EQ(contents->currentItem()->text(0), second);
    help.findChild<QLineEdit*>()->setText("iNegCurr");  // a list without both pages

    pressKeys("Alt+Left");
    EXPECT_EQ(shownTitle(help), first);
    EXPECT_EQ(contents->currentItem()->text(0), first);
    EXPECT_EQ(text->verticalScrollBar()->value(), place);
    contents->setFocus();
    pressKeys("Alt+Left");  // there is nothing before, and the list keeps its place
    EXPECT_EQ(contents->currentItem()->text(0), first);
    // The second press finds no later page and must change nothing.
    pressKeys("Alt+Right Alt+Right");
    EXPECT_EQ(shownTitle(help), second);
    EXPECT_EQ(contents->currentItem()->text(0), second);
}

TEST_F(HelpWindowTest, ShowsItsPageInTheColoursThatTheDesktopChangesTo) {
    frame.Execute(Command::helpContents);
    auto* text = Help().findChild<QTextBrowser*>();
    const QPalette usual = QApplication::palette();
    QPalette changed = usual;
    changed.setColor(QPalette::Link, Qt::yellow);
    changed.setColor(QPalette::PlaceholderText, Qt::cyan);
    QApplication::setPalette(changed);
    QCoreApplication::processEvents();  // windows hear of it
    // Gives the colour at the end of the found words. Words that aren't found give a null cursor
    // with a default format, whose colour is neither yellow nor cyan.
    const auto colourOf = [&](const char* words) {
        return text->document()->find(words).charFormat().foreground().color();
    };
    EXPECT_EQ(colourOf("Open first_hour"), QColor(Qt::yellow));
    EXPECT_EQ(colourOf("=> Hello"), QColor(Qt::cyan));
    // The palette belongs to the whole process, so later tests would inherit the changed one.
    QApplication::setPalette(usual);
}
