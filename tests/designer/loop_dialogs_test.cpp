/*
 * Tests the commands and dialogs that find loops among the joins of a universe and resolve them by
 * aliases or contexts. Helpers of the fixture add joins that close a loop; a test then works a
 * dialog or command and asks findOpenLoops what is left. The document's selection links the
 * dialogs with the drawing: they select the joins they deal with, and a new context starts from
 * the joins that are selected. Names, confirmations and messages pass through the fixture's
 * answers.
 */
#include <QApplication>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTest>
#include <QTimer>
#include <filesystem>

#include "designeragent/windows/loops/context_dialog.h"
#include "designeragent/windows/loops/detect_contexts_dialog.h"
#include "designeragent/windows/loops/loop_alias_dialog.h"
#include "designeragent/windows/loops/loop_resolution_dialog.h"
#include "designeragent/windows/structure/structure_pane.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/open_loops.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/find_control.h"
#include "tests/windows_tools/keys.h"
#include "tests/windows_tools/window_check.h"

using namespace reporting;
using enum DesignerCommand;

class LoopDialogsTest : public PlinthTest {
protected:
    // Opens the structure first, so that tests can use its canvas and the dialogs have a drawing
    // to select in.
    LoopDialogsTest() { frame->Execute(showStructure); }

    const Universe& Shop() { return Document().Universe(); }
    // Builds the join from text such as "a.x=b.y", whose tables must exist in the universe. Each
    // call is an undo step of its own.
    void Add(const char* join, Cardinality cardinality) {
        Document().Run("New Join",
                       [&](Universe& changed) { changed.Joins().Add(makeJoin(changed, join, cardinality)); });
    }
    // Order lines lead to two countries. That of the supplier has an alias already.
    void AddAliasLoop() { Add("supplier.country_code=country.country_code", Cardinality::manyToOne); }
    // Gives orders a twin that leads to the same customer and employee, so that these two are
    // linked in two ways. The table has to be added before its joins, and under its own name,
    // since joins find tables by name. This makes three undo steps.
    void AddContextLoop() {
        Document().Run("Returns", [&](Universe& changed) {
            TableValues returned = **changed.FindTable("orders");
            returned.name = "returned";
            changed.Tables().Add(returned);
        });
        Add("returned.customer_id=customer.customer_id", Cardinality::manyToOne);
        Add("returned.employee_id=employee.employee_id", Cardinality::manyToOne);
    }
    bool HasLoops() { return !findOpenLoops(Shop()).empty(); }
};

TEST_F(LoopDialogsTest, HaveNoFaults) {
    AddAliasLoop();
    EXPECT_EQ(faultsAtAllFontSizes([&] { return std::make_unique<LoopAliasDialog>(*shop); }), "");
    EXPECT_EQ(faultsAtAllFontSizes([&] { return std::make_unique<LoopResolutionDialog>(*shop); }), "");
    // The alias loop is a single step, so one undo removes it and the next dialogs see the context
    // loop alone.
    frame->Execute(undo);
    AddContextLoop();
    EXPECT_EQ(faultsAtAllFontSizes([&] { return std::make_unique<DetectContextsDialog>(*shop); }), "");
    EXPECT_EQ(faultsAtAllFontSizes([&] { return std::make_unique<LoopResolutionDialog>(*shop); }), "");
    EXPECT_EQ(faultsAtAllFontSizes([&] { return shop->Dialogs().NewContextDialog(); }), "");
}

TEST_F(LoopDialogsTest, CreateAliasesInOneCommand) {
    AddAliasLoop();
    std::string before = Text();
    LoopAliasDialog dialog(*shop);
    // Queued before the click, because renaming asks for the name at once.
    answers->names = {"origin"};
    findControl<QPushButton>(dialog, "rename").click();
    findControl<QPushButton>(dialog, "create").click();
    EXPECT_TRUE(findJoin(Shop(), "customer.country_code=origin.country_code"));
    EXPECT_TRUE(findJoin(Shop(), "customer.country_code=country.country_code"));
    EXPECT_FALSE(HasLoops());
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    // One undo must restore the whole text, so the new table and the changed joins have to belong
    // to the same step.
    frame->Execute(undo);
    EXPECT_EQ(Text(), before);
}

TEST_F(LoopDialogsTest, KeepTheNamesThatWereTypedForAliases) {
    AddAliasLoop();
    // Employees now lead to country as well, which gives the table one more purpose and the dialog
    // a second alias to propose.
    Add("employee.last_name=country.country_name", Cardinality::manyToOne);
    LoopAliasDialog dialog(*shop);
    dialog.show();
    auto& aliases = findControl<QListWidget>(dialog, "aliases");
    ASSERT_EQ(aliases.count(), 2);
    aliases.setCurrentRow(0);
    answers->names = {"origin"};
    findControl<QPushButton>(dialog, "rename").click();
    aliases.setCurrentRow(1);
    // Creates only the alias of the current row. The list is then built from the loops that are
    // left, and the typed name of the other alias must survive that.
    findControl<QPushButton>(dialog, "create").click();
    ASSERT_EQ(aliases.count(), 1);
    EXPECT_EQ(aliases.item(0)->text(), "origin");
}

