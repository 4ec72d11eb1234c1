/*
 * Works the main window with commands and keys and checks what becomes of the universes, their
 * files and their windows. Edits reach a document as named steps, which the tests follow by the
 * names for undo and redo, while saved files are read anew from the disk. What the user would
 * choose is set in answers beforehand, and the messages and questions are collected there as well.
 * Some effects only come with the event loop, so several tests process events or wait before they
 * look.
 */
#include <QApplication>
#include <QLineEdit>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMimeData>
#include <QTest>

#include "designeragent/windows/structure/structure_pane.h"
#include "reporting/files/universe_file.h"
#include "tests/designer/plinth_test.h"
#include "tests/file_size_limit.h"
#include "tests/windows_tools/keys.h"

using enum DesignerCommand;

using reporting::ElementReference;
using reporting::Selection;
using reporting::UniverseError;
using UniverseWindowsTest = PlinthTest;

TEST_F(UniverseWindowsTest, ChangesAreNamedUndoneAndSaved) {
    std::string before = Text();
    Tree().Select(Class("Geography"));
    frame->Execute(newObject);
    // The new object opens its sheet, and Enter confirms that. The frame has to be made active
    // again afterwards, or the new name would be typed into the sheet.
    ASSERT_TRUE(IsActive(shop->Classes().Sheets().Sheet()));
    pressKeys("Enter");
    frame->activateWindow();
    ASSERT_TRUE(IsActive(frame.get()));
    frame->Execute(renameItem);
    typeText("Continent");
    pressKeys("Enter");
    EXPECT_EQ(Document().UndoName(), "Rename");
    EXPECT_EQ(frame->StateOf(undo).menuText, "&Undo Rename");
    // Creating and renaming are two steps, so it takes two undos to get the old text back, and the
    // document then counts as unmodified.
    frame->Execute(undo);
    frame->Execute(undo);
    EXPECT_EQ(Text(), before);
    EXPECT_FALSE(Document().IsModified());
    frame->Execute(redo);
    frame->Execute(redo);
    frame->Execute(save);
    EXPECT_FALSE(Document().IsModified());
    EXPECT_TRUE(reporting::UniverseFile(shopPath).Universe().FindObject("Geography", "Continent"));

    EXPECT_EQ(StatusText().toStdString(), shopPath + " is saved.");
    frame->Execute(undo);  // now the file has more than the universe
    EXPECT_FALSE(StatusText().contains("is saved"));
    // The undo has made the document differ from its file. Discarding drops the undo, not the
    // saved object, which the file must still hold.
    answers->saveAnswer = SaveAnswer::discard;
    frame->Execute(closeUniverse);
    EXPECT_EQ(answers->questions, QStringList("Shop"));
    EXPECT_TRUE(reporting::UniverseFile(shopPath).Universe().FindObject("Geography", "Continent"));
}

TEST_F(UniverseWindowsTest, ClosingLeadsBackToTheUniverseBefore) {
    // The relative name works because the tests run inside their own folder; the next line opens
    // the same file by its full path.
    std::filesystem::copy(shopPath, "Copy.universe");
    UniverseWindows* copy = frame->OpenUniverse(QString::fromStdString(folder.Path("Copy.universe")));
    frame->NewUniverse();
    frame->Execute(closeUniverse);
    // Shop was opened before the copy, so going back to the first universe instead of the latest
    // one would show here.
    EXPECT_EQ(frame->ActiveUniverse(), copy);
}

