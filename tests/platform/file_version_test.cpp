#include "platform/file_version.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>

#include "temporary_folder.h"

namespace fs = std::filesystem;

TEST(FileVersion, TellsWhatAFileHoldsWhateverItsTime) {
    TemporaryFolder folder;
    const platform::FileVersion none;
    EXPECT_TRUE(none.IsIn("a"));
    folder.Write("a", "one");
    EXPECT_FALSE(none.IsIn("a"));
    const fs::file_time_type time = fs::last_write_time("a");
    const platform::FileVersion one("a");
    folder.Write("a", "two");  // as long, and at the same time for a disk that counts seconds
    fs::last_write_time("a", time);
    EXPECT_FALSE(one.IsIn("a"));
    folder.Write("a", "one");
    fs::last_write_time("a", time + std::chrono::hours(1));
    EXPECT_TRUE(one.IsIn("a"));
    EXPECT_TRUE(platform::FileVersion::FromText(one.Text()).IsIn("a"));
    EXPECT_FALSE(platform::FileVersion::FromText(none.Text()).IsIn("a"));
    fs::remove("a");
    EXPECT_FALSE(one.IsIn("a"));
}