TEST_F(LoopDialogsTest, TellThatLoopsAreLeft) {
    AddAliasLoop();
    // An alias resolves this loop, so detecting contexts has nothing to offer and its message
    // points to the other dialog.
    frame->Execute(detectContexts);
    EXPECT_TRUE(answers->results.takeLast().contains("Aliases for Loops"));
    AddContextLoop();
    LoopAliasDialog dialog(*shop);
    findControl<QPushButton>(dialog, "create").click();
    // The dialog has done all that aliases can do and closes, although the context loop remains.
    // The message must therefore name the dialog for contexts.
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    EXPECT_TRUE(HasLoops());
    EXPECT_TRUE(answers->results.takeLast().contains("Contexts for Loops"));
}

TEST_F(LoopDialogsTest, FollowTheUniverseBesideTheStructure) {
    // With no loop in the universe the command gives a message.
    frame->Execute(showLoops);
    EXPECT_EQ(answers->results.size(), 1);  // there are none
    AddAliasLoop();
    frame->Execute(showLoops);
    auto* loops = frame->findChild<LoopResolutionDialog*>();
    ASSERT_TRUE(loops);
    EXPECT_FALSE(frame->StateOf(newContext).isEnabled);
    // The dialog selects the joins of the loop it shows, here the first.
    EXPECT_EQ(Shop().Selected().size(), findOpenLoops(Shop())[0].joins.size());
    findControl<QPushButton>(*loops, "insertAlias").click();
    EXPECT_FALSE(HasLoops());
    EXPECT_EQ(findControl<QLabel>(*loops, "place").text(), "Loop 0 of 0");
    // The undo comes from the frame and not from the dialog, which must notice the change and
    // count the loop again.
    frame->Execute(undo);
    EXPECT_EQ(findControl<QLabel>(*loops, "place").text(), "Loop 1 of 1");
}

TEST_F(LoopDialogsTest, BringTheJoinsIntoSight) {
    AddAliasLoop();
    // The structure sets its first view in the event loop. Without this, that could happen after
    // the Reveal below and undo it.
    QCoreApplication::processEvents();
    StructureCanvas& canvas = shop->Structure()->Canvas();
    // Tells whether any part of the selection's box is in view; without a selection it is false.
    auto isLoopSeen = [&] {
        const std::optional<DrawingBox> loop = canvas.Drawing().BoxOfSelection();
        return loop && loop->Meets(canvas.Visible());
    };
    // Scrolls far away from the tables, so that only the command can bring the joins back into
    // view.
    canvas.Reveal({5000, 5000, 5100, 5100});
    ASSERT_FALSE(isLoopSeen());
    frame->Execute(showLoops);
    QCoreApplication::processEvents();
    EXPECT_TRUE(isLoopSeen());
}

TEST_F(LoopDialogsTest, SelectJoinsWithoutCardinality) {
    const std::string text = "supplier.country_code=country.country_code";
    Add(text.c_str(), Cardinality::unknown);
    const ElementReference join{ElementKind::join, findJoin(Shop(), text)->Id()};
    answers->confirms = false;
    for (DesignerCommand command : {detectLoops, detectContexts, showLoops}) {
        // Selects some other join before each command, so that a selection left by the round
        // before can't pass for the work of this one.
        Document().Select({{ElementKind::join, Shop().Joins()[0].Id()}});  // as those of a loop may be
        frame->Execute(command);
        EXPECT_TRUE(answers->questions.takeLast().contains("no cardinality"));
        EXPECT_EQ(Shop().Selected(), Selection{join});
    }
    // Refusing the question ends each command, so none of them goes on to report a result.
    EXPECT_EQ(answers->results.size(), 0);
}

TEST_F(LoopDialogsTest, CreateAllAliasesOfATableThatServesSeveralPurposes) {
    AddAliasLoop();
    Add("employee.last_name=country.country_name", Cardinality::manyToOne);  // of orders
    LoopResolutionDialog loops(*shop);
    EXPECT_EQ(findControl<QLabel>(loops, "place").text(), "Loop 1 of 2");
    // One click creates the aliases of country for all its purposes, among them the one named
    // after employee.last_name. Each alias still leads to region, and that second loop takes the
    // second click.
    findControl<QPushButton>(loops, "insertAlias").click();
    EXPECT_TRUE(Shop().FindTable("employee_last_name"));
    findControl<QPushButton>(loops, "insertAlias").click();  // of the regions that these countries have
    EXPECT_FALSE(HasLoops());
}

TEST_F(LoopDialogsTest, EnterEditsAContextOfTheLoop) {
    AddContextLoop();
    Document().Run("New Context", [&](Universe& changed) {
        // A context with one join of the loop is enough for the dialog to list it.
        changed.Contexts().Add({"Sales", "", {findOpenLoops(changed)[0].joins[0]}});
    });
    LoopResolutionDialog loops(*shop);
    loops.show();
    auto& contexts = findControl<QListWidget>(loops, "contexts");
    ASSERT_EQ(contexts.count(), 1);
    contexts.setFocus();
    contexts.setCurrentRow(0);
    ASSERT_TRUE(waitForFocusIn(loops));
    QString edited;
    // The context's dialog is modal and would block pressKeys, so the timer that reads its title
    // and closes it has to be set first.
    QTimer::singleShot(0, [&] {
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        edited = dialog->windowTitle();
        dialog->reject();
    });
    pressKeys("Return");
    EXPECT_EQ(edited, "Context Sales");
    // Return belongs to the list here and must not accept the dialog around it.
    EXPECT_TRUE(loops.isVisible());
}

