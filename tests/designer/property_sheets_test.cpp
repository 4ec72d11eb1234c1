/*
 * Drives the property sheets of classes, objects and conditions with keys, clicks and commands,
 * and compares what the sheet shows with what the document stores. What is typed stays in the
 * sheet until it is applied, so the tests look at the undo name and the stored values to see when
 * the document really changed. Questions, messages and results of the program end in the shared
 * answers object, whose settings decide how a question is answered and must be set before the step
 * that asks. The later tests work in the modal dialogs behind the buttons of a sheet, whose result
 * first goes back to the sheet and not to the document.
 */
#include <QAbstractButton>
#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QProgressDialog>
#include <QTabWidget>
#include <QTableView>
#include <QTest>
#include <QTimer>
#include <functional>

#include "designeragent/windows/items/item_property_sheet.h"
#include "designeragent/windows/items/object_names_dialog.h"
#include "tests/designer/plinth_test.h"
#include "tests/windows_tools/find_control.h"
#include "tests/windows_tools/keys.h"
#include "tests/windows_tools/window_check.h"

using namespace reporting;
using enum DesignerCommand;

// The helpers look the sheet up anew at each call, because a step of a test can close it. A widget
// that a test keeps by reference lives only as long as its sheet.
class PropertySheetsTest : public PlinthTest {
protected:
    // The copy is made before the test body runs, so that checks and lists of values find a
    // database in the test's own folder. Copying to the same place again would throw, since
    // copy_file refuses an existing target by default.
    PropertySheetsTest() {
        std::filesystem::copy_file(root / "examples/shop/shop.db", folder.Path("shop.db"));
    }
    // The command works on the item selected in the tree, so the tree must already be in a mode
    // that shows this item.
    ItemPropertySheet& Open(ElementReference item) {
        Tree().Select(item);
        frame->Execute(editItem);
        EXPECT_TRUE(IsActive(Sheet()));
        return *Sheet();
    }
    // An open sheet is a window of its own and may have the keys, so the main window is activated
    // before the tree gets the focus. The events are processed at the end because the program may
    // act on a new current item only later, and the callers look at the sheet and the questions at
    // once.
    void PressInTree(const char* keys) {
        frame->activateWindow();
        EXPECT_TRUE(IsActive(frame.get()));
        shop->Classes().View().setFocus();
        pressKeys(keys);
        QCoreApplication::processEvents();
    }
    ItemPropertySheet* Sheet() { return shop->Classes().Sheets().Sheet(); }
    // Takes the first condition, so the universe of the test must have at least one.
    ElementReference Condition() {
        return {ElementKind::condition, Document().Universe().Conditions()[0].Id()};
    }
    // Clicks the button and goes on in the dialog that it opens.
    void InDialogOf(const char* button, const std::function<void(QDialog&)>& act) {
        // Without this flag a button that opens nothing would pass unnoticed, as the checks inside
        // act would never run.
        bool isOpened = false;
        QTimer waiting;
        // A modal dialog holds up the click below until it is closed, so the work in it has to
        // come from a timer that fires in the dialog's own event loop. It fires again and again
        // until the right dialog is there.
        QObject::connect(&waiting, &QTimer::timeout, [&] {
            auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            if (!dialog || qobject_cast<QProgressDialog*>(dialog)) return;  // the database is still asked
            // Stopped before act runs, because act may process events itself and another tick
            // would then start it a second time.
            waiting.stop();
            isOpened = true;
            act(*dialog);
            // Closing counts as cancelling, so a dialog gives back its values only if act has
            // called accept(). In that case it is already hidden and its result stays as it is.
            dialog->close();
        });
        waiting.start(1);
        // Returns only when the dialog is gone, which is why the flag can be read right after it.
        Button(button).click();
        EXPECT_TRUE(isOpened);
    }
    QPlainTextEdit& Description() { return findControl<QPlainTextEdit>(*Sheet(), "description"); }
    QAbstractButton& Button(const char* name) { return findControl<QAbstractButton>(*Sheet(), name); }
};

