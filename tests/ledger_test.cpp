/*
 * Runs the ledger program through the shell and compares all that it prints: for its example
 * macro, for names and text beyond ASCII, and for macros that fail at run time or while loading a
 * library.
 */
#include <gtest/gtest.h>

#include "temporary_folder.h"

namespace fs = std::filesystem;

TEST(Ledger, RunsTheMacroThatLiesBesideIt) {
    // Both paths are made absolute before the temporary folder is set up, since relative names
    // mean that folder afterwards. The quotes keep a path with blanks one word for the shell.
    std::string program = "'" + fs::read_symlink("/proc/self/exe").replace_filename("ledger").native() + "'";
    fs::path macro = fs::absolute("examples/hosts/ledger/ledger.orx");
    TemporaryFolder folder;
    fs::copy(macro, "ledger.orx");
    EXPECT_EQ(std::system((program + " ledger.orx >printed 2>&1").c_str()), 0);
    EXPECT_EQ(folder.Read("printed"),
              "Saved: 260.5 \n"
              "Saved: 200 and for the holiday: 140.5 \n"
              "In 10 years: 325.78\n"
              "The account doesn't hold that much (error 1001 in line 20)\n");

    fs::create_directory("B\u00fcro");
    folder.Write("B\u00fcro/ledger.orx", "Sub Main\nPrint \"\u20ac\"; Savings\nEnd Sub\n");
    EXPECT_EQ(std::system((program + " B\u00fcro/ledger.orx >printed 2>&1").c_str()), 0);
    EXPECT_EQ(folder.Read("printed"), "\u20ac 0 \n");

    folder.Write("wrong.orx", "Sub Main\nSavings.Withdraw 1\nEnd Sub\n");
    EXPECT_NE(std::system((program + " wrong.orx >printed 2>&1").c_str()), 0);
    EXPECT_EQ(folder.Read("printed"), "wrong.orx(2): The account doesn't hold that much\n");

    folder.Write("wrong.orx", "Declare Sub Nothing_ Lib \"nowhere\"\nSub Main\nNothing_\nEnd Sub\n");
    EXPECT_NE(std::system((program + " wrong.orx >printed 2>&1").c_str()), 0);
    EXPECT_EQ(folder.Read("printed"), "wrong.orx: Error in loading DLL nowhere\n");
}
