/*
 * Saves universes in a temporary folder, opens them again and checks what comes back, also after
 * files were altered, cut short or written to by another process. SaveSmall lays down a file with
 * awkward contents, ChangeWithSql alters it without the help of UniverseFile, and FaultOfOpening
 * turns the outcome of opening into a value to compare. Some calls name files without a folder, so
 * the tests rely on the temporary folder being the current one. Where a child process is forked,
 * it reports through its exit code, since expectations that fail there wouldn't reach the parent.
 */
#include "reporting/files/universe_file.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <ctime>
#include <filesystem>
#include <set>

#include "platform/sqlite/sqlite_database.h"
#include "reporting/files/file_error.h"
#include "reporting/files/stored_file.h"
#include "reporting/universe/universe_text.h"
#include "temporary_folder.h"

using namespace reporting;

namespace {

class UniverseFiles : public testing::Test {
protected:
    // FileFault(0) stands for opening without an error, so no real fault may have that number. An
    // exception of another type isn't caught and fails the test.
    FileFault FaultOfOpening(const std::string& name) {
        try {
            UniverseFile file(folder.Path(name));
        } catch (const FileError& error) {
            // Whatever the fault, the message has to name the file.
            EXPECT_NE(std::string(error.what()).find(name), std::string::npos) << error.what();
            return error.Fault();
        }
        return FileFault(0);
    }

    void SaveSmall(const std::string& name) {
        UniverseFile file;
        ElementId owner = file.Universe().AddClass({.name = "Places"}).Id();
        // The quotation marks and the line break have to be escaped in the JSON of the file and
        // must come back unchanged.
        ElementId city = file.Universe().AddObject({.name = "City", .select = "a.\"b\"\n"}, owner).Id();
        file.Universe().Tables().Add({.name = "a",
                                      .columns = {{"b", ColumnType::date, ColumnKey::primary}},
                                      .incompatibleObjects = {city},
                                      .place = GridPoint{3, -4}});
        // Uses up the first number for notes, so that a later test can see that the next note gets
        // 2.
        file.Universe().Notes().Remove({file.Universe().Notes().Add({}).Id()});
        file.Universe().ModifyDefinition([](UniverseDefinition& definition) {
            // Only DSN=a may reach the file. The semicolon within {b;c} belongs to the value, so
            // cutting at each semicolon would leave c} behind. The key is also spelt in several
            // ways.
            definition.connectionText = "DSN=a;pwd={b;c};Password=d;PWD=e";
        });
        // The length is given because a string made from the literal alone would end at the zero
        // byte, after one character.
        file.Universe().view[185] = std::string("a\0b", 3);
        file.Save(folder.Path(name));
        EXPECT_FALSE(file.Universe().IsModified());
    }

    // The SQL runs on a copy, which then takes the place of the original by renaming. None of the
    // checks that UniverseFile makes on saving apply, so a test can produce contents that it would
    // not write itself.
    void ChangeWithSql(const std::string& name, const std::string& sql) {
        folder.Write("changed", "");
        platform::SqliteDatabase database;
        database.CopyFrom(folder.Path(name));
        database.Execute(sql);
        database.CopyTo(folder.Path("changed"));
        std::filesystem::rename(folder.Path("changed"), folder.Path(name));
    }

    TemporaryFolder folder;
};

}  // namespace

TEST_F(UniverseFiles, KeepAllThatAUniverseHas) {
    SaveSmall("a.universe");
    UniverseFile file(folder.Path("a.universe"));
    const Universe& universe = file.Universe();
    EXPECT_FALSE(universe.IsModified());
    EXPECT_EQ((*universe.FindObject("Places", "City"))->select, "a.\"b\"\n");
    EXPECT_EQ((*universe.FindTable("a"))->place, (GridPoint{3, -4}));
    EXPECT_EQ(universe.view.at(185).size(), 3u);
    EXPECT_EQ(universe.revision.number, 1);
    EXPECT_EQ(universe.Definition().connectionText, "DSN=a");
    EXPECT_EQ(file.Universe().Notes().Add({}).Id(), 2u);  // the number of what was deleted isn't given again
    // Taken after the note was added, so the file saved next holds the same. Comparing
    // descriptions also covers parts that no line above looks at.
    std::string text = describeUniverse(universe);
    file.Save(folder.Path("b.universe"));
    EXPECT_EQ(describeUniverse(UniverseFile(folder.Path("b.universe")).Universe()), text);
}

TEST_F(UniverseFiles, KeepTablesThatThisVersionDoesNotKnow) {
    SaveSmall("a.universe");
    // The trigger empties the table later as soon as a row of element is deleted. Saving must
    // therefore neither drop the table nor set off the trigger.
    ChangeWithSql("a.universe",
                  "CREATE TABLE later(x); INSERT INTO later VALUES(7); "
                  "CREATE TRIGGER t AFTER DELETE ON element BEGIN DELETE FROM later; END");
    UniverseFile(folder.Path("a.universe")).Save(folder.Path("a.universe"));
    platform::SqliteDatabase database;
    database.CopyFrom(folder.Path("a.universe"));
    EXPECT_EQ(database.Number("SELECT x FROM later"), 7);
}