TEST_F(PropertySheetsTest, AreEasyToUse) {
    for (ElementReference item : {Class("Geography"), Object("Geography", "Region"), Condition()}) {
        // Conditions have their own mode of the tree; without the switch, Open would select an
        // item that the tree doesn't show.
        if (item.kind == ElementKind::condition) Tree().Show(TreeMode::conditions);
        EXPECT_EQ(faultsOf(Open(item)), "");
        constexpr int smallScreen = 768;
        // The limit is three quarters of the screen, 576 pixels.
        EXPECT_LT(Sheet()->sizeHint().height(), smallScreen * 3 / 4);
    }
}

TEST_F(PropertySheetsTest, TellThatAMeasureNeedsATotal) {
    Open(Object("Products", "Product"));
    // The hint lies on another page. A label on a hidden page is never visible, so the checks
    // below would mean nothing without this step.
    pressKeys("Ctrl+Tab");
    const auto& hint = findControl<QLabel>(*Sheet(), "lacksTotal");
    EXPECT_FALSE(hint.isVisible());
    Button("measure").click();
    EXPECT_TRUE(hint.isVisible());
    QCoreApplication::processEvents();  // which make room for it
    EXPECT_EQ(faultsOf(*Sheet()), "");
    // The aggregate in the text is enough to take the hint away, although the object is still a
    // measure.
    findControl<QPlainTextEdit>(*Sheet(), "select").setPlainText("sum(product.unit_price)");
    EXPECT_FALSE(hint.isVisible());
}

TEST_F(PropertySheetsTest, OpenWithKeysAndChangeOnlyWhatWasTyped) {
    ElementReference region = Object("Geography", "Region");
    // An editor can't give this text back unchanged: QPlainTextEdit turns the line ends into plain
    // \n and the no-break space into a space. If the sheet wrote back fields that were not really
    // changed, the comparison at the end would fail.
    std::string select = "case\r\n when 1=1 then 'a\u00a0b'\r\nend";
    // Stored directly in the document, since typing it would already lose the special characters.
    Document().Run("Fill", [&](Universe& universe) {
        universe.Objects().Modify(region.id, [&](ObjectValues& values) { values.select = select; });
    });
    Tree().Select(region);
    shop->Classes().View().setFocus();
    pressKeys("Enter");
    ASSERT_TRUE(Sheet());
    ASSERT_TRUE(IsActive(Sheet()));
    typeText("x");  // a letter for the tree that came late
    // The letter is added at the end and doesn't replace the name, so nothing may be selected in
    // the field when the sheet opens from the tree.
    EXPECT_EQ(findControl<QLineEdit>(*Sheet(), "name").text(), "Regionx");
    pressKeys("Backspace Alt+D");
    typeText("Where a country lies");
    // Typing alone makes no step in the document; the last one is still "Fill".
    EXPECT_FALSE(Document().UndoName() == "Change Object");
    pressKeys("Enter");  // a new line
    // Tab has to leave the description and not become part of it, as the stored text below ends
    // with the line break.
    pressKeys("Tab Alt+S End");
    typeText("!");
    // Backspace takes the "!" away again, so the select field was edited but shows the same text
    // as before. Enter makes a new line in the description but accepts the sheet from the name.
    pressKeys("Backspace Alt+N Enter");
    const ObjectValues& stored = **Document().Universe().Objects().Find(region.id);
    EXPECT_EQ(stored.description, "Where a country lies\n");
    EXPECT_EQ(stored.select, select);
    EXPECT_EQ(Document().UndoName(), "Change Object");
    EXPECT_FALSE(Sheet());
}

