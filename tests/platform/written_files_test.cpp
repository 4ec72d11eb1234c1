/*
 * Checks how files are recognized as written by the program where extended attributes aren't
 * available. The two functions below take the place of the C library's and refuse names in "user."
 * while holdMarks is false. The test then takes one path through marking, a change, a replacement
 * and a mark as foreign.
 */
#include "platform/written_files.h"

#include <gtest/gtest.h>
#include <sys/syscall.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <string_view>

#include "temporary_folder.h"

static bool holdMarks = true;  // files, which they don't on all file systems

extern "C" ssize_t getxattr(const char* path, const char* name, void* value, std::size_t size) noexcept {
    // The comma sets errno before -1 is returned, as a file system without such attributes would
    // do. Other calls go straight to the kernel, because calling getxattr here would call this
    // function again.
    if (!holdMarks && std::string_view(name).starts_with("user.")) return errno = ENOTSUP, -1;
    return syscall(SYS_getxattr, path, name, value, size);
}
extern "C" int setxattr(const char* path, const char* name, const void* value, std::size_t size,
                        int flags) noexcept {
    if (!holdMarks && std::string_view(name).starts_with("user.")) return errno = ENOTSUP, -1;
    return int(syscall(SYS_setxattr, path, name, value, size, flags));
}

TEST(WrittenFiles, AreKnownWhereFilesHoldNoMarksUntilOthersPutTheirsThere) {
    TemporaryFolder folder;
    holdMarks = false;
    setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1);
    folder.Write("a.orb", "mine");
    EXPECT_FALSE(platform::hasMark("a.orb"));
    platform::markAsWritten("a.orb");
    EXPECT_TRUE(platform::isAsWritten("a.orb"));

    folder.Write("a.orb", "mine, changed");
    // The mark says who wrote the file, and isAsWritten also compares what is in it, so a change
    // ends just the latter.
    EXPECT_TRUE(platform::hasMark("a.orb"));
    EXPECT_FALSE(platform::isAsWritten("a.orb"));

    folder.Write("new", "of somebody else");
    // Another file now has the same name. What was remembered about the old one must not pass to
    // it.
    std::filesystem::rename("new", "a.orb");
    EXPECT_FALSE(platform::hasMark("a.orb"));

    // This also leaves a mark, but one with which the file doesn't count as written by the
    // program.
    EXPECT_TRUE(platform::markAsOther("a.orb"));
    EXPECT_TRUE(platform::hasMark("a.orb"));
    EXPECT_FALSE(platform::isAsWritten("a.orb"));
    unsetenv("XDG_CONFIG_HOME");
    holdMarks = true;
}