TEST_F(LoopDialogsTest, CreateContexts) {
    AddContextLoop();
    DetectContextsDialog dialog(*shop);
    dialog.show();
    auto& proposed = findControl<QListWidget>(dialog, "proposed");
    ASSERT_GT(proposed.count(), 0);
    EXPECT_FALSE(Shop().Selected().empty());  // the joins of the first
    ASSERT_TRUE(waitForFocusIn(dialog));
    proposed.setFocus();
    pressKeys("Ctrl+A Alt+A");
    auto& wanted = findControl<QListWidget>(dialog, "wanted");
    ASSERT_TRUE(
        QTest::qWaitFor([&] { return wanted.count() > 1; }));  // buttons pressed by keys take a moment
    wanted.setCurrentRow(0);
    const QString refused(40, 'x');
    // The first name, 40 letters long, is refused, so F2 leads to a second request, which gets
    // "Sales". That request must propose the refused name, so that the user can shorten it.
    answers->names = {refused, "Sales"};
    pressKeys("F2");
    EXPECT_EQ(wanted.item(0)->text(), "Sales");
    EXPECT_EQ(answers->proposedNames.last(), refused);  // not what stood there first
    pressKeys("Return");
    EXPECT_EQ(Document().UndoName(), "Create Contexts");
    EXPECT_GT(Shop().Contexts().Count(), 0u);
    // The new context is the last element of the selection, and the size above one shows that its
    // joins are selected too.
    EXPECT_EQ(Shop().Selected().rbegin()->kind, ElementKind::context);
    EXPECT_GT(Shop().Selected().size(), 1u);                    // with its joins
    EXPECT_TRUE(frame->StateOf(showStructureLists).isChecked);  // where it can be seen
    EXPECT_EQ(frame->StateOf(editItem).menuText, "Context Propertie&s...");
}

TEST_F(LoopDialogsTest, AProposalLeavesWhatWasTypedAndChosenByHand) {
    AddContextLoop();
    // A new context takes over the selected joins, so the selection is emptied to start with none.
    Document().Select({});
    auto dialog = shop->Dialogs().NewContextDialog();
    auto& name = findControl<QLineEdit>(*dialog, "name");
    auto& joins = findControl<QListWidget>(*dialog, "joins");
    auto& propose = findControl<QPushButton>(*dialog, "propose");
    name.insert("Sales");
    joins.selectAll();
    answers->confirms = false;
    // All joins were chosen by hand, and a proposal would replace them, so the dialog asks first.
    // Refusing leaves the choice as it is.
    propose.click();
    EXPECT_EQ(joins.selectedItems().size(), joins.count());
    answers->confirms = true;
    propose.click();
    EXPECT_LT(joins.selectedItems().size(), joins.count());
    EXPECT_EQ(name.text(), "Sales");
    // The list now holds a proposal and no choice by hand, so it may be replaced without a third
    // question.
    propose.click();
    EXPECT_EQ(answers->questions.size(), 2);  // none about a proposal
}

TEST_F(LoopDialogsTest, EditAContextAndLeaveTheDrawingAsItWas) {
    Selection before{{ElementKind::join, Shop().Joins()[2].Id()}};
    Document().Select(before);
    {
        auto dialog = shop->Dialogs().NewContextDialog();
        auto& joins = findControl<QListWidget>(*dialog, "joins");
        // The join selected in the drawing is taken over as the first choice.
        EXPECT_EQ(joins.selectedItems().size(), 1);
        joins.selectAll();
        // While the dialog is open, the drawing follows the list; reject has to put back the
        // selection from before and leave no undo step.
        EXPECT_EQ(Shop().Selected().size(), Shop().Joins().Count());
        EXPECT_FALSE(findControl<QPushButton>(*dialog, "check").isDefault());
        dialog->reject();
    }
    EXPECT_EQ(Shop().Selected(), before);
    EXPECT_EQ(Document().UndoName(), "");

    auto dialog = shop->Dialogs().NewContextDialog();
    auto& name = findControl<QLineEdit>(*dialog, "name");
    name.insert("Sales");
    Q_EMIT name.textEdited("Sales");
    dialog->accept();
    EXPECT_EQ(Shop().Contexts()[0]->joins.size(), 1u);
    EXPECT_FALSE(Shop().Selected().empty());  // as it shows the context
    // The joins selected now only show the context just made. They are no choice of the user, so
    // the next new context must not start with them.
    EXPECT_TRUE(
        findControl<QListWidget>(*shop->Dialogs().NewContextDialog(), "joins").selectedItems().isEmpty());
}
