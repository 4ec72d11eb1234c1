#include <QComboBox>
#include <QDialog>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>

#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/find_control.h"
#include "tests/windows_tools/keys.h"
#include "tests/windows_tools/window_check.h"

using namespace mavik;
using enum DesignerCommand;

class StructureDialogsTest : public PlinthTest {
protected:
    StructureDialogsTest() {
        std::filesystem::copy_file(root / "examples/shop/shop.db", folder.Path("shop.db"));
        frame->Execute(showStructure);
    }

    const Universe& Shop() { return Document().Universe(); }
};

TEST_F(StructureDialogsTest, HaveNoFaults) {
    const StructureDialogs& dialogs = shop->Dialogs();
    EXPECT_EQ(faultsAtAllFontSizes([&] { return dialogs.JoinDialog(Shop().Joins()[0].Id()); }), "");
    EXPECT_EQ(faultsAtAllFontSizes([&] { return dialogs.NewJoinDialog(); }), "");
}

TEST_F(StructureDialogsTest, EditAJoin) {
    const Join& join = Shop().Joins()[1];
    ASSERT_EQ(join->text, "customer.country_code=country.country_code");
    std::string before = Text();
    auto dialog = shop->Dialogs().JoinDialog(join.Id());
    auto& text = findControl<QPlainTextEdit>(*dialog, "text");
    text.setPlainText("customer.city=country.town");
    dialog->accept();
    EXPECT_NE(answers->messages.value(0).indexOf("town"), -1);
    EXPECT_EQ(Text(), before);

    findControl<QPushButton>(*dialog, "check").click();
    EXPECT_EQ(answers->messages.size(), 2);
    text.setPlainText("customer.city=country.country_name");
    findControl<QPushButton>(*dialog, "check").click();
    EXPECT_EQ(answers->results.size(), 1);
    dialog->accept();
    EXPECT_EQ(join->ends[0].columns, std::vector<std::string>{"city"});
    EXPECT_EQ(Document().UndoName(), "Edit Join");
    frame->Execute(undo);
    EXPECT_EQ(Text(), before);

    dialog = shop->Dialogs().JoinDialog(join.Id());
    dialog->accept();
    EXPECT_EQ(Document().UndoName(), "");
}

TEST_F(StructureDialogsTest, NeverRunTheTextOfAJoin) {
    auto dialog = shop->Dialogs().NewJoinDialog();
    auto& text = findControl<QPlainTextEdit>(*dialog, "text");
    for (const char* typed :
         {"region.region_id=1; DROP TABLE region", "region.region_id=country.region_id"}) {
        text.setPlainText(typed);
        findControl<QPushButton>(*dialog, "check").click();
    }
    EXPECT_EQ(answers->messages.size(), 1);
    EXPECT_EQ(answers->results.size(), 1);  // the table is still there
}
