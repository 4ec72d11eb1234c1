/*
 * Checks that what is chosen in the sheet of universe parameters reaches the document only at OK,
 * and then as one step that can be undone. Most tests open a sheet on the shop universe, work its
 * widgets and call accept(), others use the UniverseParameters behind it and call Store(). Pages,
 * buttons and limits are partly found by their position, so a new control among them can shift
 * what a test touches. Answers to file choices and questions have to be set before the click that
 * needs them.
 */
#include <gtest/gtest.h>

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSpinBox>
#include <QTabWidget>
#include <QTest>
#include <QTreeWidget>
#include <algorithm>

#include "designeragent/windows/parameters/universe_parameters_sheet.h"
#include "reporting/connections/connection_list.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/find_control.h"
#include "tests/windows_tools/keys.h"
#include "tests/windows_tools/window_check.h"

using namespace reporting;

using UniverseParametersTest = PlinthTest;

TEST_F(UniverseParametersTest, HaveNoFaults) {
    // The check gets a function instead of a sheet, so that it can build a new one whenever it
    // needs it.
    EXPECT_EQ(faultsAtAllFontSizes([&] { return std::make_unique<UniverseParametersSheet>(*shop); }), "");
}

TEST_F(UniverseParametersTest, TurnTheirPagesWithTheKeyboard) {
    UniverseParametersSheet sheet(*shop);
    sheet.show();
    // Keys go to the active window, so without this the presses below would prove nothing.
    ASSERT_TRUE(IsActive(&sheet));
    auto& pages = *sheet.findChild<QTabWidget*>();
    int last = pages.count() - 1;
    for (int page = 1; page <= last; page++) {
        pressKeys("Ctrl+Tab");
        EXPECT_EQ(pages.currentIndex(), page);
        // The next Ctrl+Tab then comes from inside a list, which mustn't keep the key for itself.
        if (auto* list = pages.currentWidget()->findChild<QComboBox*>()) list->setFocus();
    }
    pressKeys("Ctrl+Shift+Tab");
    EXPECT_EQ(pages.currentIndex(), last - 1);
}

TEST_F(UniverseParametersTest, ChangeTogetherAtOk) {
    const Universe& present = Document().Universe();
    Document().Run("Limit", [](Universe& universe) {
        universe.ModifyDefinition([](UniverseDefinition& definition) {
            definition.controls[std::size_t(Control::answerTime)] = {true, 90};  // no whole minutes
        });
    });
    // A sheet that shows 90 seconds as minutes could round them when it stores. OK without a
    // change must therefore add no step, and "Limit" stays the last one.
    UniverseParametersSheet(*shop).accept();
    EXPECT_EQ(Document().UndoName(), "Limit");  // nothing was changed

    UniverseParametersSheet sheet(*shop);
    EXPECT_EQ(findControl<QLabel>(sheet, "contents").text(),
              "5 classes\n17 objects\n1 condition\n8 tables\n2 aliases\n9 joins\n0 contexts\n1 hierarchy");
    auto& name = findControl<QLineEdit>(sheet, "name");
    name.clear();
    // Two blanks count as no name. The refused sheet keeps working, so the same one is accepted
    // again below.
    QTest::keyClicks(&name, "  ");
    sheet.accept();
    EXPECT_EQ(answers->messages, QStringList("Give the universe a name."));
    // The blank behind the word is typed on purpose: the stored name comes out as "Trade" without
    // it.
    QTest::keyClicks(&name, "Trade ");
    QWidget& limits = *sheet.findChild<QTabWidget*>()->widget(UniverseParametersSheet::controlsPage);
    QCheckBox& isLimited = *limits.findChildren<QCheckBox*>()[3];
    QSpinBox& limit = *limits.findChildren<QSpinBox*>()[3];
    // The check box and the number are both found by index 3; the focus order confirms that they
    // belong together.
    EXPECT_EQ(isLimited.nextInFocusChain(), &limit);
    isLimited.setChecked(true);
    // The field counts minutes and the definition seconds: 5 * 60 = 300. The answer time, which
    // nobody touched, must still be 90 after this OK.
    limit.setValue(5);
    sheet.accept();
    EXPECT_EQ(present.Definition().name, "Trade");
    EXPECT_EQ(present.Definition()[Control::fetchTime], (QueryControl{true, 300}));
    EXPECT_EQ(present.Definition()[Control::answerTime], (QueryControl{true, 90}));
    EXPECT_EQ(Document().UndoName(), "Universe Parameters");
}

