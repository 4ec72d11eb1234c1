/*
 * Tests the dialog for display formats, and the commands that open it or clear formats, mostly on
 * the object Quantity. A FormatDialog works on a FormatSelection, which ties the document to the
 * objects to change; accepting the dialog writes to the document, and the tests read the outcome
 * from Format() or from the name of the undo step. The frame's commands take their objects from
 * the selection in the tree instead, so those tests select there first.
 */
#include "designeragent/windows/format/format_dialog.h"

#include <QDialogButtonBox>
#include <QMessageBox>
#include <QTimer>
#include <algorithm>
#include <filesystem>

#include "designeragent/format/format_selection.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/find_control.h"
#include "tests/windows_tools/keys.h"
#include "tests/windows_tools/window_check.h"

using namespace reporting;

namespace {

class FormatDialogTest : public PlinthTest {
protected:
    // Opens a new dialog, sends the keys and expects them to have accepted it, so each sequence
    // has to end with Return. A failed ASSERT leaves this method alone, and the calling test goes
    // on.
    void Press(const QString& keys) {
        FormatDialog dialog(&frame->Window(), "Display Format", formats, Application::Current()->formatter);
        dialog.show();
        ASSERT_TRUE(waitForFocusIn(dialog));
        pressKeys(keys);
        EXPECT_EQ(dialog.result(), QDialog::Accepted);
    }
    const ObjectFormat& Format() { return (*Document().Universe().Objects().Find(quantity))->format; }

    // Must stand before formats, whose initializer uses it: members are initialized in the order
    // of their declaration.
    const ElementId quantity = Object("Measures", "Quantity").id;
    FormatSelection formats{Document(), {quantity}};
};

}  // namespace

TEST_F(FormatDialogTest, ChangesWhatTheUserHasChosenAlone) {
    // These keys walk through the fields without entering a value. The empty undo name shows that
    // accepting an untouched dialog records no step.
    Press("Alt+K Tab Alt+A Tab Tab Tab Alt+F Tab Tab Tab Tab Alt+B Tab Alt+S Tab Return");
    EXPECT_EQ(Document().UndoName(), "");
    // Down picks "0.00", the letters give the font "xx", the digits the size 12, and Space ticks
    // bold. Fields that were not touched must keep their defaults in the format compared below.
    Press("Alt+K Down Alt+F Alt+M X X Alt+Z 1 2 Alt+D Space Return");
    ObjectFormat format{.numberFormat = "0.00", .fontName = "xx", .fontSize = 12, .isBold = true};
    EXPECT_TRUE(Format() == format);
    // Emptying a field takes its value away. Bold isn't touched this time and must survive.
    Press("Alt+O Ctrl+A Del Alt+F Alt+M Ctrl+A Del Alt+Z Ctrl+A Del Return");
    EXPECT_TRUE(Format() == ObjectFormat{.isBold = true});
}

TEST_F(FormatDialogTest, OpensWithTheKeyboardInItsFirstField) {
    // No letter chooses a field here, so the digits reach the number format only if the dialog
    // gives it the focus by itself.
    Press("0 . 0 0 Return");
    EXPECT_EQ(Format().numberFormat, "0.00");
}

TEST_F(FormatDialogTest, IsOfferedForWhatMayBeChanged) {
    auto isOffered = [&] { return frame->StateOf(DesignerCommand::formatObjects).isEnabled; };
    EXPECT_FALSE(isOffered());
    Tree().Select({{ElementKind::object, quantity}}, {ElementKind::object, quantity});
    EXPECT_TRUE(isOffered());
    Document().isReadOnly = true;
    EXPECT_FALSE(isOffered());
}

TEST_F(FormatDialogTest, AsksBeforeFormatsGo) {
    formats.Change({.numberFormat = "0.00"});
    // Region has no format of its own, so the question below must name Quantity alone although
    // both are selected.
    const Selection objects{Object("Geography", "Region"), {ElementKind::object, quantity}};
    Tree().Select(objects, *objects.begin());
    answers->confirms = false;
    frame->Execute(DesignerCommand::clearFormat);
    EXPECT_EQ(answers->questions, QStringList("Take away the display format of Quantity?"));
    EXPECT_EQ(Format().numberFormat, "0.00");
    answers->confirms = true;
    frame->Execute(DesignerCommand::clearFormat);
    EXPECT_TRUE(Format().IsEmpty());
    // The format is gone by now, so this third run must not ask; the count stays at the two
    // questions of the runs before.
    frame->Execute(DesignerCommand::clearFormat);
    EXPECT_EQ(answers->questions.size(), 2) << "there is nothing left to take away";
}

TEST_F(FormatDialogTest, OffersHelpOnce) {
    Tree().Select({{ElementKind::object, quantity}}, {ElementKind::object, quantity});
    qsizetype helpButtons = 0;
    // The command doesn't return while its modal dialog is open. The timer therefore has to be set
    // before, fires inside the dialog's event loop and ends it with reject.
    QTimer::singleShot(0, &frame->Window(), [&] {
        auto* dialog = qobject_cast<FormatDialog*>(QApplication::activeModalWidget());
        if (!dialog) return;
        auto& ends = *dialog->findChild<QDialogButtonBox*>();
        helpButtons = std::ranges::count(ends.buttons(), QDialogButtonBox::HelpRole,
                                         [&](QAbstractButton* button) { return ends.buttonRole(button); });
        dialog->reject();
    });
    frame->Execute(DesignerCommand::formatObjects);
    EXPECT_EQ(helpButtons, 1);
}

TEST_F(FormatDialogTest, KeepsWhatWasTyped) {
    answers->confirms = false;
    FormatDialog dialog(&frame->Window(), "Display Format", formats, Application::Current()->formatter);
    dialog.show();
    ASSERT_TRUE(waitForFocusIn(dialog));
    const QString typed = "#,##0.000";
    typeText(typed);
    // Choosing from the list replaces the typed text. Undo in the field must bring that text back,
    // so the choice may not wipe the field's undo history.
    pressKeys("Alt+K Down");
    auto& format = findControl<QLineEdit>(dialog, "numberFormat");
    EXPECT_NE(format.text(), typed);
    format.setFocus();
    pressKeys("Ctrl+Z");
    EXPECT_EQ(format.text(), typed);
}

TEST_F(FormatDialogTest, RefusesWhatSpreadsheetsAloneRead) {
    FormatDialog dialog(&frame->Window(), "Display Format", formats, Application::Current()->formatter);
    dialog.show();
    ASSERT_TRUE(waitForFocusIn(dialog));
    auto& format = findControl<QLineEdit>(dialog, "numberFormat");
    for (const QString wrong : {"[Red]#,##0.00", "0;[Red]-0", "[>=100]0", "0.??"}) {
        // Declared anew for each text, so that a message box that doesn't come leaves it empty and
        // the check fails.
        QString told;
        // The message box blocks accept, so the timer that reads and closes it has to be waiting
        // before accept is called.
        QTimer::singleShot(0, &dialog, [&] {
            auto* message = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
            if (!message) return;
            told = message->text();
            message->accept();
        });
        format.setText(wrong);
        dialog.accept();
        EXPECT_TRUE(told.startsWith(wrong + " is no number format")) << told.toStdString();
        EXPECT_TRUE(dialog.isVisible());
        EXPECT_EQ(Document().UndoName(), "") << "nothing has changed";
    }
    // The same dialog must still take a valid format after four refusals.
    format.setText("#,##0.00");
    dialog.accept();
    EXPECT_EQ(Format().numberFormat, "#,##0.00");
}
