#include <QDialog>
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
        frame->Universes().KeepRecoveryCopies();
        using enum std::filesystem::perms;
        const std::filesystem::path copies = folder.Path("data/plinth/recovery");
        EXPECT_EQ(std::filesystem::status(copies).permissions(), owner_all);
        for (const auto& file : std::filesystem::directory_iterator(copies)) {
            if (file.path().extension() == ".universe") {
                EXPECT_EQ(file.status().permissions(), owner_read | owner_write);
            }
        }
        StartProgram();
    }

    const QString named = QString::fromStdString("Shop in " + shopPath);
};

TEST_F(ProgramTest, ACommandLineOpensWhatThereIs) {
    folder.Write("Broken.universe", "no universe");
    frame->OpenCommandLine({"missing", "Broken", "Shop"});
    EXPECT_EQ(frame->Universes().All().size(), 1u);  // Shop was open already
    std::filesystem::create_symlink(shopPath, folder.Path("Link.universe"));
    EXPECT_EQ(frame->OpenUniverse(QString::fromStdString(folder.Path("Link.universe"))), shop);
    ASSERT_EQ(answers->messages.size(), 1);
    EXPECT_TRUE(answers->messages[0].contains("Broken"));
    EXPECT_EQ(frame->Application().recentFiles.All(), std::vector<std::string>{shopPath});

    // A recent file that is gone leaves the menu.
    frame->RememberFile(QString::fromStdString(folder.Path("R&D.universe")));
    QMenu* fileMenu = frame->menuBar()->actions().front()->menu();
    auto recentFiles = [&] {
        Q_EMIT fileMenu->aboutToShow();
        QList<QAction*> found = fileMenu->actions();
        found.removeIf([](const QAction* action) { return !action->text().endsWith(".universe"); });
        return found;
    };
    ASSERT_EQ(recentFiles().size(), 2);
    EXPECT_TRUE(recentFiles().front()->text().endsWith("R&&D.universe"));
    recentFiles().front()->trigger();
    EXPECT_EQ(recentFiles().size(), 1);
    QString deep = QString("/reports").repeated(100) + "/deep.universe";
    frame->Application().recentFiles.Add(deep.toStdString());
    QAction& deepest = *recentFiles().front();
    EXPECT_TRUE(deepest.text().endsWith("/deep.universe"));
    EXPECT_EQ(deepest.statusTip(), deep);
    EXPECT_LT(QFontMetrics(frame->font()).horizontalAdvance(deepest.text()), frame->screen()->size().width());
}

TEST_F(ProgramTest, ChangesOfAProgramThatWasBrokenOffAreOffered) {
    frame->Execute(newClass);
    std::string changed = Text();
    BreakOffAndStartProgram();

    frame->Universes().OfferLostChanges();
    EXPECT_EQ(answers->questions, QStringList(named));
    frame->OpenCommandLine({QString::fromStdString(shopPath)});
    EXPECT_EQ(frame->Universes().All().size(), 1u);
    shop = frame->ActiveUniverse();
    ASSERT_TRUE(shop);
    EXPECT_EQ(Text(), changed);
    EXPECT_EQ(Document().Path(), shopPath);
    EXPECT_TRUE(Document().IsModified());
    frame->Execute(save);
    EXPECT_TRUE(findLostChanges().empty());

    frame->Execute(newClass);
    frame->Universes().KeepRecoveryCopies();
    answers->saveAnswer = SaveAnswer::discard;
    frame->close();
    StartProgram();
    EXPECT_TRUE(findLostChanges().empty());
}

TEST_F(ProgramTest, ANameThatIsBeingTypedIsRecovered) {
    Tree().Select(Class("Geography"));
    frame->Execute(renameItem);
    auto* field = qobject_cast<QLineEdit*>(QApplication::focusWidget());
    ASSERT_TRUE(field);
    field->selectAll();
    QTest::keyClicks(field, "Places");
    BreakOffAndStartProgram();
    frame->Universes().OfferLostChanges();
    shop = frame->ActiveUniverse();
    ASSERT_TRUE(shop);
    EXPECT_TRUE(Document().Universe().Classes().FindByName("Places"));
}

TEST_F(ProgramTest, DiscardedChangesStayForSomeDays) {
    frame->Execute(newClass);
    const std::size_t classes = Document().Universe().Classes().Count();
    BreakOffAndStartProgram();
    answers->recoveryAnswer = RecoveryAnswer::discard;
    frame->Universes().OfferLostChanges();
    EXPECT_TRUE(findLostChanges().empty());
    auto kept = [this] {
        return std::filesystem::directory_iterator(folder.Path("data/plinth/discarded"))->path();
    };
    shop = frame->OpenUniverse(QString::fromStdString(kept()));
    ASSERT_TRUE(shop);
    EXPECT_EQ(Document().Universe().Classes().Count(), classes);

    std::filesystem::remove(kept());
    answers->saveAnswer = SaveAnswer::discard;
    frame->Execute(newClass);
    frame->Execute(closeUniverse);
    EXPECT_EQ(reporting::UniverseFile(kept()).Universe().Classes().Count(), classes + 1);
}

