/*
 * Checks that addAnswerKeys gives the buttons of one question different mnemonics: "&Cancel"
 * already has C, so "Close without Saving" takes its second letter, L, and "Save" is free to take
 * S.
 */
#include "windows/answer_keys.h"

#include <QMessageBox>
#include <QPushButton>

#include "windows_tools/window_test.h"

using AnswerKeysTest = WindowTest;

TEST_F(AnswerKeysTest, AreDifferent) {
    QMessageBox question;
    QPushButton* discard = question.addButton("Close without Saving", QMessageBox::DestructiveRole);
    QPushButton* cancel = question.addButton("&Cancel", QMessageBox::RejectRole);
    QPushButton* save = question.addButton("Save", QMessageBox::AcceptRole);
    addAnswerKeys(question);
    EXPECT_EQ(discard->text(), "C&lose without Saving");
    EXPECT_EQ(cancel->text(), "&Cancel");
    EXPECT_EQ(save->text(), "&Save");
}
