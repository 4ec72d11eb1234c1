#include <QAbstractButton>
#include <QListWidget>

#include "designeragent/windows/aggregate_navigation_dialog.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/find_control.h"
#include "tests/windows_tools/keys.h"
#include "tests/windows_tools/window_check.h"

using namespace mavik;

using ItemDialogsTest = PlinthTest;

static void click(const QWidget& dialog, const char* button) {
    findControl<QAbstractButton>(dialog, button).click();
}

TEST_F(ItemDialogsTest, HaveNoFaults) {
    EXPECT_EQ(faultsAtAllFontSizes([&] { return std::make_unique<AggregateNavigationDialog>(*shop); }), "");
}

TEST_F(ItemDialogsTest, AggregateNavigationWorksWithTheKeyboard) {
    std::string before = Text();
    ElementId region = Document().Universe().FindTable("region")->Id();
    auto incompatible = [&] {
        return (*Document().Universe().Tables().Find(region))->incompatibleObjects.size();
    };
    {
        AggregateNavigationDialog dialog(*shop);
        dialog.show();
        ASSERT_TRUE(IsActive(&dialog));
        pressKeys("Alt+C Space");  // all of the first class
        click(dialog, "showsOnlyIncompatible");
        QAbstractItemModel& items = *findControl<QTreeView>(dialog, "items").model();
        EXPECT_EQ(items.rowCount(), 1);
        EXPECT_EQ(items.rowCount(items.index(0, 0)), 2);
        EXPECT_EQ(items.index(0, 0).data(Qt::CheckStateRole), QVariant());
        pressKeys("Escape");
    }
    EXPECT_TRUE(Text() == before);
    EXPECT_EQ(frame->Settings().toolsFlags, 4);
    AggregateNavigationDialog dialog(*shop);
    EXPECT_TRUE(findControl<QAbstractButton>(dialog, "showsOnlyIncompatible").isChecked());
    click(dialog, "detect");
    dialog.accept();
    EXPECT_GT(incompatible(), 0u);
    EXPECT_EQ(Document().UndoName(), "Aggregate Navigation");
    Document().Undo();
    EXPECT_TRUE(Text() == before);
}