TEST_F(ProgramTest, ANewUniverseTakesItsDatabaseAlongToOtherFolders) {
    const std::string whole = "DRIVER=SQLite3;DATABASE=" + folder.Path("shop.db");
    auto connectNewOne = [&](const std::string& text) {
        shop = &frame->NewUniverse();
        Document().Run("Connect", [&](reporting::Universe& universe) {
            universe.ModifyDefinition(
                [&](reporting::UniverseDefinition& definition) { definition.connectionText = text; });
            return true;
        });
    };
    const std::filesystem::path discarded = folder.Path("data/plinth/discarded");
    connectNewOne("DRIVER=SQLite3;DATABASE=shop.db");
    answers->saveAnswer = SaveAnswer::discard;
    frame->Execute(closeUniverse);
    const auto kept = std::filesystem::directory_iterator(discarded)->path();
    EXPECT_EQ(reporting::UniverseFile(kept).Universe().Definition().connectionText, whole);
    std::filesystem::remove(kept);

    connectNewOne(whole);
    frame->Execute(newClass);
    frame->Universes().KeepRecoveryCopies();
    std::filesystem::create_directory("sales");
    for (const auto& [file, text] : std::initializer_list<std::pair<const char*, std::string>>{
             {"Beside.universe", "DRIVER=SQLite3;DATABASE=shop.db"},
             {"sales/Else.universe", whole},
             {"Again.universe", "DRIVER=SQLite3;DATABASE=shop.db"}}) {
        answers->files = {QString::fromStdString(folder.Path(file))};
        frame->Execute(saveAs);
        EXPECT_EQ(Document().Universe().Definition().connectionText, text) << file;
        frame->Execute(undo);
        EXPECT_EQ(Document().Universe().Definition().connectionText, text) << file;
        frame->Execute(redo);
        EXPECT_FALSE(Document().IsModified()) << file;
    }
    frame->Execute(closeUniverse);
    EXPECT_TRUE(std::filesystem::is_empty(discarded)) << "another name of the same database is no loss";
}

TEST_F(ProgramTest, UniversesAreMovedTogetherWithTheirDatabase) {
    const std::string text = "DRIVER=SQLite3;DATABASE=", whole = text + folder.Path("work/any.db");
    std::filesystem::create_directory("work");
    folder.Write("work/any.db", "");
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
    document.SetView(1, "changed");
    document.Save(path);
    EXPECT_EQ(connectionOf(path), whole) << "it may be copied elsewhere alone";

    document.Run("Disconnect", [](reporting::Universe& universe) {
        universe.ModifyDefinition(
            [](reporting::UniverseDefinition& definition) { definition.connectionText = ""; });
        return true;
    });
    document.Save(path);
    document.Run("Connect", connectTo);
    document.Save(path);
    EXPECT_EQ(connectionOf(path), text + "any.db");

    std::filesystem::rename("work", "moved");
    document.Save(moved);
    EXPECT_EQ(connectionOf(moved), text + "any.db");
}

TEST_F(ProgramTest, TellsAsLongAsThereIsNoRoomForRecoveryCopies) {
    const auto* warning = frame->findChild<QLabel*>("warning");
    frame->Execute(newClass);
    {
        const FileSizeLimit full(1000);
        EXPECT_FALSE(frame->Universes().KeepRecoveryCopies());
    }
    frame->ShowStatus("Something else");
    EXPECT_TRUE(warning->isVisible());
    EXPECT_TRUE(warning->text().startsWith("The disk is full")) << warning->text().toStdString();
    EXPECT_TRUE(warning->text().contains("Shop"));
    EXPECT_TRUE(frame->Universes().KeepRecoveryCopies());
    EXPECT_FALSE(warning->isVisible());
}

