/*
 * Checks that a letter or digit typed with Alt held changes nothing in a line edit, a spin box and
 * a combo box. The first two also get the same key without Alt, to show that it does replace the
 * selected text.
 */
#include "windows/stray_letter.h"

#include <QComboBox>
#include <QLineEdit>
#include <QSpinBox>
#include <QTest>

#include "windows_tools/window_test.h"

using StrayLetterTest = WindowTest;

TEST_F(StrayLetterTest, ReplacesNoSelectedText) {
    QLineEdit field("Price per hour");
    guardFromStrayLetters(field);
    field.show();
    field.selectAll();
    QTest::keyClick(&field, 'a', Qt::AltModifier);
    EXPECT_EQ(field.text(), "Price per hour");
    QTest::keyClick(&field, 'a');
    EXPECT_EQ(field.text(), "a");

    QSpinBox number;
    guardFromStrayLetters(number);
    number.setValue(25);
    number.show();
    number.selectAll();
    QTest::keyClick(&number, '7', Qt::AltModifier);
    EXPECT_EQ(number.value(), 25);
    QTest::keyClick(&number, '7');
    EXPECT_EQ(number.value(), 7);

    QComboBox list;
    guardFromStrayLetters(list);
    list.addItems({"customer", "product"});
    list.show();
    // On a plain p a fixed list could jump to "product", and an editable one would replace its
    // selected text. Both have to stay at "customer".
    for (bool isEditable : {false, true}) {
        list.setEditable(isEditable);
        if (isEditable) list.lineEdit()->selectAll();
        QTest::keyClick(&list, 'p', Qt::AltModifier);
        EXPECT_EQ(list.currentText(), "customer");
    }
}