TEST_F(UniverseWindowsTest, ATextInTheFormulaBarIsSavedWithoutEnter) {
    Tree().Select(Object("Geography", "Region"));
    EXPECT_EQ(frame->findChild<FormulaBar*>()->Edit().text(), "region.region_name");
    frame->Execute(editFormula);
    pressKeys("End");
    typeText("||'!'");
    // There was no Enter, so saving itself has to take over the text of the bar before it writes
    // the file.
    pressKeys("Ctrl+S");
    EXPECT_EQ((*reporting::UniverseFile(shopPath).Universe().FindObject("Geography", "Region"))->select,
              "region.region_name||'!'");
    EXPECT_EQ(Document().UndoName(), "Edit Text");
    // One undo must empty the history: the text taken over by the save is a single step.
    frame->Execute(undo);
    EXPECT_EQ(frame->findChild<FormulaBar*>()->Edit().text(), "region.region_name");
    EXPECT_EQ(frame->StateOf(undo).isEnabled, false);
    pressKeys("Ctrl+Shift+Z");  // in the formula bar, where nothing was typed since
    EXPECT_EQ(Document().UndoName(), "Edit Text");
    pressKeys("Ctrl+Z");
    EXPECT_EQ(Document().UndoName(), "");
}

TEST_F(UniverseWindowsTest, WhatIsSavedFromTheFormulaBarIsUndoneStepByStep) {
    Tree().Select(Object("Geography", "Region"));
    Tree().Rename(Class("Geography"), "Places");
    std::string renamed = Text();
    frame->Execute(editFormula);
    // Home and Delete remove the first letter, and Ctrl+S takes the text over as a step of its own
    // on top of the rename.
    pressKeys("Home Delete Ctrl+S");
    EXPECT_EQ(Document().UndoName(), "Edit Text");
    QCoreApplication::processEvents();  // commands follow what has changed
    pressKeys("Ctrl+Z");
    // The first undo takes back only the formula. If it took the rename along, the class would
    // have its old name again.
    EXPECT_EQ(Text(), renamed);
    QCoreApplication::processEvents();
    pressKeys("Ctrl+Z");
    EXPECT_EQ(Document().UndoName(), "");
    EXPECT_EQ(Document().RedoName(), "Rename");
}

TEST_F(UniverseWindowsTest, TheKeyboardLeavesTheFormulaBarForTheSameUniverse) {
    std::filesystem::copy(shopPath, "Copy.universe");
    // A second open universe makes it visible when the focus goes to the wrong one. From here on,
    // shop stands for the copy.
    shop = frame->OpenUniverse(QString::fromStdString(folder.Path("Copy.universe")));
    Tree().Select(Class("Geography"));
    Tree().Rename(Class("Geography"), "Places");
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"a class is selected, which has no formula", [] { pressKeys("Ctrl+Z"); }},
        {"Tab", [] { pressKeys("Tab"); }},
        {"the bar is hidden", [this] { frame->Execute(showFormulaBar); }},
    };
    // The rename is undone in the first round. It is still the next step to redo at the end, so
    // neither Tab nor hiding the bar has changed the document.
    for (const auto& [way, leave] : ways) {
        Tree().Select(Object("Customers", "City"));
        frame->Execute(editFormula);
        ASSERT_TRUE(frame->findChild<FormulaBar*>()->Edit().hasFocus()) << way;
        QCoreApplication::processEvents();  // commands follow what has changed
        leave();
        EXPECT_EQ(frame->ActiveUniverse(), shop) << way;
        EXPECT_TRUE(shop->Classes().View().hasFocus()) << way;
    }
    EXPECT_EQ(Document().RedoName(), "Rename");
}

TEST_F(UniverseWindowsTest, ARefusedNameIsOpenedAgainAsItWasTyped) {
    Tree().Select(Object("Geography", "Region"));
    frame->Execute(renameItem);
    // Geography already has an object Country, so this name is refused.
    typeText("Country");
    pressKeys("Enter");
    // The message comes only after the key press has been handled, so the test has to wait for it.
    ASSERT_TRUE(QTest::qWaitFor([&] { return !answers->messages.isEmpty(); }));
    // The field must be closed when the message appears, so the focus has gone back to the tree by
    // then.
    EXPECT_EQ(answers->focusAtMessage, &shop->Classes().View());
    EXPECT_EQ(Document().UndoName(), "");
    QTreeView& view = shop->Classes().View();
    const auto* field = qobject_cast<QLineEdit*>(view.indexWidget(view.currentIndex()));
    ASSERT_TRUE(field);
    EXPECT_EQ(field->text(), "Country");

    frame->Execute(renameItem);
    QCoreApplication::processEvents();
    EXPECT_EQ(answers->messages.size(), 1);  // nobody is told again before the name is another one
    // Names end after 35 letters: of the 40 typed ones, the first 35 stay. They also replace the
    // refused "Country", which was still in the field.
    typeText(QString(40, 'x'));
    pressKeys("Enter");
    EXPECT_TRUE(Document().Universe().FindObject("Geography", std::string(35, 'x')));
}