// Undo is gone with the windows, or with the program.
TEST_F(ProgramTest, WhatWasDeletedAndSavedStaysForSomeDays) {
    const std::size_t classes = Document().Universe().Classes().Count();
    auto formerFiles = [this] {
        std::vector<QString> paths;
        std::error_code noFolder;
        for (const auto& file :
             std::filesystem::directory_iterator(folder.Path("data/plinth/discarded"), noFolder))
            paths.push_back(QString::fromStdString(file.path()));
        return paths;
    };
    frame->Execute(newClass);
    frame->Execute(save);
    EXPECT_TRUE(formerFiles().empty()) << "the file has all that it had";
    for (const char* name : {"Geography", "Products"}) {
        Tree().Select(Class(name));
        frame->Execute(clear);
        frame->Execute(save);
    }
    ASSERT_EQ(formerFiles().size(), 1u) << "it has both";
    answers->files = {formerFiles().front()};
    frame->Execute(openFormer);
    shop = frame->ActiveUniverse();
    EXPECT_EQ(Document().Universe().Classes().Count(), classes + 1);
    EXPECT_FALSE(Document().IsModified());
    EXPECT_TRUE(shop->Structure()) << "the drawing of another one would be taken for its own";
    EXPECT_TRUE(shop->Windows().front()->windowTitle().startsWith("Shop[*] (former version of 2"));
    EXPECT_EQ(shop->FolderOfFile().toStdString(), std::filesystem::path(shopPath).parent_path());
    answers->files = {QString::fromStdString(folder.Path("Again.universe"))};
    frame->Execute(save);
    EXPECT_EQ(Document().Path(), folder.Path("Again.universe")) << "the former one goes within days";
}

TEST_F(ProgramTest, WhatWasDeletedBeforeItWasSavedStaysForSomeDays) {
    frame->Execute(newClass);
    frame->Universes().KeepRecoveryCopies();
    const std::size_t classes = Document().Universe().Classes().Count();
    frame->Execute(selectAll);
    frame->Execute(clear);
    ASSERT_LT(Document().Universe().Classes().Count(), classes);
    frame->Universes().KeepRecoveryCopies();
    const auto kept = std::filesystem::directory_iterator(folder.Path("data/plinth/discarded"))->path();
    EXPECT_EQ(reporting::UniverseFile(kept).Universe().Classes().Count(), classes);
}

