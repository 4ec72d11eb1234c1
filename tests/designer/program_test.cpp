/*
 * Tests the designer as a whole: opening and saving files, recovery after a broken end, changes by
 * other programs, the clipboard, window places, menus, the log and the agent's messages. Most
 * steps go through the frame's commands and are checked in the document, in files of the temporary
 * folder or in the recorded answers. Recovery tests follow one path: change the shop, write the
 * copies, replace the frame, recover, and then set shop to the active universe, since the old
 * pointer ended with the old frame.
 */
#include <QLabel>
#include <QLineEdit>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QProcess>
#include <QProgressBar>
#include <QTest>
#include <filesystem>
#include <functional>
#include <set>

#include "designeragent/agent/designer_agent.h"
#include "designeragent/windows/connections/connection_dialog.h"
#include "designeragent/windows/parameters/universe_parameters_sheet.h"
#include "designeragent/windows/structure/structure_dialogs.h"
#include "designeragent/windows/structure/structure_pane.h"
#include "reporting/universe/join_text.h"
#include "tests/designer/plinth_test.h"
#include "tests/file_size_limit.h"
#include "tests/windows_tools/find_control.h"

using enum DesignerCommand;
using reporting::ElementReference;

class ProgramTest : public PlinthTest {
protected:
    // Without the questions of its usual end, as after a fault.
    void BreakOffAndStartProgram() {
        // The copies are written here at once, so no test has to wait for the program to do it in
        // its own time.
        frame->Universes().KeepRecoveryCopies();
        using enum std::filesystem::perms;
        const std::filesystem::path copies = folder.Path("data/plinth/recovery");
        // The copies hold the user's data, so nobody but the owner may enter their folder.
        EXPECT_EQ(std::filesystem::status(copies).permissions(), owner_all);
        // The new frame has no universe open yet, so shop must not be used until a test assigns
        // it.
        StartProgram();
    }
};

TEST_F(ProgramTest, ACommandLineOpensWhatThereIs) {
    folder.Write("Broken.universe", "no universe");
    // The names come without their extension. "missing" is passed over without a message, "Broken"
    // causes the only one, and "Shop" leads to the universe that is open.
    frame->OpenCommandLine({"missing", "Broken", "Shop"});
    EXPECT_EQ(frame->Universes().All().size(), 1u);  // Shop was open already
    // A link to an open file must give the same universe, or one file would be edited in two
    // places.
    std::filesystem::create_symlink(shopPath, folder.Path("Link.universe"));
    EXPECT_EQ(frame->OpenUniverse(QString::fromStdString(folder.Path("Link.universe"))), shop);
    ASSERT_EQ(answers->messages.size(), 1);
    EXPECT_TRUE(answers->messages[0].contains("Broken"));
    EXPECT_EQ(frame->Application().recentFiles.All(), std::vector<std::string>{shopPath});

    // A recent file that is gone leaves the menu.
    frame->RememberFile(QString::fromStdString(folder.Path("R&D.universe")));
    QMenu* fileMenu = frame->menuBar()->actions().front()->menu();
    // The menu renews its recent files when it is about to show, so each call emits that signal
    // first. A list from an earlier call may be out of date.
    auto recentFiles = [&] {
        Q_EMIT fileMenu->aboutToShow();
        QList<QAction*> found = fileMenu->actions();
        found.removeIf([](const QAction* action) { return !action->text().endsWith(".universe"); });
        return found;
    };
    ASSERT_EQ(recentFiles().size(), 2);
    // A single ampersand would mark a mnemonic, so the one in the name is doubled.
    EXPECT_TRUE(recentFiles().front()->text().endsWith("R&&D.universe"));
    // The file doesn't exist, so trying to open it takes it off the list: two entries become one.
    recentFiles().front()->trigger();
    EXPECT_EQ(recentFiles().size(), 1);
    // This path has 814 characters. The menu shortens it but keeps its end, and the status tip
    // shows it whole.
    QString deep = QString("/reports").repeated(100) + "/deep.universe";
    frame->Application().recentFiles.Add(deep.toStdString());
    QAction& deepest = *recentFiles().front();
    EXPECT_TRUE(deepest.text().endsWith("/deep.universe"));
    EXPECT_EQ(deepest.statusTip(), deep);
    EXPECT_LT(QFontMetrics(frame->font()).horizontalAdvance(deepest.text()), frame->screen()->size().width());
}

