// The phone book library as macros use it: registered in the settings, or described by the host.

#include "examples/hosts/phonebook/directory.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "macro_host.h"
#include "temporary_folder.h"

namespace {

// Runs macros against a settings file in a temporary folder and compares what they print. SetUp
// writes the settings after the host member is constructed, so these tests rely on the host
// reading them later than that.
class PhoneDirectory : public testing::Test {
protected:
    void SetUp() override {
        setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1);
        // Phonebook.Directory is usable, Broken.Class names a library that does not exist, and
        // Other.Class names a real library under a class that it does not serve. Files ending in
        // .phb lead to the usable class, those ending in .txt to one that is registered nowhere.
        folder.Write("config/orx/settings.ini",
                     "[servers]\nPhonebook.Directory=" + library +
                         "\nBroken.Class=/nowhere/libbroken.so\n"
                         "Other.Class=" +
                         library + "\n[documents]\n.phb=Phonebook.Directory\n.txt=Nobody.Knows\n");
        folder.Write("friends.phb", "Emil=555-0177\nFrieda=555-0133\n");
        folder.Write("notes.txt");
        folder.Write("plain");
    }
    void TearDown() override { unsetenv("XDG_CONFIG_HOME"); }

    std::string Run(const std::string& statements) {
        folder.Write("macro.orx", "Sub Main\n" + statements + "\nEnd Sub\n");
        return RunFile("macro.orx");
    }
    // The output is emptied first, so a test that runs several macros sees only the text of the
    // last one. Main is skipped when compiling fails, and the result is then whatever the compiler
    // wrote.
    std::string RunFile(const std::string& file) {
        output.str("");
        if (host.Compile(file, "macro.orb") == Outcome::Ended) host.RunMain("macro.orb");
        return output.str();
    }

    // Found by way of the running program, so the library does not depend on the working
    // directory. It must stay above the library member, which is initialised from it.
    const std::string programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    const std::string library = programs + "/../lib/libphonebook.so";
    // Made absolute before the folder member is constructed, because relative paths lead into the
    // temporary folder from then on.
    const std::string example = std::filesystem::absolute("examples/directory.orx");
    TemporaryFolder folder;
    std::istringstream input;
    std::ostringstream output;
    MacroHost host{input, output, output};
};

}  // namespace

TEST_F(PhoneDirectory, ServesTheExample) {
    std::filesystem::copy(example, "example.orx");
    EXPECT_EQ(RunFile("example.orx"),
              "Ann has 555-0142\n"
              "Dora has 555-0126\n"
              " 4 numbers\n"
              "Phonebook: No such name: Emil\n");
}

TEST_F(PhoneDirectory, OpensFiles) {
    // The first call finds the class by the ending of the file name, the second is given it. File,
    // class and key are each written in another case than the original once.
    EXPECT_EQ(Run("Dim book As Object\n"
                  "Set book = GetObject(\"FRIENDS.phb\")\nPrint book.Count; book(\"emil\")\n"
                  "Set book = GetObject(\"" +
                  folder.Path("friends.phb") +
                  "\", \"phonebook.directory\")\n"
                  "Print book(\"Frieda\")"),
              " 2 555-0177\n555-0133\n");
}

TEST_F(PhoneDirectory, TellsWhyThereIsNoObject) {
    // An empty reason stands for the bare message without a dash.
    const std::pair<const char*, const char*> cases[] = {
        {"CreateObject(\"Nobody.Knows\")", "bad object class"},
        {"CreateObject(\"Broken.Class\")", "bad object class"},
        {"CreateObject(\"Other.Class\")", "bad object class"},
        {"CreateObject(\"\")", "bad object class"},
        {"GetObject(, \"Nobody.Knows\")", "bad object class"},
        {"GetObject(, \"Phonebook.Directory\")", ""},
        {"GetObject(\"missing.phb\")", "file not found"},
        {"GetObject(\"missing.phb\", \"Phonebook.Directory\")", "file not found"},
        {"GetObject(\"notes.txt\")", "bad object class"},
        {"GetObject(\"plain\")", ""},
        {"GetObject(\"Q:\\x\")", "illegal file name"},
    };
    for (auto [expression, reason] : cases) {
        std::string text = std::string("Object creation failed") + (*reason ? " - " : "") + reason;
        // For missing.phb this prints " 429 Object creation failed - file not found-1 ", where -1
        // is True for "o Is Nothing".
        EXPECT_EQ(Run("Dim o As Object\nOn Error Resume Next\nSet o = " + std::string(expression) +
                      "\nPrint Err; Error$; o Is Nothing"),
                  " 429 " + text + "-1 \n")
            << expression;
    }
}