// The example names its database relative to its own folder, the list of connections in full.
TEST_F(UniverseParametersTest, KeepTheConnectionThatIsChosenAgain) {
    const std::string other = folder.Path("other.db");
    // The database is made with the sqlite3 command, and the test stops here if that fails.
    ASSERT_EQ(std::system(("sqlite3 " + other + " 'CREATE TABLE other(id)'").c_str()), 0);
    reporting::ConnectionList().Store("", {.name = "Other", .text = "DRIVER=SQLite3;DATABASE=" + other});
    UniverseParametersSheet sheet(*shop);
    auto& connections = *sheet.findChild<QListWidget*>();
    EXPECT_EQ(connections.currentItem()->text(), "Shop (of the universe)");
    int present = connections.currentRow();
    // Going to another connection and back must equal no choice at all, even if the two texts for
    // the same database differ.
    connections.setCurrentRow(0);
    connections.setCurrentRow(present);
    sheet.accept();
    EXPECT_FALSE(Document().IsModified());
    EXPECT_TRUE(answers->messages.isEmpty());
    // The accepted sheet still exists, as it is a local variable. This time the other connection
    // stays chosen, so OK has to modify the document.
    connections.setCurrentRow(0);
    sheet.accept();
    EXPECT_TRUE(Document().IsModified());
}

TEST_F(UniverseParametersTest, LinksChangeAtOk) {
    std::string before = Text();
    QString other = QString::fromStdString(folder.Path("Other.universe"));
    QString itself = QString::fromStdString(folder.Path("link.universe"));
    std::filesystem::copy(shopPath, other.toStdString());
    // The link has a path of its own but leads to the same file, so comparing path texts wouldn't
    // be enough to refuse it.
    std::filesystem::create_symlink(shopPath, itself.toStdString());
    UniverseParametersSheet sheet(*shop, UniverseParametersSheet::linksPage);
    QWidget& page = *sheet.findChild<QTabWidget*>()->currentWidget();
    // Buttons are pressed by their position on the page, so the names in the enum below have to
    // keep the order of the buttons.
    auto press = [&](int button) { page.findChildren<QPushButton*>()[button]->click(); };
    enum { add, replace, remove, keep };
    auto& links = *page.findChild<QTreeWidget*>();
    answers->files = {itself};
    press(add);
    EXPECT_EQ(answers->messages, QStringList("A universe can't be linked to itself."));
    answers->files = {other};
    press(add);
    // The same file a second time adds no second row.
    press(add);
    EXPECT_EQ(links.topLevelItemCount(), 1);
    press(remove);
    EXPECT_EQ(links.topLevelItemCount(), 0);
    // Adding and removing have only changed the sheet so far; the document is untouched before OK.
    EXPECT_TRUE(Text() == before);
    press(add);
    sheet.accept();
    ASSERT_EQ(Document().Universe().Definition().links.size(), 1u);
    std::size_t tables = Document().Universe().Tables().Count();

    UniverseParametersSheet again(*shop, UniverseParametersSheet::linksPage);
    auto buttons = again.findChild<QTabWidget*>()->currentWidget()->findChildren<QPushButton*>();
    auto& present = *again.findChild<QTabWidget*>()->currentWidget()->findChild<QTreeWidget*>();
    // Unlike the link above, this one is already stored in the document. Removing it asks first,
    // and a refusal keeps the row.
    answers->questions.clear();
    answers->confirms = false;
    buttons[remove]->click();
    EXPECT_EQ(answers->questions.size(), 1);
    EXPECT_EQ(present.topLevelItemCount(), 1);
    answers->confirms = true;
    buttons[remove]->click();
    EXPECT_EQ(present.topLevelItemCount(), 0);
    buttons[add]->click();  // takes the removal back
    again.accept();
    EXPECT_EQ(Document().Universe().Tables().Count(), tables);
    // One step leads back to the state before the link, so the second OK, after a removal that was
    // taken back, has added none of its own.
    Document().Undo();
    EXPECT_TRUE(Text() == before);
}

