/*
 * Runs the routines that take file names, such as Dir, Kill, Name, FileCopy and the folder
 * routines, on real files in a temporary folder. Files are set up directly through the file system
 * and then reached through the routines, which accept names in any case and with either slash.
 * Most checks compare error numbers, with 0 for success, and then look at the folder again to see
 * what a refused call left behind. Relative paths given to std::filesystem and to the routines
 * mean the same place, so a test that changes the folder does so last.
 */
#include <chrono>

#include "file_caller.h"
#include "runtime/files/file_search.h"

using enum BuiltinId;

// Routines that work on files by their names.
class FileNames : public FileCaller {
protected:
    // All that Dir gives, up to the empty text.
    std::string List(const char* pattern, int attributes = 0) {
        std::string all;
        // Dir starts a search and DirNext continues it. The loop ends at the first empty name,
        // after which the search is over and another DirNext raises error 5.
        std::string name = TextOf(Dir, pattern, int16_t(attributes));
        for (; !name.empty(); name = TextOf(DirNext)) all += name + " ";
        return all;
    }
    template <typename... Arguments>
    int ErrorOfCall(BuiltinId id, const Arguments&... arguments) {
        return ErrorOf([&] { Call<void>(id, arguments...); });
    }
};

TEST(FilePatterns, MatchNamesInAnyCase) {
    for (auto [name, pattern, matches] :
         std::initializer_list<std::tuple<const char*, const char*, bool>>{{"a.txt.txt", "*.TXT", true},
                                                                           {"README", "*.*", true},
                                                                           {"README", "*.md", false},
                                                                           {"ab", "a?", true},
                                                                           {"a", "a?", true},
                                                                           {"abc", "a?", false},
                                                                           {"a.txt", "a??.t*", true},
                                                                           {"a.txt", "?.txt", true},
                                                                           {"xaab", "*ab", true},
                                                                           {"", "*", true},
                                                                           {"a", "", false}}) {
        EXPECT_EQ(matchesPattern(name, pattern), matches) << name << " " << pattern;
    }
}

TEST_F(FileNames, DirListsWhatTheAttributesAskFor) {
    for (const char* name : {"b.txt", "A.TXT", "c", ".hidden"}) Make(name, "");
    std::filesystem::create_directories("folder/inner");
    Make("folder/d.txt", "");
    EXPECT_EQ(List(""), "A.TXT b.txt c ");
    EXPECT_EQ(ErrorOf([&] { TextOf(DirNext); }), 5);
    EXPECT_EQ(List("*.txt"), "A.TXT b.txt ");
    EXPECT_EQ(List("a.txt"), "A.TXT ");
    // A leading dot is what makes a file hidden. The attribute adds such files to the ordinary
    // ones instead of selecting them alone.
    EXPECT_EQ(List("*.*", hiddenFile), ".hidden A.TXT b.txt c ");
    EXPECT_EQ(List("FOLDER\\", folderEntry), ". .. d.txt inner ");
    // A folder named without the folder attribute is no match, and the search ends at once.
    EXPECT_EQ(List("folder"), "");
    EXPECT_EQ(ErrorOf([&] { TextOf(DirNext); }), 5);
    EXPECT_EQ(List("*.*", volumeLabel), "");
    EXPECT_EQ(ErrorOf([&] { List("Q:*.*"); }), 68);
}

