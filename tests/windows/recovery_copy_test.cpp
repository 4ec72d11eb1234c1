/*
 * Checks that a recovery copy lies in a folder open to its owner alone, and that it counts as left
 * behind once the object that wrote it is gone. Whoever lists such copies holds them, so a second
 * listing finds none.
 */
#include "windows/recovery_copy.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "platform/file_replacement.h"
#include "temporary_folder.h"

namespace fs = std::filesystem;

// Gives an empty text on success.
static std::string writeTo(const std::string& path, const std::string& text) {
    const std::error_code failure = platform::replaceFile(path, text);
    return failure ? failure.message() : "";
}

TEST(RecoveryCopy, IsLeftBehindByProgramsThatRunNoLonger) {
    const TemporaryFolder folder;
    // Keeps the test away from the user's own data.
    setenv("XDG_DATA_HOME", folder.Path("data").c_str(), 1);
    const auto write = [](const std::string& path) { return writeTo(path, "work"); };
    {
        RecoveryCopy copy("test");
        EXPECT_EQ(copy.Write(write), "");
        EXPECT_EQ(fs::status("data/test/recovery").permissions(), fs::perms::owner_all);
        EXPECT_TRUE(RecoveryCopy::LeftBehind("test").empty()) << "its program runs";
    }
    // The block's end destroyed the copy, as the end of its program would.
    std::vector<RecoveryCopy> left = RecoveryCopy::LeftBehind("test");
    ASSERT_EQ(left.size(), 1u);
    EXPECT_EQ(folder.Read(left[0].Path().toStdString()), "work");
    EXPECT_TRUE(RecoveryCopy::LeftBehind("test").empty()) << "another one has taken it";
    left[0].Remove();
    EXPECT_TRUE(fs::is_empty("data/test/recovery"));

    fs::remove("data/test/recovery");
    // A file in the folder's place makes writing fail.
    folder.Write("data/test/recovery", "a file");
    EXPECT_NE(RecoveryCopy("test").Write(write), "");
    unsetenv("XDG_DATA_HOME");
}
