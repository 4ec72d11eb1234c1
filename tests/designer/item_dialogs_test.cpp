/*
 * Tests the dialogs for aggregate navigation and for hierarchies, mostly through the keyboard.
 * Both keep their changes to themselves until they are accepted, and then record a single undo
 * step; the tests prove this by comparing Text() with what it was before. Messages and questions
 * end up in the fixture's answers, where confirms decides the reply to a question.
 */
#include <QAbstractButton>
#include <QApplication>
#include <QListWidget>
#include <QTest>
#include <algorithm>

#include "designeragent/windows/items/hierarchy_editor_dialog.h"
#include "designeragent/windows/items/hierarchy_tree.h"
#include "designeragent/windows/tables/aggregate_navigation_dialog.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/find_control.h"
#include "tests/windows_tools/keys.h"
#include "tests/windows_tools/window_check.h"

using namespace reporting;

using ItemDialogsTest = PlinthTest;

static void click(const QWidget& dialog, const char* button) {
    findControl<QAbstractButton>(dialog, button).click();
}

TEST_F(ItemDialogsTest, HaveNoFaults) {
    EXPECT_EQ(faultsAtAllFontSizes([&] { return std::make_unique<AggregateNavigationDialog>(*shop); }), "");
    EXPECT_EQ(faultsAtAllFontSizes([&] { return std::make_unique<HierarchyEditorDialog>(*shop); }), "");
}

TEST_F(ItemDialogsTest, AggregateNavigationWorksWithTheKeyboard) {
    std::string before = Text();
    ElementId orders = Document().Universe().FindTable("orders")->Id();
    // Looks the table up at each call, so it gives the count after the latest change to the
    // document.
    auto incompatible = [&] {
        return (*Document().Universe().Tables().Find(orders))->incompatibleObjects.size();
    };
    {
        AggregateNavigationDialog dialog(*shop);
        dialog.show();
        ASSERT_TRUE(IsActive(&dialog));
        pressKeys("Alt+C Space");  // all of the first class
        click(dialog, "showsOnlyIncompatible");
        // With the filter on, only the ticked class is left, with its two objects. The class line
        // itself offers no check box then, hence the empty value for its check state.
        QAbstractItemModel& items = *findControl<QTreeView>(dialog, "items").model();
        EXPECT_EQ(items.rowCount(), 1);
        EXPECT_EQ(items.rowCount(items.index(0, 0)), 2);
        EXPECT_EQ(items.index(0, 0).data(Qt::CheckStateRole), QVariant());
        pressKeys("Escape");
    }
    EXPECT_TRUE(Text() == before);
    // Escape drops the ticks but not the filter, which is a setting of the user and not part of
    // the universe. The next dialog opens with it.
    EXPECT_TRUE(frame->Settings().showsOnlyIncompatibleItems);
    AggregateNavigationDialog dialog(*shop);
    EXPECT_TRUE(findControl<QAbstractButton>(dialog, "showsOnlyIncompatible").isChecked());
    findControl<QAbstractButton>(dialog, "conditions").setChecked(true);
    // This also shows that the ticks of the cancelled dialog have left nothing behind.
    EXPECT_EQ(findControl<QLabel>(dialog, "count").text(), "No table lacks anything.");
    click(dialog, "detect");
    EXPECT_EQ(findControl<QLabel>(dialog, "count").text(), "3 tables lack something.");
    EXPECT_EQ(findControl<QListWidget>(dialog, "tables").currentItem()->text(), "product");
    EXPECT_GT(findControl<QTreeView>(dialog, "items").model()->rowCount(), 0);
    dialog.accept();
    EXPECT_GT(incompatible(), 0u);
    EXPECT_EQ(Document().UndoName(), "Aggregate Navigation");
    Document().Undo();
    EXPECT_TRUE(Text() == before);
}

TEST_F(ItemDialogsTest, HierarchiesAreMadeWithTheKeyboard) {
    // The shop brings a hierarchy with it. Removing it frees the first class, and the text is
    // taken only afterwards, so that this step isn't mistaken for a change by the dialog.
    Document().Run("Empty", [](Universe& universe) {
        universe.Remove({{ElementKind::hierarchy, universe.Hierarchies()[0].Id()}});
    });
    std::string before = Text();
    HierarchyEditorDialog dialog(*shop);
    dialog.show();
    ASSERT_TRUE(IsActive(&dialog));
    auto& tree = findControl<HierarchyTree>(dialog, "hierarchies");
    auto& items = findControl<QTreeView>(dialog, "items");
    // Sends keys and returns only when no button is held down any more. Otherwise the next keys
    // could arrive while the last button is still at work.
    auto press = [&](const char* keys) {
        pressKeys(keys);
        QCoreApplication::processEvents();
        // A button that is pressed by its letter stays down for a moment.
        auto isDown = [](QAbstractButton* button) { return button->isDown(); };
        auto buttons = dialog.findChildren<QAbstractButton*>();
        EXPECT_TRUE(QTest::qWaitFor([&] { return std::ranges::none_of(buttons, isDown); }));
    };
    press("Alt+C Enter");  // the first class
    ASSERT_EQ(tree.topLevelItemCount(), 1);
    EXPECT_EQ(tree.topLevelItem(0)->childCount(), 2);
    EXPECT_EQ(items.model()->rowCount(items.model()->index(0, 0)), 0);  // both of its objects are used
    // A class gets one hierarchy at most: the second attempt brings a message and adds nothing.
    press("Alt+C Enter");
    EXPECT_EQ(answers->messages.size(), 1);  // it has its hierarchy already
    EXPECT_EQ(tree.topLevelItemCount(), 1);

    press("Alt+N");
    typeText("Geography");
    // The name is taken, so the line stays in editing and "Places" is typed into the same editor.
    // Had it closed, those letters would go elsewhere.
    press("Enter");
    EXPECT_EQ(answers->messages.size(), 2);  // there is one already, and the name stays open
    typeText("Places");
    press("Enter");
    ASSERT_EQ(tree.topLevelItemCount(), 2);
    EXPECT_EQ(tree.topLevelItem(1)->text(0), "Places");
    press("Alt+N");
    // Leaving the editor with Escape takes the new, still unnamed hierarchy away again.
    press("Escape");
    EXPECT_EQ(tree.topLevelItemCount(), 2);
    tree.setCurrentItem(tree.topLevelItem(1));
    // Moves Places above Geography and keeps it selected, so the Del keys below concern Places.
    press("Alt+U");
    EXPECT_EQ(tree.topLevelItem(0)->text(0), "Places");
    tree.setFocus();
    answers->confirms = false;
    press("Del");
    EXPECT_EQ(answers->questions.value(0), "Delete the selected hierarchies with all their objects?");
    EXPECT_EQ(tree.topLevelItemCount(), 2);
    answers->confirms = true;
    press("Del");
    EXPECT_EQ(tree.topLevelItemCount(), 1);
    // Creating, moving and deleting have not touched the document so far; accept writes the one
    // hierarchy that is left.
    EXPECT_TRUE(Text() == before);
    dialog.accept();
    EXPECT_EQ(Document().UndoName(), "Edit Hierarchies");
    EXPECT_EQ(Document().Universe().Hierarchies()[0]->name, "Geography");
}
