/*
 * Compares versions of one file taken before and after changes; a missing file equals the empty
 * version.
 */
#include "platform/file_version.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>

#include "platform/file_replacement.h"
#include "temporary_folder.h"

namespace fs = std::filesystem;
using platform::FileVersion;

TEST(FileVersion, TellsWhetherAFileWasChangedOrReplaced) {
    TemporaryFolder folder;
    EXPECT_EQ(FileVersion(), FileVersion("a"));
    folder.Write("a", "one");
    const fs::file_time_type time = fs::last_write_time("a");
    const FileVersion one("a");
    EXPECT_NE(one, FileVersion());
    EXPECT_EQ(one, FileVersion("a"));
    EXPECT_EQ(one, FileVersion::FromText(one.Text()));

    fs::last_write_time("a", time + std::chrono::microseconds(1));
    EXPECT_NE(one, FileVersion("a"));
    folder.Write("a", "longer");
    // The old time is put back, so 6 bytes instead of 3 must give the change away.
    fs::last_write_time("a", time);
    EXPECT_NE(one, FileVersion("a"));
    EXPECT_FALSE(platform::replaceFile("a", "two"));
    // Now length and time both match the first version, so something else must tell.
    fs::last_write_time("a", time);
    EXPECT_NE(one, FileVersion("a"));
}