TEST_F(PropertySheetsTest, ChangesThatAreNotAppliedAreAskedFor) {
    Open(Object("Geography", "Region"));
    Description().setPlainText("typed");
    // Taken while the description is typed but not applied, so this text holds neither that nor
    // the new name.
    std::string before = Text();
    frame->Execute(undo);
    EXPECT_EQ(answers->questions, QStringList());  // there is nothing to undo

    Tree().Rename(Class("Geography"), "Places");
    // Now there is a step to undo, so the question comes. The answer that is set at first holds
    // the command back, and the class keeps its new name.
    frame->Execute(undo);
    EXPECT_EQ(answers->questions, QStringList("Region"));
    EXPECT_TRUE(Document().Universe().Classes().FindByName("Places"));

    PressInTree("Del");
    EXPECT_EQ(answers->questions.size(), 2);
    EXPECT_TRUE(Document().Universe().FindObject("Places", "Region"));

    // The tree keeps the item until the sheet may go on.
    PressInTree("Down");
    EXPECT_EQ(answers->questions.size(), 3);
    EXPECT_EQ(Tree().Current(), Sheet()->Item());
    // With this answer the typed text is dropped and the tree may move on from Region to Country.
    answers->applyAnswer = ApplyAnswer::discard;
    PressInTree("Down");
    EXPECT_EQ(Tree().Current(), Object("Places", "Country"));
    EXPECT_EQ(Sheet()->Item(), Object("Places", "Country"));
    answers->applyAnswer = ApplyAnswer::apply;
    Description().setPlainText("typed");
    // Leaving Country applies its description as a step of its own. The second Up goes from Region
    // to its class without a question, since nothing was typed there.
    PressInTree("Up");
    PressInTree("Up");
    EXPECT_EQ((*Document().Universe().FindObject("Places", "Country"))->description, "typed");
    EXPECT_EQ(Sheet()->Item(), Class("Places"));
    // Two steps are taken back, first the description of Country and then the new name of the
    // class.
    frame->Execute(undo);
    frame->Execute(undo);
    EXPECT_TRUE(Text() == before);
    Description().setPlainText("typed");
    // The sheet has changes again while applyAnswer is still apply, so the document may have
    // something to save when it closes. This answer lets it go unsaved.
    answers->saveAnswer = SaveAnswer::discard;
    frame->Execute(closeUniverse);
    EXPECT_EQ(frame->Universes().All().size(), 0u);
}

TEST_F(PropertySheetsTest, LeaveTheKeysWhereTheyAre) {
    Open(Object("Geography", "Region"));
    // Region is the first object of its class, so one step up reaches the class. The sheet
    // follows, but the main window must stay active, or the next arrow key would go to the sheet.
    PressInTree("Up");
    EXPECT_EQ(Sheet()->Item(), Class("Geography"));
    EXPECT_TRUE(IsActive(frame.get()));
    // Who works in the sheet goes on there.
    Sheet()->activateWindow();
    ASSERT_TRUE(IsActive(Sheet()));
    Tree().Select(Object("Geography", "Region"));
    EXPECT_TRUE(IsActive(Sheet()));
}

TEST_F(PropertySheetsTest, AreNotClosedByTheirWindowWithoutAQuestion) {
    Open(Object("Geography", "Region"));
    Description().setPlainText("typed");
    // The answer that is set at first keeps the sheet open, so close() is refused here. With
    // apply, the second close() stores the text and succeeds.
    Sheet()->close();
    EXPECT_TRUE(Sheet());
    answers->applyAnswer = ApplyAnswer::apply;
    Sheet()->close();
    EXPECT_FALSE(Sheet());
    EXPECT_EQ((*Document().Universe().FindObject("Geography", "Region"))->description, "typed");
}

TEST_F(PropertySheetsTest, EscDiscardsAndClosingTheWindowAsks) {
    Open(Object("Geography", "Region"));
    Description().setPlainText("typed");
    Sheet()->close();
    EXPECT_EQ(answers->questions, QStringList("Region"));
    ASSERT_TRUE(Sheet());
    // Escape is a clear wish to discard, so the number of questions stays at one and the document
    // gets no step.
    pressKeys("Escape");
    EXPECT_FALSE(Sheet());
    EXPECT_EQ(answers->questions.size(), 1);
    EXPECT_EQ(Document().UndoName(), "");
}

TEST_F(PropertySheetsTest, UndoLeavesWhatItsQuestionHasApplied) {
    Tree().Rename(Class("Geography"), "Places");
    Open(Object("Places", "Region"));
    Description().setPlainText("typed");
    answers->applyAnswer = ApplyAnswer::apply;
    // Applying adds a newer step on top of "Rename". The command has to stop there, as going on
    // would take back at once what the user has just chosen to keep.
    frame->Execute(undo);
    EXPECT_EQ((*Document().Universe().FindObject("Places", "Region"))->description, "typed");
    // With nothing left to ask for, this undo takes back the applied description, and "Rename" is
    // the next step again.
    frame->Execute(undo);
    EXPECT_EQ(Document().UndoName(), "Rename");
}