TEST_F(UniverseWindowsTest, ANameThatIsTypedInTheTreeIsNeverLost) {
    Tree().Select(Class("Geography"));
    frame->Execute(renameItem);
    typeText("Places");
    // The field is still open here, as Enter was never pressed. Saving has to close it and take
    // the name over first.
    frame->Execute(save);
    EXPECT_TRUE(reporting::UniverseFile(shopPath).Universe().Classes().FindByName("Places"));

    frame->Execute(renameItem);
    typeText("World");
    // Again without Enter: the typed name must already count as a change, or the universe would
    // close without a question.
    frame->Execute(closeUniverse);
    EXPECT_EQ(answers->questions, QStringList("Shop"));
}

TEST_F(UniverseWindowsTest, LettersAfterAClickLookForAnItem) {
    const std::string before = Text();
    QTreeView& view = shop->Classes().View();
    Tree().Select(Class("Geography"));
    QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, view.visualRect(view.currentIndex()).center());
    // Where Qt opens a field for a click on a selected item, it does so only after the time for a
    // double click. Waiting a little longer shows that none opens; otherwise "Prod" would become
    // the new name.
    QTest::qWait(QApplication::doubleClickInterval() + 100);
    typeText("Prod");
    pressKeys("Enter");  // opens the found class
    EXPECT_EQ(Tree().Current(), Class("Products"));
    EXPECT_TRUE(Text() == before);
}

TEST_F(UniverseWindowsTest, AltWithAnArrowKeyMovesOneItemAlone) {
    const ElementReference measures = Class("Measures");
    Tree().Select(measures);
    QTreeView& view = shop->Classes().View();
    // The objects of the class now lie below it in view, so a key that moved the selection instead
    // of the class would land on one of them.
    view.expand(view.currentIndex());
    const std::string before = Text();
    pressKeys("Alt+Down Alt+Down");  // it is the last class
    EXPECT_EQ(Tree().Current(), measures);
    EXPECT_TRUE(Text() == before);
}

TEST_F(UniverseWindowsTest, LinkedClassesTellWhyTheyStayAsTheyAre) {
    const std::string path = folder.Path("Other.universe");
    std::filesystem::copy(shopPath, path);
    Document().Link(path);
    ElementReference linked = TreeItems::root;
    // Finds a class that came with the link. If there were none, the root would stay selected and
    // the checks below would fail.
    for (const reporting::Class* one : Document().Universe().Classes())
        if (!one->IsOwn()) linked = {reporting::ElementKind::classKind, one->Id()};
    Tree().Select(linked);
    for (DesignerCommand command : {clear, cut}) EXPECT_FALSE(frame->StateOf(command).isEnabled);
    frame->Execute(renameItem);
    EXPECT_EQ(answers->messages.filter("linked universe").size(), 1);
    EXPECT_EQ(answers->questions, QStringList());

    const std::string before = folder.Read("Other.universe");
    // The name has no ending, yet it leads to Other.universe, the linked file. Saving there must
    // be refused and leave it as it was.
    answers->files = {QString::fromStdString(folder.Path("Other"))};
    frame->Execute(saveAs);
    EXPECT_TRUE(answers->messages.back().contains("is linked by this universe"));
    EXPECT_EQ(folder.Read("Other.universe"), before);
}

