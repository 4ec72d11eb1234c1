/*
 * Configures the project with CMake while optional packages are hidden, one at a time and then all
 * together, and expects success each time. The packages come from cmake/packages.cmake by pattern,
 * so one added there in the same form is covered too. The sources are found through the current
 * directory, so the test has to start in their root.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <regex>
#include <string>
#include <vector>

#include "file_contents.h"
#include "temporary_folder.h"

struct OptionalPackage {
    std::string library;  // hidden by the name of its file for pkg-config
    std::string option;   // that hides what pkg-config doesn't know
};

static std::vector<OptionalPackage> optionalPackages() {
    const std::string text = contentsOf("cmake/packages.cmake");
    // The first group takes a pkg-config module, the second a CMake package; find_package(Foo
    // QUIET) gives -DCMAKE_DISABLE_FIND_PACKAGE_Foo=ON.
    const std::regex search(
        R"((?:pkg_check_modules\(\w+ QUIET IMPORTED_TARGET ([^ )]+)|find_package\((\w+) QUIET))");
    std::vector<OptionalPackage> packages{{"", "-DSQLITE3_PROGRAM="}};
    for (std::sregex_iterator found(text.begin(), text.end(), search), end; found != end; ++found) {
        const std::smatch& name = *found;
        if (name[1].matched)
            packages.push_back({name.str(1) + ".pc", ""});
        else
            packages.push_back({"", "-DCMAKE_DISABLE_FIND_PACKAGE_" + name.str(2) + "=ON"});
    }
    return packages;
}

// Each program installs only the packages that it needs, so the build has to do without any of the others.
TEST(Configuration, LeavesOutWhatNeedsAMissingPackage) {
    const std::vector<OptionalPackage> packages = optionalPackages();
    // If the pattern stopped matching, only the entry for SQLite would be left and the loop would
    // pass almost unused.
    ASSERT_GT(packages.size(), 5u);
    // Taken before the temporary folder is made, as the commands below work in the current
    // directory and their output is read back through that folder.
    const std::string source = std::filesystem::current_path();
    TemporaryFolder folder;
    // Gives an empty text on success and otherwise what was printed, so a failed expectation shows
    // the reason. PKG_CONFIG_LIBDIR replaces the default search path, so a link removed from found
    // is truly gone; the word nothing gives rm an operand when no library is hidden.
    auto configure = [&](const std::string& hiddenLibraries, const std::string& options) {
        std::string command =
            "rm -rf found build && mkdir found && for folder in $(pkg-config --variable pc_path pkg-config | "
            "tr : ' '); do ln -sf $folder/*.pc found 2>&1; done && cd found && rm -f " +
            hiddenLibraries + " nothing && cd .. && PKG_CONFIG_LIBDIR=$PWD/found cmake -G Ninja -S " +
            source + " -B build " + options;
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
