#include <gtest/gtest.h>

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTreeWidget>

#include "designeragent/windows/creation_wizard.h"
#include "outside/dac/connection_list.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/window_check.h"

using namespace mavik;

namespace {

class CreationWizardTest : public PlinthTest {
protected:
    CreationWizardTest() {
        std::filesystem::copy(root / "examples/shop/shop.db", "shop.db");
        dac::ConnectionList().Store(
            "", {.name = "Shop", .text = "DRIVER=SQLite3;DATABASE=" + folder.Path("shop.db")});
        wizard = std::make_unique<CreationWizard>(*frame);
        wizard->show();
    }

    void Type(const QString& name) { wizard->currentPage()->findChild<QLineEdit*>()->setText(name); }
    void Select(const std::vector<const char*>& names) {
        QTreeWidget& tree = *wizard->currentPage()->findChildren<QTreeWidget*>()[0];
        tree.clearSelection();
        for (const char* name : names)
            tree.findItems(name, Qt::MatchExactly | Qt::MatchRecursive)[0]->setSelected(true);
    }
    void Press(const QString& text) {
        for (QPushButton* button : wizard->currentPage()->findChildren<QPushButton*>()) {
            if (button->text() == text) return button->click();
        }
        FAIL() << "no button " << text.toStdString();
    }

    std::unique_ptr<CreationWizard> wizard;
};

}  // namespace

TEST_F(CreationWizardTest, MakesAUniverseOfADatabase) {
    EXPECT_EQ(faultsOf(*wizard), "");
    wizard->next();
    EXPECT_EQ(answers->messages.size(), 1);  // the name is missing
    Type(" Trade ");
    wizard->next();
    Select({"customer", "orders", "order_line", "product"});
    Press("&Add >");
    EXPECT_EQ(faultsOf(*wizard), "");
    wizard->next();
    wizard->currentPage()
        ->findChildren<QTreeWidget*>()[0]
        ->findItems("order_line", Qt::MatchExactly)[0]
        ->setExpanded(true);
    Select({"quantity"});
    Press("&Sum >");
    EXPECT_EQ(faultsOf(*wizard), "");
    wizard->next();
    QString summary = wizard->currentPage()->findChildren<QLabel*>().last()->text();
    EXPECT_EQ(summary.toStdString(), "The universe has\n\n    5 classes\n    21 objects\n    3 joins");
    wizard->back();
    EXPECT_EQ(wizard->draft.Universe().Joins().Count(), 0u);

    answers->confirms = false;
    wizard->reject();
    EXPECT_TRUE(wizard->isVisible());
    answers->confirms = true;
    wizard->reject();
    EXPECT_FALSE(wizard->isVisible());
}