TEST_F(ProgramTest, ChangesOfAProgramThatWasBrokenOffComeBack) {
    frame->Execute(newClass);
    std::string changed = Text();
    BreakOffAndStartProgram();

    frame->Universes().RecoverUniverses();
    // Recovery has opened the shop already, so the command line must find it there instead of
    // opening the file a second time.
    frame->OpenCommandLine({QString::fromStdString(shopPath)});
    EXPECT_EQ(frame->Universes().All().size(), 1u);
    shop = frame->ActiveUniverse();
    ASSERT_TRUE(shop);
    EXPECT_EQ(Text(), changed);
    EXPECT_EQ(Document().Path(), shopPath);
    // The change is in the copy but not yet in the file. Saving brings them together, and the copy
    // can go.
    EXPECT_TRUE(Document().IsModified());
    frame->Execute(save);
    EXPECT_TRUE(findLostUniverses().empty());

    frame->Execute(newClass);
    frame->Universes().KeepRecoveryCopies();
    // Here the user gives the changes up on closing, so the copy just written must not come back
    // at the next start.
    answers->saveAnswer = SaveAnswer::discard;
    frame->close();
    StartProgram();
    EXPECT_TRUE(findLostUniverses().empty());
}

TEST_F(ProgramTest, ANewUniverseTakesItsDatabaseAlongToOtherFolders) {
    const std::string whole = "DRIVER=SQLite3;DATABASE=" + folder.Path("shop.db");
    // Makes shop the new universe, so that Document and the commands that follow mean this one.
    auto connectNewOne = [&](const std::string& text) {
        shop = &frame->NewUniverse();
        Document().Run("Connect", [&](reporting::Universe& universe) {
            universe.ModifyDefinition(
                [&](reporting::UniverseDefinition& definition) { definition.connectionText = text; });
        });
    };
    connectNewOne(whole);
    frame->Execute(newClass);
    frame->Universes().KeepRecoveryCopies();
    std::filesystem::create_directory("sales");
    // The three saves follow each other with one document. Beside the database its path shrinks to
    // shop.db, in the folder sales it is written out in full, and back beside it the path shrinks
    // again.
    for (const auto& [file, text] : std::initializer_list<std::pair<const char*, std::string>>{
             {"Beside.universe", "DRIVER=SQLite3;DATABASE=shop.db"},
             {"sales/Else.universe", whole},
             {"Again.universe", "DRIVER=SQLite3;DATABASE=shop.db"}}) {
        answers->files = {QString::fromStdString(folder.Path(file))};
        frame->Execute(saveAs);
        EXPECT_EQ(Document().Universe().Definition().connectionText, text) << file;
        // Undo takes back the new class, not the adapted connection, which has to stay right for
        // the file's place. Redo then returns to the saved state.
        frame->Execute(undo);
        EXPECT_EQ(Document().Universe().Definition().connectionText, text) << file;
        frame->Execute(redo);
        EXPECT_FALSE(Document().IsModified()) << file;
    }
}

TEST_F(ProgramTest, UniversesAreMovedTogetherWithTheirDatabase) {
    const std::string text = "DRIVER=SQLite3;DATABASE=", whole = text + folder.Path("work/any.db");
    std::filesystem::create_directory("work");
    folder.Write("work/any.db", "");
    // Reads the file itself, as the open document could hold another text than the one that was
    // written.
    auto connectionOf = [](const std::string& path) {
        return reporting::UniverseFile(path).Universe().Definition().connectionText;
    };
    auto connectTo = [&](reporting::Universe& universe) {
        universe.ModifyDefinition(
            [&](reporting::UniverseDefinition& definition) { definition.connectionText = whole; });
        return true;
    };
    const std::string path = folder.Path("work/Any.universe"), moved = folder.Path("moved/Any.universe");
    {
        reporting::UniverseFile file;
        connectTo(file.Universe());
        file.Save(path);
    }
    UniverseDocument document(path);
    // Only the view changes, so this save must leave the full path in the file. It is shortened
    // only after the universe has been connected anew below.
    document.SetView(1, "changed");
    document.Save(path);
    EXPECT_EQ(connectionOf(path), whole) << "it may be copied elsewhere alone";

    // The connection is emptied and saved first, so that setting the same text again is a real
    // change.
    document.Run("Disconnect", [](reporting::Universe& universe) {
        universe.ModifyDefinition(
            [](reporting::UniverseDefinition& definition) { definition.connectionText = ""; });
    });
    document.Save(path);
    document.Run("Connect", connectTo);
    document.Save(path);
    EXPECT_EQ(connectionOf(path), text + "any.db");

    // The folder moves while the document is open. The database moves along, so the short path is
    // still right at the new place.
    std::filesystem::rename("work", "moved");
    document.Save(moved);
    EXPECT_EQ(connectionOf(moved), text + "any.db");
}

