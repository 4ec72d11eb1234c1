/*
 * Drives the designer's search through commands and typed keys, and reads the outcome from the
 * tree, the selection of the universe and the settings. The texts searched for are kept in
 * findHistory, the latest in front, and findNext takes its text from there, so tests prepare a
 * search by filling it. The structure is searched instead of the tree once showStructure has run.
 */
#include "designeragent/windows/find/find_dialog.h"

#include <QCheckBox>
#include <QTest>

#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/find_control.h"
#include "tests/windows_tools/keys.h"
#include "tests/windows_tools/window_check.h"

using reporting::ElementKind;
using FindDialogTest = PlinthTest;

TEST_F(FindDialogTest, SearchesTheTreeAndKeepsItsTexts) {
    for (const char* text : {"8", "7", "6", "5", "4", "3", "cust", "EMP"})
        frame->Settings().RememberSearch(text);
    frame->Execute(DesignerCommand::find);
    // The guarded pointer turns null when the dialog is deleted, which the wait after Esc relies
    // on.
    QPointer<FindDialog> dialog = frame->findChild<FindDialog*>();
    ASSERT_TRUE(dialog && IsActive(dialog));
    // "coun" is only the beginning of "Country" and differs in case, so either option would keep
    // it from being found.
    findControl<QCheckBox>(*dialog, "matchesCase").setChecked(false);
    findControl<QCheckBox>(*dialog, "matchesWord").setChecked(false);
    typeText("coun");
    pressKeys("Enter");
    EXPECT_EQ(Tree().Current(), Object("Geography", "Country"));
    EXPECT_TRUE(IsActive(dialog));
    typeText("cust");  // the text is still selected
    pressKeys("Enter");
    // The history holds eight texts. "coun" came in front and pushed out "8", the oldest. "cust"
    // was there already, so it moved to the front and nothing else was lost.
    EXPECT_EQ(frame->Settings().findHistory,
              (std::vector<std::string>{"cust", "coun", "EMP", "3", "4", "5", "6", "7"}));
    pressKeys("Esc");
    EXPECT_TRUE(QTest::qWaitFor([&] { return !dialog; }));
    DesignerSettings stored;
    // Loaded into a fresh object, so the comparison shows what was stored and not just what the
    // frame holds in memory.
    stored.Load();
    EXPECT_EQ(stored, frame->Settings());
    EXPECT_FALSE(stored.matchesCase);
}

TEST_F(FindDialogTest, SearchesWhatWasTypedAtEveryEnter) {
    frame->Settings().RememberSearch("country_code");  // begins like what is typed
    frame->Settings().matchesWord = frame->Settings().matchesCase = false;
    frame->Execute(DesignerCommand::showStructure);
    frame->Execute(DesignerCommand::find);
    ASSERT_TRUE(IsActive(frame->findChild<FindDialog*>()));
    typeText("co");
    std::vector<reporting::Selection> found;
    for (int i = 0; i < 3; i++) {
        pressKeys("Enter");
        // If the dialog completed "co" from the history, "country_code" would be searched for and
        // stand in front instead.
        EXPECT_EQ(frame->Settings().findHistory.front(), "co");
        // The selection must be one that no earlier Enter has found, so a search that starts
        // afresh each time fails in the second round.
        EXPECT_EQ(std::ranges::count(found, Document().Universe().Selected()), 0);
        found.push_back(Document().Universe().Selected());
    }
}

TEST_F(FindDialogTest, SearchesTheStructureWhenItIsInFront) {
    frame->Execute(DesignerCommand::showStructure);
    frame->Settings().findHistory = {"countries"};
    frame->Execute(DesignerCommand::findNext);
    EXPECT_EQ(answers->messages, QStringList("\"countries\" stands nowhere in the structure. "
                                             "Match case and Whole words only are on."));

    frame->Settings().findHistory = {"country"};
    std::vector<ElementKind> kinds;
    for (int i = 0; i < 4; i++) {
        // Every search goes on from the element found before. Three elements match, so the fourth
        // search comes round to the table again.
        frame->Execute(DesignerCommand::findNext);
        ASSERT_EQ(Document().Universe().Selected().size(), 1u);
        kinds.push_back(Document().Universe().Selected().begin()->kind);
    }
    using enum ElementKind;  // the table, its joins to region and customer, and again the table
    EXPECT_EQ(kinds, (std::vector{table, join, join, table}));

    // A join that has the text twice is found once.
    frame->Settings().findHistory = {"country_code"};
    frame->Execute(DesignerCommand::findNext);
    reporting::Selection first = Document().Universe().Selected();
    // If each occurrence counted, this search would stop at the second one in the same join and
    // leave the selection as it was.
    frame->Execute(DesignerCommand::findNext);
    EXPECT_NE(Document().Universe().Selected(), first);
}

TEST_F(FindDialogTest, HasNoFaults) {
    EXPECT_EQ(faultsAtAllFontSizes([this] { return std::make_unique<FindDialog>(*frame); }), "");
}