TEST_F(PropertySheetsTest, DelAndCutFirstAskWhatBecomesOfTheSheet) {
    answers->applyAnswer = ApplyAnswer::apply;
    for (const char* keys : {"Ctrl+X", "Del"}) {
        Open(Object("Customers", "City"));
        // The text differs in each round. Undo brings the object back with "Ctrl+X" as its
        // description, so only "Del" makes the sheet of the second round a changed one that has to
        // ask.
        Description().setPlainText(keys);
        answers->questions.clear();
        PressInTree(keys);
        EXPECT_EQ(answers->questions, QStringList("City"));
        EXPECT_FALSE(Document().Universe().FindObject("Customers", "City"));
        // One undo takes back only the removal. The description was applied before it as a
        // separate step and must therefore still be there.
        Document().Undo();
        EXPECT_EQ((*Document().Universe().FindObject("Customers", "City"))->description, keys);
    }
}

TEST_F(PropertySheetsTest, OneQuestionLeadsToTheItemThatWasDoubleClicked) {
    Open(Object("Geography", "Region"));
    Description().setPlainText("typed");
    answers->applyAnswer = ApplyAnswer::apply;
    QTreeView& view = shop->Classes().View();
    // Both clicks come before the program gets to the question.
    view.setCurrentIndex(view.currentIndex().siblingAtRow(view.currentIndex().row() + 1));
    // Both the new current item and the activation need the sheet settled, yet only one question
    // may come. Its answer applies the text to Region before the sheet shows Country.
    Q_EMIT view.activated(view.currentIndex());
    QCoreApplication::processEvents();
    EXPECT_EQ(answers->questions, QStringList("Region"));
    EXPECT_EQ((*Document().Universe().FindObject("Geography", "Region"))->description, "typed");
    ASSERT_TRUE(Sheet());
    EXPECT_EQ(Sheet()->Item(), Object("Geography", "Country"));
}

TEST_F(PropertySheetsTest, WhoAsksDuringAQuestionHearsNo) {
    // Asks for the sheets to be settled once more while the first question is still open, as an
    // event could do during a real message box. The inner call has to answer false without asking
    // again.
    struct BusyAnswers : TestAnswers {
        using TestAnswers::TestAnswers;
        ApplyAnswer AskToApply(const QString& element) override {
            questions << element;
            isSettledMeanwhile = ask();
            return ApplyAnswer::discard;
        }
        std::function<bool()> ask;
        // Starts as true, so that a false at the end proves that the inner call was really made.
        bool isSettledMeanwhile = true;
    };
    auto busyAnswers = std::make_unique<BusyAnswers>(*frame);
    // Taken before the move, because the frame owns the object afterwards and the pointer here is
    // empty.
    BusyAnswers& busy = *busyAnswers;
    busy.ask = [this] { return shop->MaybeApplySheets(); };
    frame->AnswerWith(std::move(busyAnswers));
    Open(Object("Geography", "Region"));
    Description().setPlainText("typed");
    // The outer call succeeds because the answer is to discard, although the call within it was
    // refused.
    EXPECT_TRUE(shop->MaybeApplySheets());
    EXPECT_FALSE(busy.isSettledMeanwhile);
    EXPECT_EQ(busy.questions.size(), 1);
}

TEST_F(PropertySheetsTest, NewItemsOpenTheirSheetAndGoWithCancel) {
    std::string before = Text();
    Tree().Select(Class("Geography"));
    frame->Execute(newObject);
    ASSERT_TRUE(Sheet());
    ASSERT_TRUE(IsActive(Sheet()));
    // The new name replaces the proposed one, so it must be selected when the sheet opens.
    // Otherwise "Continent" further down would not be found under exactly that name.
    typeText("Sea");
    // Cancelling takes back the new object itself and not only the typed name, and leaves no step
    // to undo.
    pressKeys("Escape");
    EXPECT_EQ(answers->questions.size(), 0);
    EXPECT_FALSE(Sheet());
    EXPECT_TRUE(Text() == before);
    EXPECT_EQ(Document().UndoName(), "");

    frame->Execute(newObject);
    ASSERT_TRUE(IsActive(Sheet()));
    typeText("Continent");
    pressKeys("Enter");
    EXPECT_TRUE(Document().Universe().FindObject("Geography", "Continent"));
    // An accepted new object makes two steps, one that inserts it and one that stores what was
    // typed.
    frame->Execute(undo);
    frame->Execute(undo);
    EXPECT_TRUE(Text() == before);
}

