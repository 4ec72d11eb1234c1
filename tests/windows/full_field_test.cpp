/*
 * Checks that a field with a length limit stays silent while a text just fits, and shows a tool
 * tip once more is put in.
 */
#include "windows/full_field.h"

#include <QApplication>
#include <QLineEdit>
#include <QTest>
#include <QToolTip>

#include "windows_tools/window_test.h"

class FullFieldTest : public WindowTest {};

TEST_F(FullFieldTest, TellsWhereItCutsATextOff) {
    QLineEdit field;
    field.setMaxLength(4);
    tellOfFullFields(field);
    field.show();
    QTest::keyClicks(&field, "four");
    EXPECT_EQ(QToolTip::text(), "");
    // The field already holds 4 of 4 letters, so nothing of this fits.
    field.insert("teen");
    EXPECT_EQ(field.text(), "four");
    EXPECT_EQ(QToolTip::text(), "No more than 4 letters fit here.");
    QToolTip::hideText();
}