TEST_F(ProgramTest, TellsThatThereIsNoRoomForRecoveryCopies) {
    frame->Execute(newClass);
    {
        // Files can't grow past 1000 bytes until the block ends, too few for a copy of the shop.
        // The user has to learn of it from the status bar.
        const FileSizeLimit full(1000);
        frame->Universes().KeepRecoveryCopies();
    }
    EXPECT_TRUE(StatusText().startsWith("No recovery copy is kept")) << StatusText().toStdString();
    BreakOffAndStartProgram();
    EXPECT_EQ(findLostUniverses().size(), 1u) << "there was room again";
}

TEST_F(ProgramTest, SavingAsksBeforeLostChangesReplaceNewerOnes) {
    frame->Execute(newClass);
    BreakOffAndStartProgram();
    // This stands for another program that writes the file after the break. It has to happen
    // before the recovery, so that the recovered changes meet a file newer than the one they began
    // with.
    UniverseDocument(shopPath).Save(shopPath);
    frame->Universes().RecoverUniverses();
    const std::string others = folder.Read("Shop.universe");
    // Refusing must leave the file as the other program wrote it; agreeing further down replaces
    // it.
    answers->confirms = false;
    frame->Execute(save);
    EXPECT_TRUE(answers->questions.back().startsWith("Another program has changed"));
    EXPECT_EQ(folder.Read("Shop.universe"), others);
    answers->confirms = true;
    frame->Execute(save);
    EXPECT_NE(folder.Read("Shop.universe"), others);
}

TEST_F(ProgramTest, LostChangesFindTheirDatabaseWithoutTheirFile) {
    frame->Execute(newClass);
    BreakOffAndStartProgram();
    // Without the shop's file, nothing beside the copy tells where a short database path begins,
    // so the recovered connection has to name the folder in full.
    std::filesystem::remove(shopPath);
    frame->Universes().RecoverUniverses();
    shop = frame->ActiveUniverse();
    ASSERT_TRUE(shop);
    const std::string& connection = Document().Universe().Definition().connectionText;
    EXPECT_NE(connection.find(folder.Path("shop.db")), connection.npos) << connection;
    EXPECT_TRUE(Document().IsModified());
}

TEST_F(ProgramTest, RecoveredTablesStandWhereTheyWere) {
    frame->Execute(showStructure);
    Document().Run("Alias", [](reporting::Universe& universe) {
        return universe.Tables().Add({.name = "home", .aliasOf = universe.FindTable("country")->Id()}).Id() !=
               0;
    });
    // Looks the alias up anew on each call, so it also works on the recovered universe once shop
    // is set.
    auto place = [this] { return (*Document().Universe().FindTable("home"))->place; };
    const std::optional<reporting::GridPoint> before = place();
    // Without a place to begin with, the comparison at the end would hold for two empty values.
    ASSERT_TRUE(before);
    BreakOffAndStartProgram();
    frame->Universes().RecoverUniverses();
    shop = frame->ActiveUniverse();
    ASSERT_TRUE(shop);
    EXPECT_EQ(place(), before);
}

TEST_F(ProgramTest, AUniverseThatWasNeverSavedIsRecoveredWithItsDrawing) {
    frame->NewUniverse();
    frame->Execute(newClass);
    // The new class is copied here already. The drawing opened next is no change to the universe,
    // so the second round of copies, on breaking off, has to take it in all the same.
    frame->Universes().KeepRecoveryCopies();
    frame->Execute(showStructure);  // which is no change that would be copied
    BreakOffAndStartProgram();
    frame->Universes().RecoverUniverses();
    ASSERT_TRUE(frame->ActiveUniverse());
    EXPECT_TRUE(frame->ActiveUniverse()->Structure());
}