TEST_F(PropertySheetsTest, TheDatabaseChecksWhatIsTyped) {
    Open(Object("Geography", "Region"));
    Button("check").click();
    EXPECT_EQ(answers->results.size(), 1);
    // A successful check adds to the results and a failed one to the messages. The column doesn't
    // exist, so the database's message has to name it.
    findControl<QPlainTextEdit>(*Sheet(), "select").setPlainText("region.nam");
    Button("check").click();
    ASSERT_EQ(answers->messages.size(), 1);
    EXPECT_TRUE(answers->messages[0].contains("nam")) << answers->messages[0].toStdString();
    // With this setting, accepting the sheet also checks the SQL. The failure brings a second
    // message, the sheet stays open and nothing reaches the document.
    frame->Settings().checksSqlOnOk = true;
    pressKeys("Alt+N Enter");
    EXPECT_EQ(answers->messages.size(), 2);
    EXPECT_TRUE(Sheet());
    EXPECT_EQ(Document().UndoName(), "");
}

TEST_F(PropertySheetsTest, TellWhenTheDatabaseCantBeReached) {
    // The connection is changed before the sheet opens. The failure must come as one message and
    // leave the sheet usable.
    Document().Run("Edit", [](Universe& universe) {
        universe.ModifyDefinition(
            [](UniverseDefinition& values) { values.connectionText = "Driver=missing"; });
    });
    Open(Object("Geography", "Region"));
    Button("check").click();
    EXPECT_EQ(answers->messages.size(), 1);
    EXPECT_TRUE(Sheet()->isVisible());
}

TEST_F(PropertySheetsTest, CloseWithWhatTheyShow) {
    Open(Object("Geography", "Region"));
    Document().Run("Delete", [&](Universe& universe) {
        universe.Remove({{ElementKind::classKind, Class("Geography").id}});
    });
    // The sheet may still exist after its object is gone with the class, but it must not be seen.
    EXPECT_FALSE(Sheet() && Sheet()->isVisible());
}

// ---- The dialogs behind its buttons

static QModelIndex findPart(const QTreeView& tree, const char* group, const char* part) {
    // Both searches look only at one level, so "Quantity" is taken from the group "Measures" and
    // not from another one with the same part. A name that isn't found gives an invalid index.
    const QAbstractItemModel& model = *tree.model();
    QModelIndex parent = model.match(model.index(0, 0), Qt::DisplayRole, group, 1, Qt::MatchExactly).value(0);
    return model.match(model.index(0, 0, parent), Qt::DisplayRole, part, 1, Qt::MatchExactly).value(0);
}

TEST_F(PropertySheetsTest, TheSqlEditorInsertsExpandsAndGivesBackWhatWasTyped) {
    Open(Object("Measures", "Revenue"));
    InDialogOf("editSelect", [&](QDialog& editor) {
        EXPECT_EQ(faultsOf(editor), "");
        auto& text = findControl<QPlainTextEdit>(editor, "text");
        auto& tables = findControl<QTreeView>(editor, "tables");
        auto& classes = findControl<QTreeView>(editor, "classes");
        // The tree of classes starts at the object being edited.
        EXPECT_EQ(classes.currentIndex().data().toString(), "Revenue");
        text.setPlainText("2*");
        // setPlainText leaves the cursor at the start, where the next insertion would land before
        // "2*".
        text.moveCursor(QTextCursor::End);
        classes.setCurrentIndex(findPart(classes, "Measures", "Quantity"));
        Q_EMIT classes.doubleClicked(classes.currentIndex());
        text.insertPlainText("/");
        tables.setCurrentIndex(findPart(tables, "order_line", "discount"));
        tables.setFocus();
        // In the tree, Enter inserts the column. It must not reach the default button, which would
        // close the editor.
        pressKeys("Enter");
        EXPECT_TRUE(editor.isVisible());
        EXPECT_EQ(text.toPlainText(), "2*@Select(Measures\\Quantity)/order_line.discount");

        findControl<QAbstractButton>(editor, "check").click();
        EXPECT_EQ(answers->results.size(), 1);
        // Shows the SQL with each @Select replaced by what it refers to, here
        // sum(order_line.quantity), in a second field that takes the place of the text. The second
        // click brings the text back.
        findControl<QAbstractButton>(editor, "expands").click();
        EXPECT_EQ(findControl<QPlainTextEdit>(editor, "behind").toPlainText(),
                  "2*sum(order_line.quantity)/order_line.discount");
        EXPECT_FALSE(text.isVisible());
        findControl<QAbstractButton>(editor, "expands").click();
        // The object, the slash and the column are undone in one step. It can't go behind "2*",
        // because setPlainText clears the history of the field.
        text.undo();
        EXPECT_EQ(text.toPlainText(), "2*");
        text.redo();
        editor.accept();
    });
    EXPECT_EQ(findControl<QPlainTextEdit>(*Sheet(), "select").toPlainText(),
              "2*@Select(Measures\\Quantity)/order_line.discount");
    EXPECT_EQ(Document().UndoName(), "");
    // Left without accept(), so the typed text must not reach the sheet.
    InDialogOf("editWhere", [](QDialog& editor) {
        findControl<QPlainTextEdit>(editor, "text").setPlainText("typed");  // and closed
    });
    EXPECT_EQ(findControl<QPlainTextEdit>(*Sheet(), "where").toPlainText(), "");
}

