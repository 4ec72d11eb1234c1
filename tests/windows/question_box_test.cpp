#include "windows/question_box.h"

#include <QApplication>
#include <QPushButton>
#include <QTest>
#include <QTimer>
#include <algorithm>

#include "windows_tools/keys.h"
#include "windows_tools/window_test.h"

namespace {

class QuestionBoxTest : public WindowTest {
protected:
    // Presses keys once a question is there, after some time, and closes it when they don't.
    static void Answer(const char* keys, int milliseconds) {
        QTimer::singleShot(0, [=] {
            auto* question = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            ASSERT_TRUE(question && waitForFocusIn(*question));
            QTest::qWait(milliseconds);
            EXPECT_TRUE(milliseconds == atOnce || waitForAnswersOf(*question));
            pressKeys(keys);
            QTest::qWait(300);  // a key presses its button as slowly as a finger
            if (question->isVisible()) pressKeys("Esc");
        });
    }

    // A busy machine shows a question late, and its answers work later still.
    static bool waitForAnswersOf(const QDialog& question) {
        return QTest::qWaitFor([&] {
            return std::ranges::all_of(question.findChildren<QPushButton*>(), &QPushButton::isEnabled);
        });
    }

    static constexpr int atOnce = 0, afterReading = 1100;
};

TEST_F(QuestionBoxTest, LosesNothingByHabit) {
    const struct {
        const char* keys;
        int milliseconds;
        bool isAnswered;
    } cases[] = {{"Return", afterReading, false},    {"Enter", afterReading, false},
                 {"R", afterReading, false},         {"Space", afterReading, false},
                 {"Alt+R", atOnce, false},           {"Tab Return", afterReading, false},
                 {"Tab Space", afterReading, false}, {"Right Space", afterReading, false},
                 {"Alt+R", afterReading, true}};
    for (const auto& [keys, milliseconds, isAnswered] : cases) {
        Answer(keys, milliseconds);
        EXPECT_EQ(confirmLoss(nullptr, "Test", "Remove it?", "&Remove"), isAnswered) << keys;
    }
}

TEST_F(QuestionBoxTest, KeepsChangesByHabit) {
    for (const char* keys : {"Return", "D", "Esc", "Tab Space"}) {
        Answer(keys, afterReading);
        EXPECT_TRUE(confirmKeeping(nullptr, "Test", "Keep them?")) << keys;
    }
    for (auto [keys, answer] : {std::pair("Return", QMessageBox::Save),
                                {"D", QMessageBox::Cancel},
                                {"Alt+D", QMessageBox::Discard}}) {
        Answer(keys, afterReading);
        EXPECT_EQ(askAboutChanges(nullptr, "Test", "Save it?", QMessageBox::Save), answer) << keys;
    }
    for (auto [keys, answer] : {std::pair("Return", QMessageBox::Cancel), {"Alt+S", QMessageBox::Save}}) {
        Answer(keys, afterReading);
        EXPECT_EQ(askAboutChanges(nullptr, "Test", "Save it?", QMessageBox::Save, "These lines would go:"),
                  answer)
            << keys;
    }
}

TEST_F(QuestionBoxTest, ShowsTheBeginningOfLongTexts) {
    const QString row = QString("macro ").repeated(10), text = row.repeated(7);
    EXPECT_EQ(beginningOf("\n" + text + "\n \n"), text);
    EXPECT_EQ(beginningOf(text + "\n1\n2"), row.repeated(6) + "...\n1\n2");
    const QString lines = (text + '\n').repeated(9), shown = (row + "...\n").repeated(8);
    EXPECT_EQ(beginningOf(lines), shown + "...");
    EXPECT_EQ(beginningOf(QString(100, 'x')), QString(60, 'x') + QChar(0x200b) + QString(40, 'x'));
}

// The second half of a double click comes to the next question, which opens in the same place.
TEST_F(QuestionBoxTest, TakesNoClickThatWasMeantForTheQuestionBefore) {
    for (QMessageBox::StandardButton clicked :
         {QMessageBox::Save, QMessageBox::Discard, QMessageBox::Cancel}) {
        QTimer::singleShot(0, [=] {
            auto* question = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
            ASSERT_TRUE(question && waitForFocusIn(*question));
            QTest::mouseClick(question->button(clicked), Qt::LeftButton);
            EXPECT_TRUE(question->isVisible()) << clicked;
            QTest::qWait(afterReading);
            EXPECT_TRUE(waitForAnswersOf(*question));
            QTest::mouseClick(question->button(clicked), Qt::LeftButton);
        });
        EXPECT_EQ(askAboutChanges(nullptr, "Test", "Save it?", QMessageBox::Save), clicked);
    }
}

TEST_F(QuestionBoxTest, GuardsQuestionsThatQtAsks) {
    const struct {
        const char* keys;
        int milliseconds;
        int answer;
    } cases[] = {{"Return", afterReading, QMessageBox::No},
                 {"Y Return", afterReading, QMessageBox::No},
                 {"Tab Space", afterReading, QMessageBox::No},
                 {"L o n g Space g o Alt+Y", afterReading, QMessageBox::Yes},  // words for another field
                 {"Alt+Y Return", atOnce, QMessageBox::No},
                 {"Alt+Y", afterReading, QMessageBox::Yes}};
    for (const auto& [keys, milliseconds, answer] : cases) {
        QMessageBox question(QMessageBox::Warning, "Test", "Delete the file?",
                             QMessageBox::Yes | QMessageBox::No);
        question.setDefaultButton(QMessageBox::No);
        question.button(QMessageBox::Yes)->setText("&Yes");
        guardQuestionOfQt(question);
        Answer(keys, milliseconds);
        EXPECT_EQ(question.exec(), answer) << keys;
    }
}

TEST_F(QuestionBoxTest, GivesEachAnswerItsOwnKey) {
    QuestionBox question(nullptr, "Test", "Save it?", QMessageBox::NoButton);
    QPushButton* discard = question.AddLosing("Close without Saving");
    QPushButton* cancel = question.addButton("&Cancel", QMessageBox::RejectRole);
    QPushButton* save = question.addButton("Save", QMessageBox::AcceptRole);
    question.show();
    EXPECT_EQ(discard->text(), "C&lose without Saving");
    EXPECT_EQ(cancel->text(), "&Cancel");
    EXPECT_EQ(save->text(), "&Save");
}

}  // namespace
