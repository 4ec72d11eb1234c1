#include <gtest/gtest.h>

#include <cstdlib>

#include "temporary_folder.h"

// Each program installs only the packages that it needs, so the build has to do without any of the others.
TEST(Configuration, LeavesOutWhatNeedsAMissingPackage) {
    struct {
        std::string library;  // as pkg-config knows it
        std::string option;   // that hides what pkg-config doesn't know
    } packages[] = {{"sqlite3.pc", ""},
                    {"libcrypto.pc", ""},
                    {"zlib.pc", ""},
                    {"xcb-xtest.pc", ""},
                    {"lua5.4.pc", ""},
                    {"", "-DCMAKE_DISABLE_FIND_PACKAGE_Qt6=ON"},
                    {"", "-DSQLITE3_PROGRAM="}};
    const std::string source = std::filesystem::current_path();
    TemporaryFolder folder;
    auto configure = [&](const std::string& hiddenLibraries, const std::string& options) {
        std::string command =
            "rm -rf found build && mkdir found && for folder in $(pkg-config --variable pc_path pkg-config | "
            "tr : ' '); do ln -sf $folder/*.pc found 2>&1; done && cd found && rm -f " +
            hiddenLibraries + " nothing && cd .. && PKG_CONFIG_LIBDIR=$PWD/found cmake -G Ninja -S " + source +
            " -B build " + options;
        return std::system(("(" + command + ") >printed 2>&1 </dev/null").c_str()) == 0
                   ? ""
                   : folder.Read("printed");
    };

    std::string allLibraries, allOptions;
    for (const auto& [library, option] : packages) {
        EXPECT_EQ(configure(library, option), "") << "without " << library << option;
        allLibraries += library + " ";
        allOptions += option + " ";
    }
    EXPECT_EQ(configure(allLibraries, allOptions), "") << "without all of them";
}