// Scripts change universes with tools that put blanks between values and write letters as numbers.
TEST_F(UniverseFiles, ReadJsonAsOtherProgramsWriteIt) {
    SaveSmall("a.universe");
    ChangeWithSql("a.universe", R"(UPDATE element SET content=' {
        "name" : "Stra\u00dfe\t\/ \ud83d\ude00" , "later" : [ 1, { "x" : null } , [ ] ],
        "columns" : [ { "name" : "b", "key" : 2 } , { "name" : "c" } ], "place": { "x": -3 , "y": 4 }
        } ' WHERE kind='table')");
    UniverseFile file(folder.Path("a.universe"));
    const auto* table = file.Universe().FindTable("Straße\t/ 😀");
    ASSERT_NE(table, nullptr) << describeUniverse(file.Universe());
    EXPECT_EQ((*table)->columns.size(), 2u);
    EXPECT_EQ((*table)->place, (GridPoint{-3, 4}));
}

TEST_F(UniverseFiles, AreRefusedWhenTheyAreNotSound) {
    EXPECT_EQ(FaultOfOpening("a.universe"), FileFault::missing);
    mkfifo("pipe.universe", 0600);  // whose reader would wait for ever
    EXPECT_EQ(FaultOfOpening("pipe.universe"), FileFault::other);
    SaveSmall("a.universe");
    // SQLite looks for its rollback journal under this name. A pipe there must not keep the file
    // from being opened.
    mkfifo("a.universe-journal", 0600);  // as another user may have laid it
    EXPECT_EQ(FaultOfOpening("a.universe"), FileFault(0));
    std::string whole = folder.Read("a.universe");
    // The header of an SQLite file has 100 bytes, so 10 end within it. A file that lacks just its
    // last byte has to be noticed too.
    for (std::size_t length : {std::size_t(0), std::size_t(10), whole.size() / 2, whole.size() - 1}) {
        folder.Write("a.universe", whole.substr(0, length));
        EXPECT_EQ(FaultOfOpening("a.universe"), FileFault::damaged) << length;
    }
    folder.Write("a.universe", whole);
    // The shift needs the wide type, as 40 places are more than an int usually has.
    std::filesystem::resize_file("a.universe", std::uintmax_t{1} << 40);  // without taking room on the disk
    EXPECT_EQ(FaultOfOpening("a.universe"), FileFault::damaged);
    // Layout is checked as well as content. The added column would have SQLite compute a billion
    // bytes whenever it is read, so a changed layout must be noticed before the rows are. Another
    // case has a class with the same parent and subclass, which would send a walk through the tree
    // in circles. VACUUM rewrites the file but keeps its contents, so it must still open.
    struct {
        const char* sql;
        FileFault fault;
    } cases[] = {
        {"PRAGMA user_version=99", FileFault::tooNew},
        {"PRAGMA application_id=1", FileFault::damaged},
        {"DROP TABLE element", FileFault::damaged},
        {"ALTER TABLE element ADD forever AS (hex(zeroblob(1e9)))", FileFault::damaged},
        {"CREATE INDEX forever ON element(hex(id))", FileFault::damaged},
        {"UPDATE element SET content='{' WHERE kind='class'", FileFault::damaged},
        {"DELETE FROM element WHERE kind='object'", FileFault::damaged},
        {"INSERT INTO element VALUES(99, 'join', 9, '{\"optionalEnd\":3}')", FileFault::damaged},
        {"UPDATE element SET id=id+65536 WHERE kind='table'",
         FileFault::damaged},  // of a link that isn't there
        {"UPDATE element SET content='{\"name\":\"x\",\"parent\":1,\"subclasses\":[1]}' WHERE kind='class'",
         FileFault::damaged},
        {"VACUUM", FileFault(0)}};
    for (const auto& one : cases) {
        // Restores the sound file, so that each case shows the effect of its own statement alone.
        folder.Write("a.universe", whole);
        ChangeWithSql("a.universe", one.sql);
        EXPECT_EQ(FaultOfOpening("a.universe"), one.fault) << one.sql;
    }
}

TEST_F(UniverseFiles, CountNamesFromTheirOwnFolderAlsoThroughLinks) {
    std::filesystem::create_directory("own");
    UniverseFile().Save("own/Any.universe");
    std::filesystem::create_symlink("own/Any.universe", "Link.universe");
    // The folder is that of the file to which the link leads, not that of the link, and ends in a
    // slash.
    EXPECT_EQ(UniverseFile("Link.universe").Folder(), folder.Path("own/"));
}