TEST_F(PropertySheetsTest, TablesAreChosenBesideThoseInTheText) {
    Open(Object("Geography", "Region"));
    auto choose = [](QDialog& dialog, const char* table) {
        auto& list = findControl<QListWidget>(dialog, "tables");
        list.findItems(table, Qt::MatchExactly).value(0)->setCheckState(Qt::Checked);
    };
    InDialogOf("tables", [&](QDialog& dialog) {
        EXPECT_EQ(faultsOf(dialog), "");
        choose(dialog, "country");
        // Two remain: the ticked country and region, which counts as used without being ticked by
        // the test.
        findControl<QAbstractButton>(dialog, "listsOnlyUsed").click();
        EXPECT_EQ(findControl<QListWidget>(dialog, "tables").count(),
                  2);  // with region, which the text names
    });
    // The first dialog was only closed, so its tick is lost and has to be set again in the second
    // one.
    EXPECT_FALSE(Sheet()->HasChanges());
    InDialogOf("tables", [&](QDialog& dialog) {
        choose(dialog, "country");
        dialog.accept();
    });
    EXPECT_TRUE(Sheet()->HasChanges());
    Sheet()->accept();
    ElementId country = Document().Universe().FindTable("country")->Id();
    // Only the added table is stored; region follows from the text and isn't repeated here.
    EXPECT_EQ((*Document().Universe().FindObject("Geography", "Region"))->tables, std::vector{country});
}

TEST_F(PropertySheetsTest, ListsOfValuesHaveTheirOwnSql) {
    Open(Object("Geography", "Region"));
    findControl<QTabWidget>(*Sheet(), "pages").setCurrentIndex(1);
    auto firstOf = [](const QDialog& dialog) {
        const QAbstractItemModel& values = *findControl<QTableView>(dialog, "values").model();
        return values.index(0, 0).data().toString();
    };
    QString first;
    InDialogOf("showList", [&](QDialog& dialog) { first = firstOf(dialog); });
    EXPECT_NE(first, "");
    // The editor starts with the object's own select. What is accepted belongs to the list alone,
    // so the select field of the sheet stays the same.
    InDialogOf("editList", [&](QDialog& editor) {
        auto& text = findControl<QPlainTextEdit>(editor, "text");
        EXPECT_EQ(text.toPlainText(), "region.region_name");
        text.setPlainText("upper(region.region_name)");
        findControl<QAbstractButton>(editor, "check").click();
        EXPECT_EQ(answers->results.size(), 1);
        editor.accept();
    });
    // The list already uses the new SQL although the sheet isn't applied yet, so its first value
    // comes back in capitals.
    InDialogOf("showList", [&](QDialog& dialog) { EXPECT_EQ(firstOf(dialog), first.toUpper()); });
    EXPECT_EQ(findControl<QPlainTextEdit>(*Sheet(), "select").toPlainText(), "region.region_name");
    EXPECT_TRUE(Sheet()->HasChanges());
}