TEST_F(UniverseWindowsTest, UndoIsForTheUniverseThatTookADrop) {
    std::filesystem::copy(shopPath, folder.Path("Other.universe"));
    UniverseWindows& other = *frame->OpenUniverse(QString::fromStdString(folder.Path("Other.universe")));
    ASSERT_EQ(frame->ActiveUniverse(), &other);
    const std::unique_ptr<QMimeData> dragged(other.Classes().View().model()->mimeData({}));
    ASSERT_TRUE(
        shop->Classes().View().model()->dropMimeData(dragged.get(), Qt::CopyAction, -1, 0, QModelIndex()));
    // The change of the active universe follows the drop with the event loop, so it is awaited.
    EXPECT_TRUE(QTest::qWaitFor([&] { return frame->ActiveUniverse() == shop; }));
}

TEST_F(UniverseWindowsTest, TitlesTellNamesakesApart) {
    // Kept to compare at the end: the longer title must go again when the namesake is closed.
    const QString former = shop->Windows().front()->windowTitle();
    const std::string path = folder.Path("old/Shop.universe");
    std::filesystem::create_directory(folder.Path("old"));
    std::filesystem::copy(shopPath, path);
    UniverseWindows& other = *frame->OpenUniverse(QString::fromStdString(path));
    EXPECT_TRUE(other.Windows().front()->windowTitle().contains(QString::fromStdString(path)));
    EXPECT_TRUE(shop->Windows().front()->windowTitle().contains(QString::fromStdString(shopPath)));
    frame->Execute(newClass);
    frame->Execute(closeUniverse);
    // The question has to name the path too, since "Shop" alone would fit both universes.
    EXPECT_EQ(answers->questions, QStringList(QString::fromStdString("Shop (" + path + ")")));
    other.Close();
    EXPECT_EQ(shop->Windows().front()->windowTitle(), former);

    // The name of the universe stays, but not what saving it replaces.
    answers->files = {QString::fromStdString(folder.Path("Backup.universe"))};
    frame->Execute(saveAs);
    // The file name stands in brackets because it differs from the name of the universe. Where
    // both are the same, as in "Garden shop" below, it is left out. Qt puts the mark of a modified
    // window in place of [*].
    EXPECT_EQ(shop->Windows().front()->windowTitle(), "Shop[*] (Backup)");
    Document().Run("Rename", [](reporting::Universe& universe) {
        universe.ModifyDefinition([](reporting::UniverseDefinition& values) { values.name = "Garden shop"; });
    });
    answers->files = {QString::fromStdString(folder.Path("Garden shop.universe"))};
    frame->Execute(saveAs);
    EXPECT_EQ(shop->Windows().front()->windowTitle(), "Garden shop[*]");
}

TEST_F(UniverseWindowsTest, TheStatusBarForgetsWhatIsDeleted) {
    Tree().Select(Class("Geography"));
    EXPECT_EQ(StatusText(), "Geography");
    frame->Execute(selectAll);
    frame->Execute(clear);
    EXPECT_EQ(StatusText(), "");
}

TEST_F(UniverseWindowsTest, WhatAClosedClassHidesGoesAndStaysWithIt) {
    QTreeView& view = shop->Classes().View();
    auto& model = dynamic_cast<ClassTreeModel&>(*view.model());
    auto toggle = [&](ElementReference item) {
        // Toggle changes this one item and leaves the rest of the selection alone.
        view.selectionModel()->select(model.IndexOf(item), QItemSelectionModel::Toggle);
    };
    // With all classes closed, Select All can only reach the classes, not the objects inside them.
    view.collapseAll();
    frame->Execute(selectAll);
    toggle(Class("Customers"));
    frame->Execute(clear);
    EXPECT_EQ(answers->questions, QStringList("Geography isn't empty. Delete everything that is selected?"));
    // All classes but Customers were selected. It stays, along with its 3 hidden objects, while
    // those of the deleted classes are gone.
    EXPECT_EQ(Document().Universe().Classes().Count(), 1u);
    EXPECT_EQ(Document().Universe().Objects().Count(), 3u);

    view.expandAll();
    Tree().Select(Object("Customers", "City"));
    view.collapse(model.IndexOf(Class("Customers")));
    // The selected object vanishes from view, so the selection passes to its class. That mustn't
    // open the class again, which the next line checks.
    EXPECT_EQ(Tree().Selected(), Selection{Class("Customers")});
    EXPECT_FALSE(view.isExpanded(model.IndexOf(Class("Customers"))));
}