// The names of a folder are kept, so each change of it has to be seen, whoever makes it.
TEST_F(FileNames, AreFoundInAnyCaseAsSoonAsTheyChange) {
    namespace fs = std::filesystem;
    // Gives the error of the lookup, not the size, so that 0 means found.
    auto sizeOf = [&](const char* name) { return ErrorOf([&] { Call<int32_t>(FileLen, name); }); };
    constexpr int found = 0, missing = 53;
    // Asking before the file exists makes sure that a failed lookup is not remembered either.
    EXPECT_EQ(sizeOf("first.txt"), missing);
    Make("FIRST.txt", "");
    EXPECT_EQ(sizeOf("first.txt"), found);
    fs::rename("FIRST.txt", "Second.txt");
    EXPECT_EQ(sizeOf("first.txt"), missing);
    EXPECT_EQ(sizeOf("second.TXT"), found);
    fs::remove("Second.txt");
    EXPECT_EQ(sizeOf("second.TXT"), missing);

    fs::create_directories("one/Inner");
    EXPECT_EQ(sizeOf("ONE/inner/a.txt"), missing);
    Make("one/Inner/A.txt", "");
    EXPECT_EQ(sizeOf("ONE/inner/a.txt"), found);
    // Only the outer folder is renamed and nothing inside it changes, yet paths through both its
    // old and new name must be answered afresh.
    fs::rename("one", "two");
    // Any error will do here, since it is the folder that is missing and not just the file.
    EXPECT_NE(sizeOf("ONE/inner/a.txt"), found);
    EXPECT_EQ(sizeOf("TWO/inner/a.txt"), found);
    fs::remove_all("two");
    // The same path now leads to folders spelled differently, so names kept for the removed ones
    // must not be used.
    fs::create_directories("Two/INNER");
    EXPECT_EQ(sizeOf("two/inner/a.txt"), missing);
    Make("Two/INNER/a.TXT", "");
    EXPECT_EQ(sizeOf("two/inner/a.txt"), found);
}

// Whatever Dir gives is the name of that one file for other routines too.
TEST_F(FileNames, DirListsWhatCanBeOpened) {
    // A name is left out of the listing if a routine would read it as something else: wildcards,
    // letters that macros lack, "C:" as a drive or a backslash as a separator. A colon elsewhere
    // is harmless, as in "log 12:30.txt", and so is one behind a digit, as in "9:15.txt".
    for (const char* name : {"*.txt", "a?.txt", "ab.txt", "cd.txt", "日本.txt", "log 12:30.txt", "9:15.txt",
                             "C:x.txt", "back\\slash.txt"})
        Make(name, "1");
    for (const char* pattern : {"*.txt", "*.TXT", "*"})
        EXPECT_EQ(List(pattern), "9:15.txt ab.txt cd.txt log 12:30.txt ");
    EXPECT_EQ(List("??.txt"), "ab.txt cd.txt ");
    for (const char* name : {"log 12:30.txt", "9:15.txt"}) {
        EXPECT_EQ(Call<int32_t>(FileLen, name), 1);
        EXPECT_EQ(ErrorOf([&] { Open(name, forInput); }), 0);
        Close();
        EXPECT_EQ(ErrorOfCall(FileCopy, name, "copy"), 0);
        EXPECT_EQ(ErrorOfCall(Name, name, "folder: new"), 0);
        // Removing the renamed file also frees the name "folder: new" for the next round.
        EXPECT_EQ(ErrorOfCall(Kill, "FOLDER: new"), 0);
    }
    // The pattern must spare the files that Dir does not list, although "*.txt" fits their real
    // names.
    EXPECT_EQ(ErrorOfCall(Kill, "*.txt"), 0);
    for (const char* name : {"*.txt", "a?.txt", "日本.txt", "C:x.txt", "back\\slash.txt"})
        EXPECT_TRUE(std::filesystem::exists(name)) << name;
}

TEST_F(FileNames, LeadThroughFoldersWhoseLettersMacrosLack) {
    std::filesystem::create_directories("Łuk/日本");
    Make("Łuk/日本/a.txt", "1");
    EXPECT_EQ(Call<int32_t>(FileLen, "?uk/??\\a.txt"), 1);
    EXPECT_EQ(ErrorOfCall(MkDir, "?uk/new"), 0);
    EXPECT_TRUE(std::filesystem::exists("Łuk/new"));
    // One question mark cannot cover the three letters of "Łuk", a star is not accepted for a
    // folder, and a new name may contain neither.
    for (const char* name : {"?/new", "*/new", "?uk/?", "?uk/a*"})
        EXPECT_EQ(ErrorOfCall(MkDir, name), 64) << name;
}