TEST_F(UniverseFiles, StayWholeWhenTheDiskIsFull) {
    SaveSmall("a.universe");
    std::string before = folder.Read("a.universe");
    // The limit below holds for a whole process, so a child takes it on and the parent can go on
    // writing.
    pid_t child = fork();
    if (child == 0) {
        // By default this signal ends a process that writes beyond its limit. When it is ignored,
        // the write fails with an error that Save can report.
        std::signal(SIGXFSZ, SIG_IGN);
        UniverseFile file(folder.Path("a.universe"));
        file.Universe().Notes().Add({.text = std::string(100'000, 'x')});
        // Set after the file was read and the note added. The note alone has 100,000 characters,
        // so saving must exceed 20,000 bytes.
        rlimit limit{20'000, 20'000};
        setrlimit(RLIMIT_FSIZE, &limit);
        int fault = 0;
        try {
            file.Save(file.Path());
        } catch (const FileError& error) {
            fault = int(error.Fault());
        }
        // A failed save must leave the universe modified, or the user could close it and lose the
        // changes; 100 shows that this went wrong. _exit ends the child without running
        // destructors or the remaining tests.
        _exit(file.Universe().IsModified() ? fault : 100);
    }
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_EQ(WEXITSTATUS(status), int(FileFault::diskFull));
    EXPECT_EQ(folder.Read("a.universe"), before);
    // One entry is the universe itself. A temporary file or a journal left behind would make it
    // two.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path("")), {}), 1);
}

TEST_F(UniverseFiles, AreReadWholeWhileTheyAreWrittenInPlace) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can make files of other users";
    constexpr FileFormat format{1, 1, "test"};
    constexpr int entries = 100;
    // One version consists of the letter a, the other of b, with 100 * 20,000 = 2,000,000
    // characters each. Whoever reads in the middle of a save would find both letters.
    StoredFile versions[]{StoredFile(format), StoredFile(format)};
    for (int i = 0; i < 2; i++)
        for (int entry = 0; entry < entries; entry++)
            versions[i].WriteEntry("letters", std::to_string(entry), std::string(20'000, char('a' + i)));
    versions[0].Save(folder.Path("shared"));
    constexpr uid_t ana = 5001;
    // Others may enter the folder but not create files in it. The child owns just the file, so it
    // can't replace it by a new one and has to write into it.
    std::filesystem::permissions(folder.Path(""), std::filesystem::perms(0755));
    ASSERT_EQ(chown("shared", ana, ana), 0);
    const pid_t child = fork();
    if (child == 0) {
        // The group comes first, since a process that has given up root can no longer change it.
        bool isSaved = setgid(ana) == 0 && setuid(ana) == 0;
        for (int i = 0; isSaved && i < 20; i++) versions[i % 2].Save(folder.Path("shared"));
        _exit(isSaved ? 0 : 1);
    }
    int status = 1;
    // With WNOHANG the call returns 0 while the child runs, so the parent keeps opening the file
    // between and during its saves.
    while (waitpid(child, &status, WNOHANG) == 0) {
        StoredFile file(format, folder.Path("shared"));
        std::set<char> letters;
        for (int entry = 0; entry < entries; entry++)
            letters.insert(file.ReadEntry("letters", std::to_string(entry)).value().back());
        EXPECT_EQ(letters.size(), 1u);
    }
    EXPECT_EQ(status, 0);
}

TEST_F(UniverseFiles, OpenQuicklyWhenTheyAreLarge) {
    UniverseFile file;
    Universe& universe = file.Universe();
    // Makes 500 * 40 = 20,000 objects. The loop after it adds 5,000 tables of five columns and as
    // many joins.
    for (int i = 0; i < 500; i++) {
        ElementId owner = universe.AddClass({.name = "Class " + std::to_string(i)}).Id();
        for (int j = 0; j < 40; j++)
            universe.AddObject({.name = "Object " + std::to_string(j), .select = "table.column"}, owner);
    }
    for (int i = 0; i < 5000; i++) {
        ElementId table =
            universe.Tables()
                .Add({.name = "T" + std::to_string(i), .columns = std::vector<TableColumn>(5, {"a"})})
                .Id();
        universe.Joins().Add({.text = "a.x=b.y", .ends = {JoinEnd{table, {"a"}}, JoinEnd{1, {"a"}}}});
    }
    // std::clock counts the processor time of this process, so waiting for the disk doesn't count.
    // The limit of ten seconds holds for saving and opening together.
    std::clock_t start = std::clock();
    file.Save(folder.Path("large.universe"));
    std::clock_t saved = std::clock();
    UniverseFile opened(folder.Path("large.universe"));
    std::clock_t end = std::clock();
    EXPECT_EQ(opened.Universe().Objects().Count(), 20'000u);
    auto milliseconds = [](std::clock_t time) { return int(time * 1000 / CLOCKS_PER_SEC); };
    RecordProperty("saved", milliseconds(saved - start));
    RecordProperty("opened", milliseconds(end - saved));
    EXPECT_LT(end - start, 10 * CLOCKS_PER_SEC);
}
