/*
 * Drives the options sheet and the tool bar dialog as a user would: controls are found by their
 * object names, set, and then applied, accepted or left for another page. The results are read
 * from the frame's settings, from settings loaded afresh and from the open universe. The fixture
 * points the configuration at a temporary folder, so what one test stores doesn't reach the next.
 * Password questions take their replies from a list in the answers object, which has to be filled
 * before the step that asks.
 */
#include "designer/options_sheet.h"

#include <QApplication>
#include <QCheckBox>
#include <QDialogButtonBox>
#include <QLineEdit>
#include <QListWidget>
#include <QMdiSubWindow>
#include <QScreen>
#include <QSpinBox>
#include <QTabWidget>

#include "designer/tool_bars_dialog.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/find_control.h"
#include "tests/windows_tools/window_check.h"

class OptionsSheetTest : public PlinthTest {
protected:
    // The sheet works on the frame's settings and on the shop's universe, hence both arguments.
    // The caller owns it.
    std::unique_ptr<OptionsSheet> MakeSheet() { return std::make_unique<OptionsSheet>(*frame, shop); }
};

TEST_F(OptionsSheetTest, ApplyLeavesOutTheValues) {
    auto sheet = MakeSheet();
    findControl<QSpinBox>(*sheet, "tableValuesCount").setValue(500);
    findControl<QCheckBox>(*sheet, "isFormulaBarShown").setChecked(false);
    findControl<QCheckBox>(*sheet, "areKeysUnderlined").setChecked(true);
    EXPECT_TRUE(sheet->Apply());
    // The formula bar follows Apply at once, but the number of values is still 100 here. The 500
    // from above arrives only with accept.
    EXPECT_EQ(frame->Settings().tableValuesCount, 100);
    EXPECT_FALSE(frame->findChild<FormulaBar*>()->isVisible());
    sheet->accept();
    EXPECT_EQ(frame->Settings().tableValuesCount, 500);
    // Loading into a new object shows that accept has stored the settings, not just changed those
    // in memory.
    DesignerSettings stored;
    stored.Load();
    EXPECT_EQ(stored, frame->Settings());
    EXPECT_FALSE(Document().IsModified());
}

// A control that no option is named after would lose what the user chooses.
TEST_F(OptionsSheetTest, EveryBoxChangesItsOption) {
    auto sheet = MakeSheet();
    // The keys are object names, which must equal the option names in the two tables below. Values
    // are kept as int so that switches and numbers fit into one map.
    std::map<QString, int> chosen;
    for (auto* box : sheet->findChildren<QCheckBox*>()) {
        // Toggling moves each box away from its present state, so an option that isn't written
        // back shows up as a difference.
        box->toggle();
        chosen[box->objectName()] = box->isChecked();
    }
    for (auto* box : sheet->findChildren<QSpinBox*>()) {
        box->setValue(box->maximum());
        chosen[box->objectName()] = box->maximum();
    }
    sheet->accept();
    std::map<QString, int> stored;
    const DesignerSettings& settings = frame->Settings();
    for (const DesignerSwitch& option : designerSwitches()) stored[option.name] = settings.*option.field;
    for (const DesignerNumber& option : designerNumbers()) stored[option.name] = int(settings.*option.field);
    for (const auto& [name, value] : chosen) {
        // This has to come before stored[name], which would insert 0 for a missing name, and 0
        // would pass for a box that is off.
        ASSERT_TRUE(stored.contains(name))
            << name.toStdString() << " has no row in designeragent/settings/designer_settings.cpp";
        EXPECT_EQ(stored[name], value) << name.toStdString();
    }
}