TEST_F(UniverseWindowsTest, TheFormulaBarChecksTextsWhereOptionsWantIt) {
    Tree().Select(Object("Geography", "Region"));
    const std::string before = Text();
    frame->Settings().checksSqlOnOk = true;
    Document().formula.Type("upper(region.region_name)");
    // There is no shop.db beside the universe yet, so the text can't be checked. The refusal has
    // to say where the check can be turned off.
    EXPECT_THROW(Document().formula.Accept(), UniverseError);
    EXPECT_NE(Document().formula.Refusal().find("Edit > Options"), std::string::npos) << "no database";
    std::filesystem::copy_file(root / "examples/shop/shop.db", folder.Path("shop.db"));
    // Now the database can be asked, and it doesn't know a function "uper". The correct text was
    // refused above only for want of the database, so it passes below.
    Document().formula.Type("uper(region.region_name)");
    EXPECT_THROW(Document().formula.Accept(), UniverseError);
    Document().formula.Type("upper(region.region_name)");
    Document().formula.Accept();
    EXPECT_NE(Text(), before);
}

TEST_F(UniverseWindowsTest, LongTextsAndLineEndsPassTheFormulaBarWhole) {
    ElementReference region = Object("Geography", "Region");
    auto select = [&] { return (*Document().Universe().Objects().Find(region.id))->select; };
    // The text has both kinds of line ends and over 5000 characters, so a bar that converts or
    // shortens anything would give itself away.
    std::string text = "case\n  when 1=1 then '" + std::string(5000, 'x') + "'\r\nend";
    Document().Run("Fill", [&](reporting::Universe& universe) {
        universe.Objects().Modify(region.id, [&](reporting::ObjectValues& values) { values.select = text; });
    });
    Tree().Select(region);
    Tree().Select(Object("Geography", "Country"));
    // Showing a text and leaving it again is no edit, so "Fill" must still be the last step.
    EXPECT_EQ(Document().UndoName(), "Fill");
    Tree().Select(region);
    frame->findChild<FormulaBar*>()->Edit().setFocus();
    pressKeys("End");
    typeText("!");
    pressKeys("Enter");
    EXPECT_EQ(select(), text + "!");
}

TEST_F(UniverseWindowsTest, AFullDiskLeavesTheUniverseToItsOldFile) {
    const std::string before = folder.Read("Shop.universe");
    frame->Execute(newClass);
    answers->files = {QString::fromStdString(folder.Path("copy.universe"))};
    {
        // Both commands have to fail within this block, one on a new file and one on the old. The
        // limit ends with the block, so the last save can work.
        FileSizeLimit full(1000);
        frame->Execute(saveAs);
        frame->Execute(save);
    }
    // One message for each failed command.
    EXPECT_EQ(answers->messages.size(), 2) << answers->messages.join('\n').toStdString();
    EXPECT_TRUE(Document().IsModified());
    EXPECT_EQ(Document().Path(), shopPath);
    EXPECT_EQ(folder.Read("Shop.universe"), before);
    // Nor may the failed attempt leave an incomplete copy behind.
    EXPECT_FALSE(std::filesystem::exists(folder.Path("copy.universe")));
    frame->Execute(save);
    EXPECT_FALSE(Document().IsModified());
}