TEST_F(PhoneDirectory, ServesHostsToo) {
    orxContext* context = nullptr;
    OrxGetInstanceContext(host.Instance(), &context);
    void* object = OrxOleCreateObject("PHONEBOOK.DIRECTORY", context);
    ASSERT_NE(object, nullptr);
    // Zero means that the caller held the only reference.
    EXPECT_EQ(static_cast<OrxObject*>(object)->DropReference(), 0);
    EXPECT_EQ(OrxOleGetObject2p("missing.phb", nullptr, context), nullptr);
    ORX_ERROR error = 0;
    OrxContext(context, ORX_CONTEXT_GETERROR, &error);
    EXPECT_EQ(error, 429);
}

TEST_F(PhoneDirectory, IsFoundWhileItRuns) {
    auto* book = new Directory;
    int32_t byClass = OrxAddRunningObject(book, "Phonebook.Directory", nullptr);
    // No such file is on the disk, so GetObject can only succeed by looking among the running
    // objects.
    int32_t byFile = OrxAddRunningObject(book, nullptr, "not yet saved.phb");
    EXPECT_EQ(OrxAddRunningObject(book, nullptr, "Q:\\x"), 0);
    // The book starts with three entries, and Gerd, added under the class name, is counted under
    // the file name: 4 shows that both lead to one object.
    const std::string use =
        "Dim book As Object\nSet book = GetObject(, \"phonebook.directory\")\n"
        "book.Add \"Gerd\", \"1\"\nSet book = GetObject(\"Not Yet Saved.phb\")\nPrint book.Count";
    EXPECT_EQ(Run(use), " 4 \n");
    // With this flag GetObject without a file makes a new object although one is running, hence 3
    // entries and not 4.
    OrxSetInstanceFlags(host.Instance(), OrxGetInstanceFlags(host.Instance()) | ORX_INSTANCE_GET_CREATES);
    EXPECT_EQ(Run("Dim book As Object\nSet book = GetObject(, \"Phonebook.Directory\")\nPrint book.Count"),
              " 3 \n");
    // Both entries must go before the last check, which expects the test's own reference to be the
    // only one left.
    OrxRemoveRunningObject(byClass);
    OrxRemoveRunningObject(byFile);
    EXPECT_EQ(book->DropReference(), 0);
}

TEST_F(PhoneDirectory, HasMembersThatTheCompilerKnows) {
    ASSERT_EQ(__OrxRegisterTypeInfo(host.Instance(), Directory::Description(), 0, nullptr, 0), 0);
    EXPECT_EQ(Run("Dim book As New Directory, number As String\n"
                  "book.Number(\"Ann\") = \"555-0143\"\n"
                  "book.Add number:=\"1\", name:=\"Dora\"\n"
                  "If book.Find(\"dora\", number) Then Print number; book.Count; book.Number(\"Ann\")\n"
                  "On Error Resume Next\nbook.Remove \"Emil\"\nPrint Err; Error$"),
              "1 4 555-0143\n 440 Phonebook:No such name: Emil\n");
    EXPECT_EQ(Run("Dim book As New Directory\nbook.Ad \"x\", \"y\""),
              "macro!Main(3) - R438 \"no such property or method\"\n");
}