TEST_F(PropertySheetsTest, FindNextMarksWhatItFound) {
    // The search takes its text from the history, as no dialog is opened here.
    frame->Settings().findHistory = {"unit_price"};
    frame->Settings().matchesWord = false;
    Tree().Select(Class("Geography"));
    frame->Execute(findNext);
    ASSERT_TRUE(Sheet());
    EXPECT_EQ(Sheet()->Item(), Object("Products", "Unit price"));
    auto& select = findControl<QPlainTextEdit>(*Sheet(), "select");
    EXPECT_EQ(select.textCursor().selectedText(), "unit_price");
    ASSERT_TRUE(IsActive(Sheet()));
    // Goes on from within the sheet. The field fetched above is used again afterwards, so the
    // sheet has to keep its widgets while it changes from one object to the next.
    pressKeys("F3");
    EXPECT_EQ(Sheet()->Item(), Object("Measures", "Revenue"));
    EXPECT_EQ(select.textCursor().selectedText(), "unit_price");
    // Searching only marks text, so accepting the sheet makes no step in the document.
    Sheet()->accept();
    EXPECT_EQ(Document().UndoName(), "");
}

TEST_F(PropertySheetsTest, AskBeforeAPeriodGoesThatIsUsed) {
    const ElementReference date = Object("Orders", "Order date");
    ObjectEdit edit(Document());
    edit.Open(date);
    // Switches on the first two periods, which Apply turns into the objects "Order date year" and
    // "Order date quarter".
    for (std::size_t period : {0, 1}) edit.periods[period].isOn = true;
    edit.Apply();
    // Makes the quarter a period that is in use, while nothing refers to the year.
    Document().Run("Refer", [&](reporting::Universe& universe) {
        universe.AddObject({.name = "Season", .select = "2 * @Select(Orders\\Order date quarter)"},
                           Class("Orders").id);
    });
    Open(date);
    answers->confirms = false;
    // The year goes without a question. The quarter asks once, is refused by the answer above and
    // stays.
    for (const auto& [box, questions] : {std::pair("isOn0", 0), std::pair("isOn1", 1)}) {
        InDialogOf("periods", [&](QDialog& dialog) {
            findControl<QCheckBox>(dialog, box).click();
            dialog.accept();
        });
        // Apply leaves the sheet open for the next round, which OK would not.
        Sheet()->findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Apply)->click();
        EXPECT_EQ(answers->questions.size(), questions);
    }
    EXPECT_FALSE(Document().Universe().FindObject("Orders", "Order date year"));
    EXPECT_TRUE(Document().Universe().FindObject("Orders", "Order date quarter"));
    // The quarter is still switched off in the sheet, so accepting it asks again and now removes
    // the object.
    answers->confirms = true;
    Sheet()->accept();
    EXPECT_FALSE(Document().Universe().FindObject("Orders", "Order date quarter"));
}

TEST_F(PropertySheetsTest, PeriodsOfADateFollowWhatTheDatabaseKnows) {
    Open(Object("Geography", "Region"));
    EXPECT_FALSE(Button("periods").isEnabled());
    Open(Object("Orders", "Order date"));
    InDialogOf("periods", [&](QDialog& dialog) {
        EXPECT_EQ(faultsOf(dialog), "");
        findControl<QCheckBox>(dialog, "isOn0").click();
        findControl<QLineEdit>(dialog, "name0").setText("Year of order");
    });
    // Only the first flag allows a period. The third is off and can't be switched on, while the
    // second is already on and can still be switched off. The two clicks give on for "Year" and
    // off for "Quarter", and both names are kept.
    ObjectNamesDialog dialog(nullptr, {true, false, false}, {{{false, "Year"}, {true, "Quarter"}, {}}},
                             "Day");
    EXPECT_FALSE(findControl<QCheckBox>(dialog, "isOn2").isEnabled());
    findControl<QCheckBox>(dialog, "isOn0").click();
    findControl<QCheckBox>(dialog, "isOn1").click();
    EXPECT_EQ(dialog.Names(), (ObjectEdit::PeriodNames{{{true, "Year"}, {false, "Quarter"}, {}}}));
}
