#include <QSignalSpy>
#include <QTreeWidget>

#include "designeragent/windows/integrity_pane.h"
#include "tests/designer/plinth_test.h"

using namespace mavik;
using enum DesignerCommand;

using IntegrityWindowTest = PlinthTest;

TEST_F(IntegrityWindowTest, SelectsWhatWasFoundAndOutlivesIt) {
    ElementId join = Document().Universe().Joins()[0].Id();
    QString text = QString::fromStdString(Document().Universe().Joins()[0]->text);
    Document().Run("New Context",
                   [](Universe& universe) { return universe.Contexts().Add({.name = "Empty"}).Id() != 0; });
    frame->Execute(integrityCheck);
    auto* pane = frame->findChild<IntegrityPane*>();
    ASSERT_TRUE(pane);
    ASSERT_TRUE(QSignalSpy(pane, &IntegrityPane::finished).wait(20000));
    auto* tree = pane->findChild<QTreeWidget*>();
    QList<QTreeWidgetItem*> found = tree->findItems(text, Qt::MatchExactly | Qt::MatchRecursive);
    ASSERT_EQ(found.size(), 1);
    tree->setCurrentItem(found[0]);
    EXPECT_EQ(Document().Universe().Selected(), (Selection{{ElementKind::join, join}}));

    Document().Run("Delete", [&](Universe& universe) {
        universe.RemoveJoin(join);
        return true;
    });
    tree->setCurrentItem(tree->topLevelItem(0));
    tree->setCurrentItem(found[0]);
    EXPECT_TRUE(Document().Universe().Selected().empty());
    frame->Execute(integrityCheck);  // closing the program ends it
}

TEST_F(IntegrityWindowTest, OpensWithTheUniverseWhenTheUserWantsIt) {
    frame->Execute(closeUniverse);
    EXPECT_FALSE(frame->findChild<IntegrityPane*>());
    frame->Settings().checksIntegrityAfterOpen = true;
    shop = frame->OpenUniverse(QString::fromStdString(shopPath));
    EXPECT_TRUE(frame->findChild<IntegrityPane*>());
}