TEST_F(ProgramTest, EachTypedTextThatIsGoneStaysForSomeDays) {
    const std::filesystem::path discarded = folder.Path("data/plinth/discarded"),
                                original = folder.Path("first");
    std::filesystem::copy_file(shopPath, original);
    auto objects = [this] {
        std::vector<ElementReference> six;
        for (const auto* object : Document().Universe().Objects())
            if (six.size() < 6) six.push_back({reporting::ElementKind::object, object->Id()});
        return six;
    };
    auto change = [&](std::string reporting::ObjectValues::*field, const std::string& text) {
        Document().Run("Change", [&](reporting::Universe& universe) {
            universe.Objects().Modify(objects().front().id, [&](auto& values) { values.*field = text; });
            return true;
        });
    };
    auto renameSix = [&] {
        for (int i = 0; ElementReference object : objects()) Tree().Rename(object, "N" + std::to_string(i++));
    };
    auto deleteAll = [&] {
        frame->Execute(selectAll);
        frame->Execute(clear);
        frame->Universes().KeepRecoveryCopies();
    };
    using Values = reporting::ObjectValues;
    auto loseFirst = [&] {  // the first text is kept with all that surrounds it, further ones by themselves
        change(&Values::description, "Wrnog");
        frame->Execute(undo);
        frame->Universes().KeepRecoveryCopies();
    };
    const std::vector<std::string> sixNames = {"N0", "N1", "N2", "N3", "N4", "N5"};
    struct Case {
        const char* name;
        std::function<void()> lose;
        std::vector<std::string> lost;
        std::size_t fileCount = 1;
        std::string needless{};  // this isn't kept as well
    };
    for (const Case& tried : std::vector<Case>{
             {"names undone at once, and another one typed",
              [&] {
                  renameSix();
                  for (int i = 0; i < 6; i++) frame->Execute(undo);
                  Tree().Rename(objects().front(), "Other");
              },
              sixNames},
             {"names undone slowly",
              [&] {
                  renameSix();
                  for (int i = 0; i < 6; i++) {
                      frame->Universes().KeepRecoveryCopies();
                      frame->Execute(undo);
                  }
              },
              sixNames},
             {"numbers undone",
              [&] {
                  change(&Values::where, "region.region_id IN (11, 12, 13)");
                  change(&Values::where, "region.region_id IN (21, 22, 23)");
                  frame->Execute(undo);
                  frame->Execute(undo);
              },
              {"(11, 12, 13)", "(21, 22, 23)"}},
             {"a formula written over and saved",
              [&] {
                  change(&Values::select, "sum(stay.price*stay.nights)");
                  frame->Execute(save);
                  change(&Values::select, "1");
                  frame->Execute(save);
              },
              {"sum(stay.price*stay.nights)"}},
             {"new names deleted with all the rest",
              [&] {
                  deleteAll();
                  frame->Execute(undo);
                  renameSix();
                  deleteAll();
              },
              sixNames, 2},
             {"choices made before all was deleted once more",
              [&] {
                  deleteAll();
                  frame->Execute(undo);
                  Document().Run("Change", [&](reporting::Universe& universe) {
                      universe.Objects().Modify(objects().front().id,
                                                [](Values& values) { values.securityLevel = 3; });
                      return true;
                  });
                  deleteAll();
                  frame->Execute(undo);  // what is deleted as it was is kept already
                  deleteAll();
              },
              {"\"securityLevel\":3"},
              2},
             {"many corrections",
              [&] {
                  for (const std::string& name : sixNames) {
                      change(&Values::description, "Wrnog " + name);
                      frame->Universes().KeepRecoveryCopies();
                      change(&Values::description, "Right");
                      frame->Universes().KeepRecoveryCopies();
                  }
              },
              {"Wrnog N0", "Wrnog N1", "Wrnog N2", "Wrnog N3", "Wrnog N4", "Wrnog N5"}},
             {"elements made and undone one by one",
              [&] {
                  for (const std::string& name : sixNames) {
                      Document().Run("New", [&](reporting::Universe& universe) {
                          universe.AddObject({.name = "New", .select = "upper(" + name + ")"},
                                             Class("Geography").id);
                          return true;
                      });
                      frame->Universes().KeepRecoveryCopies();
                      frame->Execute(undo);
                      frame->Universes().KeepRecoveryCopies();
                  }
              },
              {"upper(N0)", "upper(N1)", "upper(N2)", "upper(N3)", "upper(N4)", "upper(N5)"}},
             {"a display format, and a parameter of the connection",
              [&] {
                  loseFirst();
                  Document().Run("Change", [&](reporting::Universe& universe) {
                      universe.Objects().Modify(objects().front().id, [](Values& values) {
                          values.format.numberFormat = "0 \"EUR\"";
                      });
                      universe.ModifyDefinition([](reporting::UniverseDefinition& definition) {
                          definition.connectionParameters["END_SQL"] = "for read only";
                      });
                      return true;
                  });
                  frame->Execute(undo);
              },
              {"0 \"EUR\"", "END_SQL=for read only"}},
             {"what somebody has chosen for a context",
              [&] {
                  loseFirst();
                  reporting::ElementId context = 0;
                  Document().Run("New", [&](reporting::Universe& universe) {
                      const reporting::ElementId join = universe.Joins()[0].Id();
                      context = universe.Contexts().Add({.name = "Stays", .joins = {join}}).Id();
                      return true;
                  });
                  frame->Universes().KeepRecoveryCopies();
                  Document().Run("Delete", [&](reporting::Universe& universe) {
                      universe.Remove({{reporting::ElementKind::context, context}});
                      return true;
                  });
              },
              {"Context Stays, members: "}},
             {"a text deleted letter by letter",
              [&] {
                  loseFirst();
                  for (const char* left : {"Regions", "Region", "Regio", "Regi", ""})
                      change(&Values::description, left);
              },
              {"description: Regions"},
              1,
              "description: Regio\n"},
             {"a text written on",
              [&] {
                  change(&Values::databaseFormat, "yyyy");
                  frame->Universes().KeepRecoveryCopies();
                  change(&Values::databaseFormat, "dd.yyyy");
              },
              {},
              0},
         }) {
        SCOPED_TRACE(tried.name);
        tried.lose();
        frame->Universes().KeepRecoveryCopies();
        std::string kept;
        std::size_t fileCount = 0;
        std::error_code noFolder;
        for (const auto& file : std::filesystem::directory_iterator(discarded, noFolder)) {
            const reporting::UniverseFile former(file.path());
            kept += reporting::describeUniverse(former.Universe()) + former.Universe().Definition().comments;
            fileCount++;
        }
        EXPECT_EQ(fileCount, tried.fileCount);
        for (const std::string& text : tried.lost) EXPECT_NE(kept.find(text), kept.npos) << text;
        EXPECT_TRUE(tried.needless.empty() || kept.find(tried.needless) == kept.npos) << kept;

        answers->saveAnswer = SaveAnswer::discard;
        frame->Execute(closeUniverse);
        std::filesystem::remove_all(discarded);
        std::filesystem::copy_file(original, shopPath, std::filesystem::copy_options::overwrite_existing);
        shop = frame->OpenUniverse(QString::fromStdString(shopPath));
        ASSERT_TRUE(shop);
    }
}

TEST_F(ProgramTest, AUniverseThatWasReplacedStaysForSomeDays) {
    reporting::UniverseFile().Save(folder.Path("Other.universe"));
    answers->files = {QString::fromStdString(folder.Path("Other.universe"))};
    frame->Execute(saveAs);
    const auto kept = std::filesystem::directory_iterator(folder.Path("data/plinth/discarded"))->path();
    EXPECT_NE(kept.filename().native().find(" Other ("), std::string::npos) << kept;  // and its folder
    EXPECT_EQ(reporting::UniverseFile(kept).Universe().Classes().Count(), 0u);
}

