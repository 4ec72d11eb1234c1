/*
 * Installs the built project into a temporary folder and uses it there as its users would, through
 * shell commands. The tests go through Run, which gives back what a command printed, and compare
 * that with the exact text expected. They cover an installation that is moved, host programs built
 * against it, an engine started in a crowded address space, and packages that are installed and
 * removed again. They need the build's own CMake files and the usual command line tools.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>

#include "temporary_folder.h"

namespace fs = std::filesystem;

namespace {

class Installation : public testing::Test {
protected:
    // What the command prints, or its errors when it fails.
    std::string Run(const std::string& command) {
        // The parentheses make the redirections cover the whole command, and the files are opened
        // before any cd inside it. Empty input keeps a program from waiting. In a pipeline, the
        // status of the last program counts.
        bool hasEnded = std::system(("(" + command + ") >printed 2>errors </dev/null").c_str()) == 0;
        return hasEnded ? folder.Read("printed")
                        : "failed: " + folder.Read("printed") + folder.Read("errors");
    }

    // These two must stay above folder: members are initialised in the order of their declaration,
    // and the temporary folder changes the current one.
    const std::string source = fs::current_path();
    const std::string build = fs::read_symlink("/proc/self/exe").parent_path().parent_path();
    TemporaryFolder folder;
};

}  // namespace

TEST_F(Installation, WorksWhereverItIsMoved) {
    // Renaming the prefix after the installation exposes programs that remember the path they were
    // installed to. The log takes the output of cmake, so success prints nothing.
    ASSERT_EQ(Run("cmake --install " + build + " --prefix first >log && mv first second"), "");
    // HOME lies in the temporary folder and the XDG variables are unset, so neither settings nor
    // documents of the real user play a part.
    std::string programs =
        "export PATH=$PWD/second/bin:$PATH HOME=$PWD; unset XDG_CONFIG_HOME XDG_DATA_HOME; ";
    std::string examples = "second/share/orx/examples/";
    // Listed before any program runs, for the comparison by diff further down. It holds names
    // alone, so it shows files that appear or vanish.
    ASSERT_EQ(Run("find second >installed"), "");
    EXPECT_EQ(Run(programs + "orxrun " + examples + "hello.orx"), "Hello, world\n");
    EXPECT_EQ(Run(programs + "cd second/share/orx; orxrun examples/shop/regions.orx | grep -c Europe"),
              "1\n");
    EXPECT_EQ(Run(programs + "reporter --document " + examples + "shop/sales " + examples +
                  "shop/revenue.spt | head -1"),
              "Country\tCategory\tRevenue\tQuantity\n");
    // The published files go to the Documents folder under HOME, not beside the installed example.
    EXPECT_EQ(
        Run(programs + "reporter --document " + examples + "shop/sales " + examples + "shop/publish.spt"),
        "Look into " + folder.Path("Documents/orx examples/shop/published") + "\n");
    EXPECT_EQ(Run(programs + "cd " + examples + "shop; reporter first_report.spt"),
              "countries.pdf has 6 rows\n");
    EXPECT_EQ(Run("find second | diff installed -"), "");  // examples stay as they are
    EXPECT_EQ(Run(programs + "plinth --check " + examples + "shop/Shop.universe | head -1"),
              "Structure: nothing found\n");
    for (std::string program : {"orxrun", "reporter", "phonebook", "quillon", "orxidlg", "plinth"}) {
        EXPECT_EQ(Run(programs + program + " --version"), program + " 5.0\n");
        EXPECT_EQ(Run(programs + program + " --help | head -1 | cut -d' ' -f1,2"),
                  "usage: " + program + "\n");
        EXPECT_TRUE(fs::exists("second/share/man/man1/" + program + ".1.gz"));
    }
}

TEST_F(Installation, LetsHostProgramsFindTheEngine) {
    ASSERT_EQ(Run("cmake --install " + build + " --prefix orx >log && cp " + source +
                  "/examples/hosts/ledger/ledger.* ."),
              "");
    // First way to build a host: the flags come from pkg-config, and the rpath lets the program
    // find the library in its unusual place.
    EXPECT_EQ(
        Run("export PKG_CONFIG_PATH=orx/lib/pkgconfig; g++ -std=c++20 ledger.cpp -o ledger "
            "$(pkg-config --cflags --libs orx) -Wl,-rpath,$PWD/orx/lib && ./ledger ledger.orx | head -1"),
        "Saved: 260.5 \n");
    // Second way: a host in C with flags written by hand. With -Werror, a warning from the public
    // header fails the test.
    EXPECT_EQ(Run("gcc -Wall -Wextra -Werror orx/share/doc/orx-dev/examples/plain_c/plain_c.c -o plain "
                  "-Iorx/include/orx "
                  "-Lorx/lib -lorx -Wl,-rpath,$PWD/orx/lib && ./plain orx/share/orx/examples/hello.orx"),
              "Hello, world\n");
    folder.Write("savings.orx",
                 "Sub Main\nSavings.Deposit 12.5\nSavings.Deposit 30\nPrint Savings.Balance\nEnd Sub\n");
    // 12.5 + 30 = 42.5, which Print puts between two blanks.
    EXPECT_EQ(Run("./plain savings.orx"), " 42.5 \n");
    folder.Write("wrong.orx", "Sub Main\nx = 1 / y\nEnd Sub\n");
    // The variable y never gets a value, so it divides as 0. With "|| true" the message comes back
    // whatever the exit status is.
    EXPECT_EQ(Run("./plain wrong.orx 2>&1 || true"), "wrong.orx(2) error 11: Division by zero: y is Empty\n");
    folder.Write("CMakeLists.txt",
                 "cmake_minimum_required(VERSION 3.25)\nproject(host LANGUAGES CXX)\n"
                 "find_package(orx 5 REQUIRED)\nadd_executable(host ledger.cpp)\n"
                 "target_link_libraries(host PRIVATE orx::orx)\n");
    // Third way: find_package finds the engine through the prefix path.
    EXPECT_EQ(Run("cmake -B build -DCMAKE_PREFIX_PATH=$PWD/orx >log && cmake --build build >log && "
                  "build/host ledger.orx | head -1"),
              "Saved: 260.5 \n");
}

// The kernel puts the heap of programs that aren't position-independent anywhere among the addresses of
// macros.
TEST_F(Installation, StartsTheEngineBesideOthersMemory) {
    ASSERT_EQ(Run("cmake --install " + build + " --prefix orx >log"), "");
    // Each page holds its own address as a value. If the engine took over or wrote into one of
    // them, the final assert would fail, and Run would give "failed: " instead of the two zeros.
    folder.Write("start.py", R"(import ctypes
process = ctypes.CDLL(None)
for place in 0x10000000, 0x20001000, 0x4ffff000:
    process.mmap(ctypes.c_void_p(place), ctypes.c_size_t(4096), 3, 0x100032, -1, ctypes.c_long(0))
    ctypes.c_long.from_address(place).value = place
orx, instance = ctypes.CDLL("orx/lib/liborx.so"), ctypes.c_void_p()
print(orx.OrxInitiate(ctypes.byref(instance), 0), orx.OrxTerminate(instance))
for place in 0x10000000, 0x20001000, 0x4ffff000:
    assert ctypes.c_long.from_address(place).value == place
)");
    EXPECT_EQ(Run("python3 start.py"), "0 0\n");
}

TEST_F(Installation, LeavesNothingWhenItsPackagesAreRemoved) {
    if (geteuid() != 0) GTEST_SKIP() << "only root installs packages";
    // The working folder of cpack is removed, so that the listing below shows the packages alone.
    ASSERT_EQ(
        Run("cpack --config " + build + "/CPackConfig.cmake -B packages >log && rm -r packages/_CPack*"), "");
    // A later build has a greater version, else apt would keep the older one.
    EXPECT_EQ(Run("cd packages && ls | sed -E 's/5[.]0[+][0-9]{8}[.][0-9]{6}_/VERSION_/'"),
              "orx-dev_VERSION_amd64.deb\norx-windows_VERSION_amd64.deb\norx_VERSION_amd64.deb\n");
    // No match is the wanted result, but grep reports it as failure, hence "|| true".
    EXPECT_EQ(Run("dpkg -I packages/orx_*.deb | grep -i qt || true"), "");
    EXPECT_EQ(Run("dpkg -I packages/orx_*.deb shlibs | cut -d'+' -f1"), "liborx 5 orx (>= 5.0\n")
        << "packages of hosts depend on it";
    for (std::string package : {"orx", "orx-windows", "orx-dev"}) {
        // Reads single files straight out of the package, without installing it.
        std::string file = "dpkg --fsys-tarfile packages/" + package + "_*.deb | tar -xO ./usr/share/doc/";
        EXPECT_EQ(Run(file + package + "/copyright | grep -c 'all rights are reserved'"), "1\n");
        EXPECT_EQ(Run(file + package + "/changelog.gz | zcat | head -1 | cut -d' ' -f1,2"), "orx (5.0)\n");
    }

    // Into a folder of its own, which has none of the packages that these need.
    std::string dpkg = "dpkg --root=$PWD/machine --force-depends --force-script-chrootless ";
    // An empty status file and these folders are the least that dpkg takes for a database.
    ASSERT_EQ(Run("mkdir -p machine/var/lib/dpkg/info machine/var/lib/dpkg/updates && touch "
                  "machine/var/lib/dpkg/status && " +
                  dpkg + "-i packages/*.deb >log 2>&1"),
              "");
    EXPECT_EQ(Run("machine/usr/bin/orxrun --version"), "orxrun 5.0\n");
    ASSERT_EQ(Run(dpkg + "--purge orx-dev orx-windows orx >log 2>&1"), "");
    // Folders and dpkg's own records may remain; any other file found was left behind by a
    // package.
    EXPECT_EQ(Run("find machine -not -type d -not -path '*/var/lib/dpkg/*'"), "");
}