TEST_F(ProgramTest, EachChangeIsCopiedWithinSeconds) {
    // Counts the classes in the first copy found, or gives 0 while there is none. A copy can be
    // read like any universe file.
    auto classesInCopy = [this] {
        const auto copies = folder.Path("data/plinth/recovery");
        if (!std::filesystem::exists(copies)) return std::size_t(0);
        for (const auto& file : std::filesystem::directory_iterator(copies))
            if (file.path().extension() == ".copy")
                return reporting::UniverseFile(file.path()).Universe().Classes().Count();
        return std::size_t(0);
    };
    // The second round shows that copying goes on after the first copy. Waiting runs the event
    // loop, without which no timer of the program would fire.
    for (int change = 0; change < 2; change++) {
        frame->Execute(newClass);
        const std::size_t classes = Document().Universe().Classes().Count();
        EXPECT_TRUE(QTest::qWaitFor([&] { return classesInCopy() == classes; }, 20'000)) << change;
    }
}

TEST_F(ProgramTest, AnUnchangedUniverseFollowsItsFile) {
    frame->Execute(showStructure);
    const std::string before = Text();
    // A second document on the same path plays the other program. The check for changed files is
    // then called directly instead of being waited for.
    const auto changeByOthers = [this](const char* name) {
        UniverseDocument theirs(shopPath);
        theirs.Run("New", [&](reporting::Universe& universe) {
            return universe.AddClass({.name = name}).Id() != 0 &&
                   universe.Tables().Add({.name = name}).Id() != 0;
        });
        theirs.Save(shopPath);
        frame->Universes().ReloadChangedFiles();
    };
    changeByOthers("Theirs");
    EXPECT_TRUE(Document().Universe().Classes().FindByName("Theirs"));
    const reporting::Table* added = Document().Universe().FindTable("Theirs");
    // The reload must reach the open drawing too, not just the universe behind it.
    EXPECT_TRUE(added && shop->Structure()->Canvas().Drawing().FindTable(added->Id()));
    EXPECT_FALSE(Document().IsModified());
    // The reload is a step that can be undone. Afterwards the universe differs from its file again
    // and so counts as modified.
    frame->Execute(undo);
    EXPECT_EQ(Text(), before);
    EXPECT_TRUE(Document().IsModified());
    const std::string theirs = folder.Read("Shop.universe");
    // After the undo the universe has changes of its own, so the file's new state is announced but
    // not loaded.
    changeByOthers("More");
    EXPECT_EQ(Text(), before) << "it has changes of its own";
    EXPECT_TRUE(StatusText().contains("Save asks")) << StatusText().toStdString();
    answers->confirms = false;
    EXPECT_FALSE(shop->Save());
}

TEST_F(ProgramTest, PastingAsksNoDatabase) {
    Tree().Select(Class("Geography"));
    frame->Execute(copy);
    UniverseDocument& other = frame->NewUniverse().Document();
    other.Run("Connect", [](reporting::Universe& universe) {
        universe.ModifyDefinition([](reporting::UniverseDefinition& definition) {
            // Reaching this database would need a driver and a password, so an attempt to connect
            // could show up as a question.
            definition.connectionText = "DRIVER=Of another product;UID=eve;SERVER=bank";
        });
    });
    frame->Execute(paste);
    // Work that the paste has put off gets its turn here, before the questions are checked.
    QCoreApplication::processEvents();
    EXPECT_GT(other.Universe().Tables().Count(), 0u);
    EXPECT_EQ(answers->questions, QStringList());
}

TEST_F(ProgramTest, UniversesShareTheFrameAndTheClipboard) {
    Tree().Select(Class("Geography"));
    frame->Execute(copy);
    UniverseWindows& other = frame->NewUniverse();
    frame->Execute(paste);
    EXPECT_TRUE(other.Document().Universe().FindObject("Geography", "Country"));
    EXPECT_EQ(other.Document().UndoName(), "Paste");

    frame->Execute(tileHorizontally);
    QRect first = shop->Windows().front()->geometry();
    // The first and last windows of the other universe are united, so that what is compared is the
    // room each universe takes up.
    QRect second = other.Windows().front()->geometry() | other.Windows().back()->geometry();
    EXPECT_EQ(first.size(), second.size());
    EXPECT_FALSE(first.intersects(second));
    // The windows of a universe stay together, however they lay.
    frame->Execute(showStructure);
    // Showing the two universes in turn mixes their windows in the stacking order, which gives
    // cascade something to put together.
    shop->Show();
    frame->Execute(showStructure);
    other.Show();
    frame->Execute(cascade);
    EXPECT_GT(other.Windows().front()->y(), shop->Windows().front()->y());
    QList<QMdiSubWindow*> fromFront = shop->Windows()[0]->mdiArea()->subWindowList(QMdiArea::StackingOrder);
    // Qt lists the stacking order from the bottom up. Reversed, it begins with the front window,
    // and the first two must be those of the universe shown last.
    std::ranges::reverse(fromFront);
    EXPECT_TRUE(std::ranges::equal(fromFront.mid(0, 2), other.Windows()));
}

TEST_F(ProgramTest, ASavedUniverseOpensWhereItsWindowWas) {
    shop->Windows().front()->setGeometry(40, 30, 300, 200);
    // The new class gives the save a change to write besides the window's place.
    frame->Execute(newClass);
    frame->Execute(save);
    frame->Execute(closeUniverse);
    shop = frame->OpenUniverse(QString::fromStdString(shopPath));
    EXPECT_EQ(shop->Windows().front()->geometry(), QRect(40, 30, 300, 200));
    // Putting the window back in its place must not count as a change.
    EXPECT_FALSE(Document().IsModified());

    shop->Windows().front()->showMinimized();
    frame->Execute(save);
    frame->Execute(closeUniverse);
    shop = frame->OpenUniverse(QString::fromStdString(shopPath));
    EXPECT_TRUE(shop->Windows().front()->isMinimized());
    // Opening a universe that is open already brings its minimized window back, at the size it had
    // before it was minimized.
    frame->OpenUniverse(QString::fromStdString(shopPath));
    EXPECT_EQ(shop->Windows().front()->geometry(), QRect(40, 30, 300, 200));
}

TEST_F(ProgramTest, WindowsKeepTheirShareWhenTheUniverseOpensInALargerFrame) {
    frame->resize(800, 600);
    QCoreApplication::processEvents();
    const QMdiArea& area = *shop->Windows().front()->mdiArea();
    // The window gets a quarter of the area's width. In an area 800 wide that is 200, and after
    // growing to 1200 it should be 300; rounding may cost one pixel.
    shop->Windows().front()->setGeometry(0, 0, area.viewport()->width() / 4, area.viewport()->height());
    frame->Execute(save);
    frame->Execute(closeUniverse);
    frame->resize(1200, 900);
    QCoreApplication::processEvents();
    shop = frame->OpenUniverse(QString::fromStdString(shopPath));
    const QRect place = shop->Windows().front()->geometry();
    EXPECT_NEAR(place.width(), area.viewport()->width() / 4, 1);
    EXPECT_NEAR(place.height(), area.viewport()->height(), 1);
}

TEST_F(ProgramTest, ProgressCountsWithinItsRange) {
    reporting::Progress& progress = frame->Application().progress;
    // A step before Begin must neither fail nor start anything.
    progress.Step();
    EXPECT_FALSE(progress.IsRunning());
    progress.Begin("Counting rows", 0, 10);
    progress.Step();
    progress.Step();
    EXPECT_EQ(progress.Position(), 2);
    // Two steps from 0 have led to 2. A step to 20 lies beyond the range and is cut to its end,
    // 10.
    progress.StepTo(20);
    EXPECT_EQ(progress.Position(), 10);
    EXPECT_EQ(frame->findChild<QProgressBar*>()->value(), 10);
    progress.End();
    EXPECT_FALSE(frame->findChild<QProgressBar*>()->isVisible());
}

TEST_F(ProgramTest, MenusHaveEachMnemonicOnce) {
    // Menu texts can depend on what is selected, so this runs once for a class and once for a
    // join. A text from the command's state replaces the one in the table.
    auto look = [this](const char* selected) {
        SCOPED_TRACE(selected);
        for (const DesignerMenu& menu : designerMenus()) {
            std::set<QKeySequence> found;
            for (DesignerCommand command : menu.commands) {
                for (const DesignerCommandText& text : designerCommandTexts()) {
                    if (text.command != command) continue;
                    std::string own = frame->StateOf(command).menuText;
                    QString shown = own.empty() ? text.menu : QString::fromStdString(own);
                    // Inserting fails for a key that the menu has already. Texts without a
                    // mnemonic all give the same empty key, so a menu may have one of them at
                    // most.
                    EXPECT_TRUE(found.insert(QKeySequence::mnemonic(shown)).second) << shown.toStdString();
                }
            }
        }
    };
    look("a class");
    frame->Execute(showStructure);
    Document().Select({{reporting::ElementKind::join, Document().Universe().Joins()[0].Id()}});
    look("a join");
}

TEST_F(ProgramTest, OpensInsideOfASmallerScreen) {
    QRect room = frame->screen()->availableGeometry();
    // The first place begins in the middle of the screen and runs out of it to the right and
    // below. The second begins in its corner but is twice as large each way.
    for (QRect former : {QRect(room.center(), room.size()), QRect(room.topLeft(), 2 * room.size())}) {
        frame->setGeometry(former);
        // Closing comes first, as a usual end after which the next start can take up the former
        // place.
        frame->close();
        StartProgram();
        EXPECT_TRUE(room.contains(frame->geometry()));
    }
}

TEST_F(ProgramTest, TheStartWritesWhatAFaultReportNeeds) {
    frame->Application().StartModules();
    // The fixture has pointed the data folder at the temporary one, so this log comes from this
    // test alone.
    std::string log = folder.Read("data/plinth/plinth.log");
    for (const char* part : {"plinth 5.", "Qt 6.", "unixODBC 2.", "SQLite3"})
        EXPECT_NE(log.find(part), log.npos) << log;
}

TEST_F(ProgramTest, PicturesAreTakenWithoutTheDatabaseToo) {
    // The program runs as a process of its own and inherits the environment with the temporary
    // folders.
    QProcess program;
    program.start(
        QCoreApplication::applicationDirPath() + "/plinth",
        {"--pictures", QString::fromStdString(folder.Path("pictures")), QString::fromStdString(shopPath)});
    // A question would wait for a user who isn't there, and the two minutes would run out.
    EXPECT_TRUE(program.waitForFinished(120'000));  // it asks nobody
    EXPECT_EQ(program.exitCode(), 0);
    // Only the universe was copied to the folder, not its database. That is reported, yet the
    // pictures are made and the program ends with 0.
    EXPECT_TRUE(program.readAllStandardError().contains("There is no database file"));
    EXPECT_TRUE(std::filesystem::exists(folder.Path("pictures/drawing-direct.png")));
    EXPECT_FALSE(std::filesystem::exists(folder.Path("data/plinth/plinth.log")));  // the user's folder
}

TEST_F(ProgramTest, TheAgentMakesAndDestroysDocuments) {
    reporting::AgentMessage first{.module = "UNVDESIGNER", .kind = reporting::MessageKind::create};
    // Copied before either is sent, so both messages start alike and the results must come from
    // the agent.
    reporting::AgentMessage second = first;
    EXPECT_TRUE(frame->Application().modules.Send(first) && frame->Application().modules.Send(second));
    EXPECT_NE(first.result, second.result);
    for (reporting::AgentMessage* message : {&first, &second}) {
        message->kind = reporting::MessageKind::destroy;
        EXPECT_TRUE(answerDesignerMessage(*message));
        EXPECT_EQ(message->result, nullptr);
        // The first destroy has set the result to null, and destroying null counts as done.
        EXPECT_TRUE(answerDesignerMessage(*message));  // there is nothing left to destroy
    }
    // A kind the agent doesn't handle is answered with false rather than an exception.
    first.kind = reporting::MessageKind(3);
    EXPECT_FALSE(answerDesignerMessage(first));
    // A module whose start returns false makes StartModules throw. It is added last because it
    // stays in the list from here on.
    frame->Application().modules.Add("hollet", {}, [](const reporting::ComponentContext&) { return false; });
    EXPECT_THROW(frame->Application().StartModules(), std::runtime_error);
}