TEST_F(FileNames, KillStopsAtAnOpenFile) {
    for (const char* name : {"a.txt", "b.txt", "c.txt", "fixed", ".txt"}) Make(name, "");
    Open("b.txt", forInput);
    // Files are removed in order until one is open: a.txt is gone, b.txt raises error 55 and c.txt
    // is never reached.
    EXPECT_EQ(ErrorOfCall(Kill, "*.txt"), 55);
    EXPECT_EQ(List("*.txt"), "b.txt c.txt ");
    Close();
    EXPECT_EQ(ErrorOfCall(Kill, "*.txt"), 0);
    // The hidden ".txt" fits the pattern but does not count as a match, so nothing is found and
    // the file survives.
    EXPECT_EQ(ErrorOfCall(Kill, "*.txt"), 53);
    EXPECT_EQ(List("*.*", hiddenFile), ".txt fixed ");
    Call<void>(SetAttr, "fixed", int32_t{readOnlyFile});
    EXPECT_EQ(ErrorOfCall(Kill, "fixed"), 75);
}

TEST_F(FileNames, NameNeverReplacesAFile) {
    Make("a", "1");
    Make("b", "2");
    EXPECT_EQ(ErrorOfCall(Name, "a", "B"), 58);
    EXPECT_EQ(ContentOf("a") + ContentOf("b"), "12");
    // Renaming a file to exactly its own name is refused, while a mere change of case, as in the
    // next call, is allowed.
    EXPECT_EQ(ErrorOfCall(Name, "a", "a"), 58);
    EXPECT_EQ(ErrorOfCall(Name, "a", ".\\A"), 0);
    EXPECT_EQ(List("*"), "A b ");
    EXPECT_EQ(ErrorOfCall(Name, "x", "y"), 53);
    EXPECT_EQ(ErrorOfCall(Name, "a", "nowhere/y"), 64);
    EXPECT_EQ(ErrorOfCall(Name, "", "y"), 76);
    std::filesystem::create_directory("folder");
    EXPECT_EQ(ErrorOfCall(Name, "a", "folder/a"), 0);
    EXPECT_EQ(ContentOf("folder/a"), "1");
}

TEST_F(FileNames, FileCopyLeavesTheSourceWhole) {
    // Opening the target for writing before noticing that it is the source would empty this
    // content.
    std::string content(200000, 'x');
    Make("a", content);
    std::filesystem::create_symlink("a", "link");
    EXPECT_EQ(ErrorOfCall(FileCopy, "a", "b"), 0);
    EXPECT_EQ(ContentOf("b"), content);
    // The symbolic link shows that files are compared by identity, since its name differs from
    // that of the source.
    for (const char* itself : {"a", "A", "link"}) EXPECT_EQ(ErrorOfCall(FileCopy, "a", itself), 70);
    EXPECT_EQ(ContentOf("a"), content);
    EXPECT_EQ(ErrorOfCall(FileCopy, "missing", "c"), 53);
    EXPECT_EQ(ErrorOfCall(FileCopy, "a", ""), 53);
    EXPECT_EQ(ErrorOfCall(FileCopy, "a", "nowhere/c"), 70);
    // A copy that fails because its source is missing must not leave an empty target.
    EXPECT_FALSE(std::filesystem::exists("c"));
}