TEST_F(UniverseParametersTest, LinksTakeOtherFiles) {
    const std::string one = folder.Path("One.universe"), two = folder.Path("Two.universe");
    for (const std::string& path : {one, two}) std::filesystem::copy(shopPath, path);
    Document().Link(one);
    // Every call begins with new parameters from the document and stores them, so the second
    // change starts from the file that the first one left. at(0) throws if the link got lost.
    auto fileAfter = [&](const std::function<void(LinkChanges&)>& change) {
        UniverseParameters parameters(Document());
        change(parameters.links);
        parameters.Store();
        return Document().Universe().Definition().links.at(0).file;
    };
    auto change = [&](LinkChanges& changes) {
        changes.Replace(0, two);
        changes.Remove(0);
        changes.Add(two);  // takes the removal back
    };
    // The link is stored relative to the folder of the universe, so only the file name is left of
    // the full path.
    EXPECT_EQ(fileAfter(change), "Two.universe");
    auto changeBack = [&](LinkChanges& changes) {
        changes.Replace(0, one);
        changes.Replace(0, two);
    };
    // The link was at Two.universe before, went to One and back again, and must end where it
    // began.
    EXPECT_EQ(fileAfter(changeBack), "Two.universe");
    UniverseParameters parameters(Document());
    parameters.links.Add(one);
    // One.universe was added just before, so moving the first link there would link the same file
    // twice.
    EXPECT_THROW(parameters.links.Replace(0, one), reporting::UniverseError);
}

TEST_F(UniverseParametersTest, LinkUniversesOfTheChosenConnection) {
    UniverseDocument begun;
    UniverseParameters parameters(begun);
    parameters.definition.name = "Trade";
    // The new document has no connection yet, so it can't share one with the shop universe.
    EXPECT_THROW(parameters.links.Add(shopPath), UniverseError);
    // Only the parameters get this text; the document has it no earlier than Store(). Links are
    // thus checked against the connection that is chosen at the moment.
    parameters.definition.connectionText = "DATABASE=" + folder.Path("shop.db") + ";DRIVER=SQLite3";
    parameters.links.Add(shopPath);
    parameters.Store();
    EXPECT_EQ(begun.Universe().Definition().links.size(), 1u);
}

TEST_F(UniverseParametersTest, BeginANewUniverse) {
    auto begin = [&]() -> UniverseParametersSheet* {
        frame->Execute(DesignerCommand::newUniverse);
        return frame->findChild<UniverseParametersSheet*>();
    };
    begin()->reject();
    // Carries out the deletions that Qt has put off; otherwise the next begin() could find the
    // sheet that was just rejected.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_EQ(frame->ActiveUniverse(), shop);
    UniverseParametersSheet* sheet = begin();
    EXPECT_TRUE(IsActive(sheet));
    // The keys go to whatever has the focus, so the new sheet must start in the field for the
    // name.
    QTest::keyClicks(sheet->focusWidget(), "Trade");
    sheet->accept();
    ASSERT_NE(frame->ActiveUniverse(), shop);
    EXPECT_EQ(frame->ActiveUniverse()->Document().Universe().Definition().name, "Trade");
}