TEST_F(OptionsSheetTest, PasswordsAreConfirmedAndAskedFor) {
    auto sheet = MakeSheet();
    findControl<QLineEdit>(*sheet, "writePassword").setText("secret");
    // Two letters are swapped, so the confirmation fails: one message, and no step to undo. The
    // sheet keeps the typed password for the second accept.
    answers->passwords = {"secrte"};
    sheet->accept();
    EXPECT_EQ(answers->messages.size(), 1);
    EXPECT_EQ(Document().UndoName(), "");
    answers->passwords = {"secret"};
    sheet->accept();
    EXPECT_EQ(Document().UndoName(), "Change Passwords");
    EXPECT_EQ(Document().Universe().Definition().writePassword.find("secret"), std::string::npos);

    frame->Execute(DesignerCommand::save);
    frame->Execute(DesignerCommand::closeUniverse);
    // Two wrong tries precede the right one. The last question must tell of the failure once, not
    // once for each try.
    answers->passwords = {"wrong", "wrong", "secret"};
    EXPECT_FALSE(frame->OpenUniverse(QString::fromStdString(shopPath))->Document().isReadOnly);
    EXPECT_EQ(answers->questions.last().count("This isn't the password."), 1);
    frame->Execute(DesignerCommand::closeUniverse);
    // The list of passwords is used up, so the question gets no answer, and the universe opens for
    // reading only.
    shop = frame->OpenUniverse(QString::fromStdString(shopPath));
    EXPECT_EQ(shop->Windows().front()->windowTitle(), "Shop[*] (read-only)");
    for (DesignerCommand command :
         {DesignerCommand::newClass, DesignerCommand::clear, DesignerCommand::renameItem,
          DesignerCommand::universeParameters, DesignerCommand::editHierarchies})
        EXPECT_FALSE(frame->StateOf(command).isEnabled) << int(command);
    EXPECT_TRUE(frame->StateOf(DesignerCommand::editItem).isEnabled);
    answers->messages.clear();
    // Even if a file is chosen, it is the universe's own, so the save must end in this single
    // message.
    answers->files = {QString::fromStdString(shopPath)};
    frame->Execute(DesignerCommand::save);
    EXPECT_EQ(answers->messages, QStringList("Shop is open for reading only. Save it under another name."));
}

TEST_F(OptionsSheetTest, ThePageOfTheUniverseIsLeftOnceItIsRight) {
    auto sheet = MakeSheet();
    auto& pages = findControl<QTabWidget>(*sheet, "pages");
    auto& universePage = findControl<QWidget>(*sheet, "universe");
    // Tells whether the first page stays in front. The sheet may return to the universe's page
    // only after the switch, so several rounds of events pass before the index is read.
    auto leave = [&] {
        pages.setCurrentWidget(&universePage);
        QCoreApplication::processEvents();
        pages.setCurrentIndex(0);
        for (int i = 0; i < 3; i++) QCoreApplication::processEvents();
        return pages.currentIndex() == 0;
    };
    findControl<QLineEdit>(*sheet, "readPassword").setText("secret");
    answers->passwords = {"secrte"};
    EXPECT_FALSE(leave());
    answers->passwords = {"secret"};
    // This uses up the only answer, so the next leave succeeds only if no password is asked for.
    EXPECT_TRUE(leave());
    EXPECT_TRUE(leave());  // nothing is left to confirm
    findControl<QLineEdit>(*sheet, "folder").setText("/nowhere");
    // setText clears the modified flag, which typing would have set.
    findControl<QLineEdit>(*sheet, "folder").setModified(true);
    EXPECT_FALSE(leave());
}

TEST_F(OptionsSheetTest, ToolBarsKeepTheirButtons) {
    ToolBarsDialog dialog(frame.get(), ToolBarLook::Usual(), frame->Actions());
    QListWidget& buttons = findControl<QListWidget>(dialog, "buttons");
    buttons.findItems("Make a new universe", Qt::MatchExactly).front()->setCheckState(Qt::Unchecked);
    findControl<QCheckBox>(dialog, "hasTexts").setChecked(true);
    dialog.accept();
    // The usual look serves as the base of comparison, and the new object below reads back what
    // was stored.
    dialog.Look().SaveChanges(ToolBarLook::Usual());
    ToolBarLook stored;
    stored.Load();
    // With the first button unchecked, open moves to the front of its bar, while the second bar
    // stays as it was.
    EXPECT_EQ(stored.buttons[0].front(), DesignerCommand::open);
    EXPECT_EQ(stored.buttons[1], ToolBarLook::Usual().buttons[1]);
    EXPECT_TRUE(stored.hasTexts);
}

TEST_F(OptionsSheetTest, EveryPageIsInOrder) {
    EXPECT_EQ(faultsAtAllFontSizes([this] { return MakeSheet(); }), "");
    EXPECT_EQ(faultsAtAllFontSizes([&] {
                  return std::make_unique<ToolBarsDialog>(frame.get(), ToolBarLook::Usual(),
                                                          frame->Actions());
              }),
              "");
}
