#include "platform/files.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "temporary_folder.h"

// Somebody else can make such a file without any room on the disk.
TEST(Files, AreNotReadWhenTheySeemToHaveNoEnd) {
    TemporaryFolder folder;
    folder.Write("a.txt", "text");
    EXPECT_EQ(platform::readWholeFile("a.txt"), "text");
    std::filesystem::resize_file("a.txt", std::uintmax_t{1} << 40);
    EXPECT_FALSE(platform::readWholeFile("a.txt"));
    EXPECT_FALSE(platform::readFileIfAny("a.txt"));  // so that nobody writes it anew
}