TEST_F(UniverseWindowsTest, WhatAnotherProgramSavedIsReplacedAfterAQuestion) {
    frame->Execute(newClass);
    // A second document for the same file saves it behind the back of the open one, as another
    // program would.
    UniverseDocument(shopPath).Save(shopPath);
    const std::string saved = folder.Read("Shop.universe");
    answers->confirms = false;
    // The refused question leaves both sides alone: the file keeps what the other one saved, and
    // the document its changes.
    frame->Execute(save);
    EXPECT_EQ(folder.Read("Shop.universe"), saved);
    EXPECT_TRUE(Document().IsModified());
    answers->confirms = true;
    frame->Execute(save);
    EXPECT_FALSE(Document().IsModified());
}

TEST_F(UniverseWindowsTest, AWriteProtectedFileStaysAndItsChangesGoIntoAnother) {
    // The file is opened again after its rights are changed, because the notice in the status bar
    // belongs to opening.
    shop->Close();
    std::filesystem::permissions(shopPath, std::filesystem::perms::owner_read);
    shop = frame->OpenUniverse(QString::fromStdString(shopPath));
    EXPECT_TRUE(StatusText().contains("write-protected"));
    frame->Execute(newClass);
    answers->files = {QString::fromStdString(folder.Path("Copy"))};
    // An ordinary save becomes a choice of another file here, after a message. The ending is added
    // to the chosen name, so "Copy" becomes Copy.universe.
    frame->Execute(save);
    EXPECT_EQ(answers->messages.size(), 1) << "or it would go elsewhere unnoticed";
    EXPECT_EQ(Document().Path(), folder.Path("Copy.universe"));
    EXPECT_FALSE(Document().IsModified());
}

TEST_F(UniverseWindowsTest, AFileThatIsGoneIsNamedBeforeAnotherIsChosen) {
    frame->Execute(newClass);
    std::filesystem::remove(shopPath);
    // The user chooses the old path again, which must create the file anew.
    answers->files = {QString::fromStdString(shopPath)};
    frame->Execute(save);
    ASSERT_EQ(answers->messages.size(), 1);
    EXPECT_TRUE(answers->messages[0].contains("moved or deleted"));
    EXPECT_TRUE(std::filesystem::exists(shopPath));

    std::filesystem::remove(shopPath);
    // The document is saved, but its file is gone once more, so closing would lose the universe.
    // It needs a confirmation, which is refused here.
    answers->confirms = false;
    EXPECT_FALSE(shop->MayClose());  // though nothing has changed since
}

TEST_F(UniverseWindowsTest, TheFileOfAnotherOpenUniverseStaysItsOwn) {
    const std::string saved = folder.Read("Shop.universe");
    UniverseWindows& other = frame->NewUniverse();
    // This leads to the file that shop has open. The new universe must not take it over and stays
    // without a path.
    answers->files = {QString::fromStdString(folder.Path("Shop"))};
    frame->Execute(saveAs);
    EXPECT_EQ(answers->messages.size(), 1);
    EXPECT_EQ(other.Document().Path(), "");
    EXPECT_EQ(folder.Read("Shop.universe"), saved);
    // Makes shop the active universe, so that the next command saves that one. The count of
    // messages stays at 1 because its own file is allowed.
    shop->Show();
    frame->Execute(saveAs);  // its own one
    EXPECT_EQ(answers->messages.size(), 1);
}

TEST_F(UniverseWindowsTest, TheActiveUniverseMayEndByItsOwnWindow) {
    // The window is closed directly, not by the command, so the frame has to notice by itself that
    // its active universe has ended.
    frame->NewUniverse().Windows().front()->close();
    // Qt puts off deleting the window. Done here, it shows whether anything still relies on the
    // universe that is gone.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    shop->Windows().front()->close();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_FALSE(frame->ActiveUniverse());
}

TEST_F(UniverseWindowsTest, ClosingTheStructureLeavesItsUniverseInFront) {
    UniverseWindows& other = frame->NewUniverse();
    frame->Execute(showStructure);
    // The drawing is the last of the windows. Closing it leaves only the classes of this universe,
    // and those must come to the front, not the windows of shop.
    other.Windows().back()->close();
    QCoreApplication::processEvents();
    EXPECT_EQ(frame->ActiveUniverse(), &other);
}

