/*
 * Checks which answer each key gives in the boxes of confirm, confirmLoss and askAboutChanges.
 * Answer queues the keys first; the call then opens its box and blocks until the keys have closed
 * it.
 */
#include "windows/question_box.h"

#include <QApplication>
#include <QTimer>

#include "windows_tools/keys.h"
#include "windows_tools/window_test.h"

namespace {

class QuestionBoxTest : public WindowTest {
protected:
    static void Answer(const char* keys) {
        // Captures by value, because it runs after Answer has returned.
        QTimer::singleShot(0, [=] {
            auto* question = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            ASSERT_TRUE(question && waitForFocusIn(*question));
            pressKeys(keys);
        });
    }
};

TEST_F(QuestionBoxTest, ReturnConfirmsWhatCanBeUndoneAlone) {
    // Return confirms in confirm but not in confirmLoss, which needs Alt+D, the letter marked in
    // "&Delete". The first element names its type, which braces alone would leave open.
    for (const auto& [keys, isUndoable, isConfirmed] : {std::tuple("Return", true, true),
                                                        {"Return", false, false},
                                                        {"Alt+D", false, true},
                                                        {"Esc", true, false}}) {
        Answer(keys);
        // Both functions take the same arguments, so one call serves for either.
        EXPECT_EQ((isUndoable ? confirm : confirmLoss)(nullptr, "Test", "Delete it?", "&Delete"), isConfirmed)
            << keys;
    }
}

TEST_F(QuestionBoxTest, ChangesAreSavedDiscardedOrKept) {
    for (const auto& [keys, answer] : {std::pair("Return", QMessageBox::Save),
                                       {"Alt+S", QMessageBox::Save},
                                       {"Alt+D", QMessageBox::Discard},
                                       {"Esc", QMessageBox::Cancel}}) {
        Answer(keys);
        EXPECT_EQ(askAboutChanges(nullptr, "Test", "Save it?", QMessageBox::Save), answer) << keys;
    }
}

}  // namespace