TEST_F(FileNames, FoldersAreMadeLeftAndRemoved) {
    EXPECT_EQ(ErrorOfCall(MkDir, "New"), 0);
    // Making a folder that is already there, in any case, raises nothing, whereas a file of that
    // name raises error 75.
    EXPECT_EQ(ErrorOfCall(MkDir, "new"), 0);
    EXPECT_EQ(ErrorOfCall(MkDir, "nowhere/new"), 76);
    Make("file", "");
    EXPECT_EQ(ErrorOfCall(MkDir, "file"), 75);
    EXPECT_EQ(ErrorOfCall(RmDir, "file"), 75);
    EXPECT_EQ(ErrorOfCall(RmDir, "nowhere"), 76);
    Make("New/file", "");
    EXPECT_EQ(ErrorOfCall(RmDir, "New"), 75);

    // The blank in " New" is not trimmed. A drive that does not exist is error 76 here, but 68 for
    // CurDir and ChDrive.
    for (const char* path : {"", " New", "C:", "Q:\\", "nowhere"})
        EXPECT_EQ(ErrorOfCall(ChDir, path), 76) << path;
    EXPECT_EQ(ErrorOfCall(ChDir, "NEW"), 0);
    // The answer carries the folder's real spelling, "New", and not the "NEW" that was asked for.
    EXPECT_EQ(TextOf(CurDir, "c:"), folder.Path("New"));
    EXPECT_EQ(ErrorOfCall(ChDir, "C:\\"), 0);
    // Drive C: stands for the whole file system, so its root is "/".
    EXPECT_EQ(TextOf(CurDir, ""), "/");
    EXPECT_EQ(ErrorOf([&] { TextOf(CurDir, "Q"); }), 68);
    EXPECT_EQ(ErrorOf([&] { TextOf(CurDir, "1:"); }), 5);
    EXPECT_EQ(ErrorOfCall(ChDrive, "c"), 0);
    EXPECT_EQ(ErrorOfCall(ChDrive, "Q:"), 68);
    EXPECT_EQ(ErrorOfCall(ChDrive, "1"), 5);
}

TEST_F(FileNames, PropertiesOfFiles) {
    Make("a.txt", "12345");
    std::filesystem::create_directory("folder");
    EXPECT_EQ(Call<int32_t>(FileLen, "A.txt"), 5);
    EXPECT_EQ(ErrorOf([&] { Call<int32_t>(FileLen, "*.txt"); }), 64);
    EXPECT_EQ(ErrorOf([&] { Call<int32_t>(FileLen, "folder"); }), 53);
    using namespace std::chrono;
    // Noon leaves room on both sides, so a time zone less than twelve hours away does not move the
    // day. That is why only the date is compared.
    sys_time<seconds> noon = sys_days{year{2001} / 2 / 3} + 12h;
    std::filesystem::last_write_time("a.txt", file_clock::from_sys(noon));
    EXPECT_TRUE(Outcome(FileDateTime, "*.txt").starts_with("Date 2/3/2001 "));
    EXPECT_EQ(Outcome(FileDateTime, "*.doc"), "error 53");

    std::filesystem::create_directory(".hidden");
    EXPECT_EQ(Call<int32_t>(GetAttr, "folder"), folderEntry);
    // Trailing slashes and ".." have to be resolved before the leading dot of the last name is
    // looked at.
    for (const char* hidden : {".hidden", ".hidden/", "folder/../.hidden//"})
        EXPECT_EQ(Call<int32_t>(GetAttr, hidden), folderEntry | hiddenFile) << hidden;
    EXPECT_EQ(Call<int32_t>(GetAttr, "a.txt"), 0);
    Call<void>(SetAttr, "a.txt", int32_t{readOnlyFile | hiddenFile});
    // The hidden attribute is accepted but not kept, because only the name can make a file hidden.
    EXPECT_EQ(Call<int32_t>(GetAttr, "a.txt"), readOnlyFile);
    Call<void>(SetAttr, "a.txt", int32_t{0});
    EXPECT_EQ(Call<int32_t>(GetAttr, "a.txt"), 0);
    EXPECT_EQ(ErrorOfCall(SetAttr, "a.txt", int32_t{folderEntry}), 5);
    EXPECT_EQ(ErrorOfCall(SetAttr, "missing", int32_t{0}), 53);
}