TEST_F(ProgramTest, TextsTypedInAnyDialogAreShownAgain) {
    const std::filesystem::path copies = folder.Path("data/plinth/recovery"), kept = folder.Path("kept");
    auto typedCopy = [&] {
        std::error_code noFolder;
        for (const auto& file : std::filesystem::directory_iterator(copies, noFolder))
            if (file.path().extension() == ".typed") return file.path();
        return std::filesystem::path();
    };
    {
        reporting::ConnectionList connections;
        reporting::ConnectionDialog dialog(nullptr, connections);
        dialog.show();
        findControl<QLineEdit>(dialog, "attributes").insert("ENCODING=UTF8");
        findControl<QLineEdit>(dialog, "password").insert("secret");
        ASSERT_TRUE(QTest::qWaitFor([&] { return !typedCopy().empty(); }, 20'000));
        std::filesystem::copy_file(typedCopy(), kept);
    }
    EXPECT_TRUE(typedCopy().empty());
    std::filesystem::rename(kept, copies / "lost.typed");  // as by a program that was killed
    frame->Universes().OfferLostChanges();
    ASSERT_EQ(answers->results.size(), 1);
    EXPECT_TRUE(answers->results.front().contains("ENCODING=UTF8")) << answers->results.front().toStdString();
    EXPECT_FALSE(answers->results.front().contains("secret"));
    EXPECT_TRUE(typedCopy().empty());
}

TEST_F(ProgramTest, LostChangesTellWhenTheirFileHasNewerOnes) {
    frame->Execute(newClass);
    BreakOffAndStartProgram();
    UniverseDocument(shopPath).Save(shopPath);
    frame->Universes().OfferLostChanges();
    EXPECT_EQ(answers->questions, QStringList(named + ", which has changed"));
    const std::string others = folder.Read("Shop.universe");
    answers->confirms = false;
    frame->Execute(save);
    EXPECT_TRUE(answers->questions.back().startsWith("Another program has changed"));
    EXPECT_EQ(folder.Read("Shop.universe"), others);
    frame->Execute(undo);
    EXPECT_FALSE(frame->ActiveUniverse()->Document().IsModified());
    frame->Execute(newClass);
    frame->Execute(save);  // over what stood there when the changes were recovered
    EXPECT_EQ(answers->questions.size(), 2);
    EXPECT_NE(folder.Read("Shop.universe"), others);
}

TEST_F(ProgramTest, LostChangesFindTheirDatabaseWithoutTheirFile) {
    frame->Execute(newClass);
    BreakOffAndStartProgram();
    std::filesystem::remove(shopPath);
    frame->Universes().OfferLostChanges();
    shop = frame->ActiveUniverse();
    ASSERT_TRUE(shop);
    const std::string& connection = Document().Universe().Definition().connectionText;
    EXPECT_NE(connection.find(folder.Path("shop.db")), connection.npos) << connection;
    EXPECT_TRUE(Document().IsModified());
    EXPECT_EQ(Document().UndoName(), "") << "there is nothing to go back to";
}

TEST_F(ProgramTest, TextsThatWereNotAppliedAreRecovered) {
    Tree().Select(Class("Geography"));
    frame->Execute(editItem);
    ItemPropertySheet* sheet = shop->Classes().Sheets().Sheet();
    ASSERT_TRUE(sheet);
    findControl<QLineEdit>(*sheet, "name").clear();
    findControl<QPlainTextEdit>(*sheet, "description").setPlainText("Where our customers live");
    Tree().Select(Object("Geography", "Region"));
    Document().formula.Type("upper(region.region_name)");
    BreakOffAndStartProgram();
    frame->Universes().OfferLostChanges();
    EXPECT_EQ(answers->questions, QStringList(named));
    shop = frame->ActiveUniverse();
    EXPECT_EQ((*Document().Universe().FindObject("Geography", "Region"))->select,
              "upper(region.region_name)");
    EXPECT_EQ((*Document().Universe().Classes().FindByName("Geography"))->description,
              "Where our customers live");
}

TEST_F(ProgramTest, RecoveredTablesStandWhereTheyWereProposed) {
    auto places = [this] { return Document().Universe().view.at(int(UniverseView::proposedPlaces)); };
    frame->Execute(showStructure);
    Document().Run("Alias", [](reporting::Universe& universe) {
        return universe.Tables().Add({.name = "home", .aliasOf = universe.FindTable("country")->Id()}).Id() !=
               0;
    });
    const std::string proposed = places();
    ASSERT_FALSE(proposed.empty());
    BreakOffAndStartProgram();
    frame->Universes().OfferLostChanges();
    shop = frame->ActiveUniverse();
    ASSERT_TRUE(shop);
    EXPECT_EQ(places(), proposed);
}

TEST_F(ProgramTest, AUniverseThatWasNeverSavedIsRecoveredWithItsDrawing) {
    frame->NewUniverse();
    frame->Execute(newClass);
    frame->Universes().KeepRecoveryCopies();
    frame->Execute(showStructure);  // which is no change that would be copied
    BreakOffAndStartProgram();
    frame->Universes().OfferLostChanges();
    ASSERT_TRUE(frame->ActiveUniverse());
    EXPECT_TRUE(frame->ActiveUniverse()->Structure());
}

TEST_F(ProgramTest, UndoLeadsFromARecoveredTextToTheOneThatWasAppliedBefore) {
    const std::string saved = Text();
    auto select = [this] { return (*Document().Universe().FindObject("Geography", "Region"))->select; };
    Tree().Select(Object("Geography", "Region"));
    Document().formula.Type("upper(region.region_name)");
    Document().formula.Accept();
    const std::string applied = Text();
    Document().formula.Type("lo");
    BreakOffAndStartProgram();
    frame->Universes().OfferLostChanges();
    shop = frame->ActiveUniverse();
    ASSERT_TRUE(shop);
    EXPECT_EQ(select(), "lo");
    frame->Execute(undo);
    EXPECT_EQ(Text(), applied);
    EXPECT_TRUE(Document().IsModified());
    frame->Execute(undo);
    EXPECT_EQ(Text(), saved);
    EXPECT_FALSE(Document().IsModified());
    frame->Execute(redo);
    frame->Execute(redo);
    EXPECT_EQ(select(), "lo");
}

TEST_F(ProgramTest, ATypedJoinIsRecovered) {
    frame->Execute(showStructure);
    auto dialog = shop->Dialogs().NewJoinDialog();
    dialog->show();
    findControl<QPlainTextEdit>(*dialog, "text").selectAll();
    findControl<QPlainTextEdit>(*dialog, "text").insertPlainText("customer.city=country.country_name");
    frame->Universes().KeepRecoveryCopies();
    dialog.reset();
    const std::vector<LostChanges> none = findLostChanges();  // the program still runs
    EXPECT_TRUE(none.empty());
    StartProgram();
    frame->Universes().OfferLostChanges();
    shop = frame->ActiveUniverse();
    ASSERT_TRUE(shop);
    EXPECT_TRUE(reporting::findJoin(Document().Universe(), "customer.city=country.country_name"));
}

TEST_F(ProgramTest, ChangedParametersAreRecovered) {
    {
        UniverseParametersSheet sheet(*shop);
        sheet.show();
        findControl<QPlainTextEdit>(sheet, "comments").insertPlainText("Ask Ann before you change it");
        findControl<QLineEdit>(sheet, "name").clear();
        frame->Universes().KeepRecoveryCopies();
    }
    StartProgram();
    frame->Universes().OfferLostChanges();
    shop = frame->ActiveUniverse();
    ASSERT_TRUE(shop);
    EXPECT_EQ(Document().Universe().Definition().comments, "Ask Ann before you change it");
}

TEST_F(ProgramTest, EachChangeIsCopiedWithinSeconds) {
    auto classesInCopy = [this] {
        const auto copies = folder.Path("data/plinth/recovery");
        if (!std::filesystem::exists(copies)) return std::size_t(0);
        for (const auto& file : std::filesystem::directory_iterator(copies))
            if (file.path().extension() == ".universe")
                return reporting::UniverseFile(file.path()).Universe().Classes().Count();
        return std::size_t(0);
    };
    for (int change = 0; change < 2; change++) {
        frame->Execute(newClass);
        const std::size_t classes = Document().Universe().Classes().Count();
        EXPECT_TRUE(QTest::qWaitFor([&] { return classesInCopy() == classes; }, 20'000)) << change;
    }
}

TEST_F(ProgramTest, AnOpenUniverseFollowsWhatALinkedOneSaves) {
    const std::string path = folder.Path("user.universe");
    UniverseDocument(shopPath).Save(path);
    UniverseWindows& user = *frame->OpenUniverse(QString::fromStdString(path));
    user.Document().Link(shopPath);
    frame->Execute(save);
    ElementReference geography = Class("Geography");
    Tree().Rename(geography, "Places");
    shop->Show();
    frame->Execute(save);
    const reporting::Universe& universe = user.Document().Universe();
    EXPECT_TRUE(QTest::qWaitFor([&] { return universe.Classes().FindByName("Places"); }));
    EXPECT_FALSE(user.Document().IsModified());
    Tree().Rename(geography, "World");  // in the file that has replaced the first one
    frame->Execute(save);
    EXPECT_TRUE(QTest::qWaitFor([&] { return universe.Classes().FindByName("World"); }));

    // Nobody stores what is half typed here.
    FormulaText& formula = user.Document().formula;
    user.Show();
    user.Classes().Tree().Select(Object("World", "Region"));
    formula.Type("region.");
    ASSERT_TRUE(formula.IsTyped());
    Tree().Rename(geography, "Earth");
    EXPECT_TRUE(shop->Save());
    QTest::qWait(500);
    EXPECT_TRUE(formula.IsTyped());
    formula.Cancel();
    EXPECT_TRUE(QTest::qWaitFor([&] { return universe.Classes().FindByName("Earth"); }, 20'000));

    // Nor does anything go that a dialog lists.
    {
        QDialog dialog;
        dialog.setModal(true);
        dialog.show();
        Tree().Rename(geography, "Globe");
        EXPECT_TRUE(shop->Save());
        QTest::qWait(500);
        EXPECT_FALSE(universe.Classes().FindByName("Globe"));
    }
    EXPECT_TRUE(QTest::qWaitFor([&] { return universe.Classes().FindByName("Globe"); }, 20'000));

    Tree().Rename(geography, "Sphere");
    const std::string next = folder.Path("next.universe");
    Document().Save(next);
    std::filesystem::remove(shopPath);
    QTest::qWait(500);
    std::filesystem::rename(next, shopPath);
    EXPECT_TRUE(QTest::qWaitFor([&] { return universe.Classes().FindByName("Sphere"); }, 20'000));
}

TEST_F(ProgramTest, TellsWhatLinkedUniversesLackUntilItIsSaved) {
    const auto* warning = frame->findChild<QLabel*>("warning");
    UniverseWindows& user = frame->NewUniverse();
    user.Document().Run("Begin", [&](reporting::Universe& universe) {
        universe.ModifyDefinition([&](reporting::UniverseDefinition& definition) {
            definition.connectionText = "DRIVER=SQLite3;DATABASE=" + folder.Path("shop.db");
        });
        universe.Tables().Add({.name = "visitor", .columns = {{.name = "id"}}});
        return true;
    });
    user.Document().Save(folder.Path("user.universe"));
    user.Document().Link(shopPath);
    user.Document().Run("New Join", [](reporting::Universe& universe) {
        universe.Joins().Add(reporting::makeJoin(universe, "visitor.id=region.region_id"));
        return true;
    });
    ASSERT_TRUE(user.Save());
    Document().Run("Delete", [](reporting::Universe& universe) {
        universe.Remove({{reporting::ElementKind::table, universe.FindTable("region")->Id()}});
        return true;
    });
    for (int i = 0; i < 2; i++) {
        ASSERT_TRUE(shop->Save());
        EXPECT_TRUE(QTest::qWaitFor([&] { return warning->isVisible(); }, 20'000));
        frame->ShowStatus("Something else");
        QTest::qWait(200);
        EXPECT_TRUE(warning->text().contains("visitor.id=region.region_id")) << warning->text().toStdString();
    }
    ASSERT_TRUE(user.Save());
    EXPECT_FALSE(warning->isVisible());
}

TEST_F(ProgramTest, PastingDoesNotWaitAgainForADatabaseThatIsSilent) {
    Tree().Select(Class("Geography"));
    frame->Execute(copy);
    UniverseDocument& other = frame->NewUniverse().Document();
    other.Run("Connect", [](reporting::Universe& universe) {
        universe.ModifyDefinition([](reporting::UniverseDefinition& definition) {
            definition.connectionText = "DRIVER=Of another product;UID=eve;SERVER=bank";
        });
        return true;
    });
    for (int i = 0; i < 2; i++) {
        frame->Execute(paste);
        QCoreApplication::processEvents();
        EXPECT_GT(other.Universe().Tables().Count(), 0u);
        frame->Execute(undo);
    }
    EXPECT_EQ(answers->questions.filter("Password for bank").size(), 1);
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
    QRect second = other.Windows().front()->geometry() | other.Windows().back()->geometry();
    EXPECT_EQ(first.size(), second.size());
    EXPECT_FALSE(first.intersects(second));
    // The windows of a universe stay together, however they lay.
    frame->Execute(showStructure);
    shop->Show();
    frame->Execute(showStructure);
    other.Show();
    frame->Execute(cascade);
    EXPECT_GT(other.Windows().front()->y(), shop->Windows().front()->y());
    QList<QMdiSubWindow*> fromFront = shop->Windows()[0]->mdiArea()->subWindowList(QMdiArea::StackingOrder);
    std::ranges::reverse(fromFront);
    EXPECT_TRUE(std::ranges::equal(fromFront.mid(0, 2), other.Windows()));
}

TEST_F(ProgramTest, ASavedUniverseOpensWhereItsWindowWas) {
    shop->Windows().front()->setGeometry(40, 30, 300, 200);
    frame->Execute(newClass);
    frame->Execute(save);
    frame->Execute(closeUniverse);
    shop = frame->OpenUniverse(QString::fromStdString(shopPath));
    EXPECT_EQ(shop->Windows().front()->geometry(), QRect(40, 30, 300, 200));
    EXPECT_FALSE(Document().IsModified());

    shop->Windows().front()->showMinimized();
    frame->Execute(save);
    frame->Execute(closeUniverse);
    shop = frame->OpenUniverse(QString::fromStdString(shopPath));
    EXPECT_TRUE(shop->Windows().front()->isMinimized());
    frame->OpenUniverse(QString::fromStdString(shopPath));
    EXPECT_EQ(shop->Windows().front()->geometry(), QRect(40, 30, 300, 200));
}

TEST_F(ProgramTest, ProgressCountsWithinItsRange) {
    reporting::Progress& progress = frame->Application().progress;
    progress.Step();
    EXPECT_FALSE(progress.IsRunning());
    progress.Begin("Counting rows", 0, 10);
    progress.Step();
    progress.Step();
    EXPECT_EQ(progress.Position(), 2);
    progress.StepTo(20);
    EXPECT_EQ(progress.Position(), 10);
    EXPECT_EQ(frame->findChild<QProgressBar*>()->value(), 10);
    progress.End();
    EXPECT_FALSE(frame->findChild<QProgressBar*>()->isVisible());
}

TEST_F(ProgramTest, MenusHaveEachMnemonicOnce) {
    auto look = [this](const char* selected) {
        SCOPED_TRACE(selected);
        for (const DesignerMenu& menu : designerMenus()) {
            std::set<QKeySequence> found;
            for (DesignerCommand command : menu.commands) {
                for (const DesignerCommandText& text : designerCommandTexts()) {
                    if (text.command != command) continue;
                    std::string own = frame->StateOf(command).menuText;
                    QString shown = own.empty() ? text.menu : QString::fromStdString(own);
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
    for (QRect former : {QRect(room.center(), room.size()), QRect(room.topLeft(), 2 * room.size())}) {
        frame->setGeometry(former);
        frame->close();
        StartProgram();
        EXPECT_TRUE(room.contains(frame->geometry()));
    }
}

TEST_F(ProgramTest, TheStartWritesWhatAFaultReportNeeds) {
    frame->Application().StartModules();
    std::string log = folder.Read("data/plinth/plinth.log");
    for (const char* part : {"plinth 5.", "Qt 6.", "unixODBC 2.", "SQLite3"})
        EXPECT_NE(log.find(part), log.npos) << log;
}

TEST_F(ProgramTest, PicturesAreTakenWithoutTheDatabaseToo) {
    QProcess program;
    program.start(
        QCoreApplication::applicationDirPath() + "/plinth",
        {"--pictures", QString::fromStdString(folder.Path("pictures")), QString::fromStdString(shopPath)});
    EXPECT_TRUE(program.waitForFinished(120'000));  // it asks nobody
    EXPECT_EQ(program.exitCode(), 0);
    EXPECT_TRUE(program.readAllStandardError().contains("There is no database file"));
    EXPECT_TRUE(std::filesystem::exists(folder.Path("pictures/drawing-direct.png")));
    EXPECT_FALSE(std::filesystem::exists(folder.Path("data/plinth/plinth.log")));  // the user's folder
}

TEST_F(ProgramTest, TheAgentMakesAndDestroysDocuments) {
    reporting::AgentMessage first{.module = "UNVDESIGNER", .kind = reporting::MessageKind::create};
    reporting::AgentMessage second = first;
    EXPECT_TRUE(frame->Application().modules.Send(first) && frame->Application().modules.Send(second));
    EXPECT_NE(first.result, second.result);
    for (reporting::AgentMessage* message : {&first, &second}) {
        message->kind = reporting::MessageKind::destroy;
        EXPECT_TRUE(answerDesignerMessage(*message));
        EXPECT_EQ(message->result, nullptr);
        EXPECT_TRUE(answerDesignerMessage(*message));  // there is nothing left to destroy
    }
    first.kind = reporting::MessageKind(3);
    EXPECT_FALSE(answerDesignerMessage(first));
    frame->Application().modules.Add("hollet", {}, [](const reporting::ComponentContext&) { return false; });
    EXPECT_THROW(frame->Application().StartModules(), std::runtime_error);
}
