/*
 * Checks that reading refuses files of absurd size and that paths are shortened only where this
 * keeps their meaning.
 */
#include "platform/files.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "temporary_folder.h"

// Somebody else can make such a file without any room on the disk.
TEST(Files, AreNotReadWhenTheySeemToHaveNoEnd) {
    TemporaryFolder folder;
    folder.Write("a.txt", "text");
    EXPECT_EQ(platform::readWholeFile("a.txt"), "text");
    // Makes a sparse file of one tebibyte.
    std::filesystem::resize_file("a.txt", std::uintmax_t{1} << 40);
    EXPECT_FALSE(platform::readWholeFile("a.txt"));
    EXPECT_FALSE(platform::readFileIfAny("a.txt"));  // so that nobody writes it anew
}

TEST(Files, AreNamedWithoutTheFoldersThatTheirPathLeavesAgain) {
    TemporaryFolder folder;
    std::filesystem::create_directories("a/b/c");
    std::filesystem::create_directory_symlink("a/b", "link");
    std::filesystem::create_directory_symlink("nowhere", "lost");
    // Since link leads to a/b, link/../x means a/x and not x. Where lost leads is unknown, so its
    // dots have to stay.
    const std::pair<const char*, const char*> cases[] = {
        {"a/../x", "x"},      {"a/./b/../../x", "x"},     {"link/c/../x", "link/x"},
        {"link/../x", "a/x"}, {"lost/../x", "lost/../x"}, {"a..b/x", "a..b/x"},
    };
    for (const auto& [given, named] : cases)
        EXPECT_EQ(platform::absolutePath(given), folder.Path(named)) << given;
}