TEST_F(UniverseWindowsTest, AWindowBringsTheOtherOneOfItsUniverseAlong) {
    frame->Execute(showStructure);
    UniverseWindows& other = frame->NewUniverse();
    ASSERT_EQ(other.Windows().size(), 2u) << "the drawing of Shop would seem to be its own";
    QMdiArea& area = *other.Windows().front()->mdiArea();
    for (UniverseWindows* universe : {shop, &other, shop, &other}) {
        for (QMdiSubWindow* chosen : {universe->Windows()[0], universe->Windows()[1]}) {
            area.setActiveSubWindow(chosen);
            // In stacking order the last window is the topmost. The one right below it must belong
            // to the same universe, so that both of its windows cover those of the other.
            const QList<QMdiSubWindow*> stack = area.subWindowList(QMdiArea::StackingOrder);
            EXPECT_EQ(stack.last(), chosen);
            EXPECT_TRUE(std::ranges::count(universe->Windows(), stack[stack.size() - 2]));
        }
        // The comparison serves as an index: shop is left with its second window active and the
        // other universe with its first, so the next round comes from a different window in each
        // case.
        area.setActiveSubWindow(universe->Windows()[universe == shop]);
    }
}

TEST_F(UniverseWindowsTest, TheStructureAndTheClassesLeadToEachOther) {
    frame->Execute(showStructure);
    EXPECT_EQ(frame->ActivePane(), shop->Structure());
    frame->Execute(showConditions);
    EXPECT_EQ(frame->ActivePane(), &shop->Classes());

    Document().Run("Move", [](reporting::Universe& universe) {
        // Moves the first table out of its place, so that arranging has something to change and
        // leaves a step in the history.
        universe.Tables().Modify(universe.Tables()[0].Id(), [](auto& table) { table.place = {5, 200}; });
    });
    frame->Execute(arrangeTables);
    EXPECT_EQ(Document().UndoName(), "Arrange Tables");
    // The maximized window of the classes covers the drawing, so arranging is disabled until it
    // has its normal size again.
    shop->Windows().front()->showMaximized();
    EXPECT_FALSE(frame->StateOf(arrangeTables).isEnabled);  // nobody would see it
    shop->Windows().front()->showNormal();
    EXPECT_TRUE(frame->StateOf(arrangeTables).isEnabled);
    shop->Windows().back()->close();
    // The closed drawing is really gone only after this, and with it the command must go too.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_FALSE(frame->StateOf(arrangeTables).isEnabled);
}

TEST_F(UniverseWindowsTest, ClosingAsksOnlyWhenSomethingWouldBeLost) {
    frame->Execute(newUniverse);
    // The new universe has no changes yet, so there is nothing to ask about.
    frame->Execute(closeUniverse);
    EXPECT_EQ(answers->questions, QStringList());
    EXPECT_EQ(frame->ActiveUniverse(), shop);

    frame->Execute(newClass);
    // Confirms the name that the new class was given, so that no field is left open.
    pressKeys("Enter");
    frame->Execute(closeUniverse);
    EXPECT_EQ(answers->questions, QStringList("Shop"));
    EXPECT_EQ(frame->Universes().All().size(), 1u);  // cancelled
    // The unchanged new universe is in front when the frame closes. The question concerns shop, so
    // shop has to be brought forward, and the frame stays open as the question is cancelled.
    UniverseWindows& other = frame->NewUniverse();
    frame->close();
    EXPECT_TRUE(frame->isVisible());
    EXPECT_EQ(frame->ActiveUniverse(), shop);  // which the question is about
    // With the other one gone, the command below is sure to mean shop.
    other.Close();
    answers->saveAnswer = SaveAnswer::discard;
    frame->Execute(closeUniverse);
    EXPECT_EQ(frame->Universes().All().size(), 0u);
    // Discarding closes the universe without writing, so the new class never got into the file.
    EXPECT_FALSE(reporting::UniverseFile(shopPath).Universe().Classes().FindByName("Class 1"));
}
