/*
 * Checks that saving a file leaves either the old text or the whole new one, and that links,
 * permissions, tags and access rights outlast it. FileReplacement collects text with Write and
 * puts it in place with Commit, while replaceFile does both in one call; false stands for success.
 * Several tests count the entries of the folder afterwards to find temporary files left behind.
 * Failures are brought about with real means: a limit on file size, other effective users and a
 * flock that can refuse.
 */
#include "platform/file_replacement.h"

#include <gtest/gtest.h>
#include <sys/file.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <functional>
#include <thread>

#include "platform/files.h"
#include "temporary_folder.h"

namespace fs = std::filesystem;

static bool hasLocks = true;  // not all file systems of networks have

// Takes the place of the C library's function in this program. It goes straight to the kernel, as
// calling flock by name would only call itself again.
int flock(int file, int operation) noexcept {
    if (hasLocks) return static_cast<int>(syscall(SYS_flock, file, operation));
    errno = ENOLCK;
    return -1;
}

TEST(FileReplacement, KeepsLinksAndPermissions) {
    TemporaryFolder folder;
    folder.Write("real.txt", "old");
    fs::permissions("real.txt", fs::perms::owner_read | fs::perms::owner_write);
    fs::create_symlink("real.txt", "link.txt");

    EXPECT_FALSE(platform::replaceFile("link.txt", "new"));
    EXPECT_TRUE(fs::is_symlink("link.txt"));
    EXPECT_EQ(folder.Read("real.txt"), "new");
    EXPECT_EQ(fs::status("real.txt").permissions(), fs::perms::owner_read | fs::perms::owner_write);
    platform::FileReplacement replacement("real.txt");
    // The permissions must fit before Commit already, or a private text could be read by others
    // while it is being written.
    EXPECT_EQ(fs::status(replacement.PathToWrite()).permissions(), fs::status("real.txt").permissions());

    // The chain runs from first.txt over second.txt to later.txt, which does not exist yet. The
    // file must be made at the end of the chain, with both links kept.
    fs::create_symlink("later.txt", "second.txt");
    fs::create_symlink("second.txt", "first.txt");
    EXPECT_FALSE(platform::replaceFile("first.txt", "new"));
    EXPECT_FALSE(fs::is_symlink("later.txt"));
    EXPECT_EQ(folder.Read("later.txt"), "new");
    // A link to itself has no end to write to and must give an error instead of an endless search.
    fs::create_symlink("round.txt", "round.txt");
    EXPECT_TRUE(platform::replaceFile("round.txt", "new"));
}

TEST(FileReplacement, KeepsTagsAndStarsOfUsers) {
    const TemporaryFolder folder;
    const std::string path = folder.Path("a.txt"), value = "8";
    for (const char* name : {"user.xdg.tags", "user.baloo.rating"}) {
        folder.Write("a.txt", "former");
        if (setxattr(path.c_str(), name, value.data(), value.size(), 0) != 0)
            GTEST_SKIP() << "this file system has no tags";
        // A new file put in place of the old one starts without these attributes, so they have to
        // be copied.
        EXPECT_FALSE(platform::replaceFile(path, "next"));
        std::string kept(value.size(), ' ');
        EXPECT_EQ(getxattr(path.c_str(), name, kept.data(), kept.size()), ssize_t(value.size())) << name;
        EXPECT_EQ(kept, value) << name;
    }
}

TEST(FileReplacement, TakesNamesAsLongAsTheSystemDoes) {
    TemporaryFolder folder;
    std::string name;
    while (name.size() < 254) name += "ü";
    folder.Write(name, "old");
    EXPECT_FALSE(platform::replaceFile(name, "new"));
    EXPECT_EQ(folder.Read(name), "new");
    EXPECT_EQ(std::distance(fs::directory_iterator("."), fs::directory_iterator()), 1);
}

TEST(FileReplacement, LeavesWhatOthersMayHaveLaidThere) {
    TemporaryFolder folder;
    folder.Write("letter", "Dear Ana");
    fs::create_symlink("letter", "own.orb");
    // In this mode the link itself is replaced and not followed, so the letter it points to stays
    // as it is.
    platform::FileReplacement module("own.orb", platform::Replacing::links);
    EXPECT_FALSE(module.Write("module"));
    EXPECT_FALSE(module.Commit());
    EXPECT_FALSE(fs::is_symlink("own.orb"));
    EXPECT_EQ(folder.Read("letter"), "Dear Ana");

    ASSERT_EQ(mkfifo("pipe", 0666), 0);
    EXPECT_TRUE(platform::replaceFile("pipe", "text"));
    EXPECT_TRUE(fs::is_fifo("pipe"));
    // Must return at once; opening a pipe in the ordinary way would wait for a writer that never
    // comes.
    EXPECT_FALSE(platform::readWholeFile("pipe"));
}

static void doAs(uid_t user, gid_t group, const std::function<void()>& work) {
    // The group is changed first, since that takes the rights of root, and on the way back the
    // user comes first for the same reason. Only the effective ids change, which is what allows
    // the return.
    EXPECT_EQ(setegid(group), 0);
    EXPECT_EQ(seteuid(user), 0);
    work();
    EXPECT_EQ(seteuid(0), 0);
    EXPECT_EQ(setegid(0), 0);
}

// Two users save a private file by turns that one of them has opened to the other with setfacl.
TEST(FileReplacement, KeepsTheRightsOfSingleUsers) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can be two users";
    constexpr uid_t ana = 5001, bea = 5002;
    TemporaryFolder folder;
    folder.Write("a.txt", "old");
    // Both users must be able to make and rename files here.
    fs::permissions(".", fs::perms::all);
    ASSERT_EQ(chown("a.txt", ana, ana), 0);
    const std::string usersRead(
        "\2\0\0\0"
        "\1\0\6\0\xff\xff\xff\xff"
        "\2\0\6\0\x8a\x13\0\0"  // bea
        "\4\0\0\0\xff\xff\xff\xff"
        "\x10\0\6\0\xff\xff\xff\xff"
        "\x20\0\0\0\xff\xff\xff\xff",
        44);
    if (setxattr("a.txt", "system.posix_acl_access", usersRead.data(), usersRead.size(), 0) != 0)
        GTEST_SKIP() << "this file system knows no single users";
    // Each one saves a file that the other saved last, so the rights must survive every change of
    // hands.
    for (uid_t user : {ana, bea, ana, bea})
        doAs(user, user, [&] { EXPECT_FALSE(platform::replaceFile("a.txt", std::to_string(user))) << user; });
    doAs(ana, ana, [] { EXPECT_EQ(platform::readWholeFile("a.txt"), std::to_string(bea)); });
    for (gid_t group : {ana, bea})  // which has no rights
        doAs(5003, group, [] { EXPECT_FALSE(platform::readWholeFile("a.txt")); });
}

// Files can't get larger than 100 bytes meanwhile.
static void doOnFullDisk(const std::function<void()>& work) {
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // Without this the signal would end the program at the limit. Ignored, it lets the write fail
    // with file_too_large.
    auto ignoreBefore = std::signal(SIGXFSZ, SIG_IGN);
    // Only the soft limit is lowered, so it can be raised again afterwards.
    rlimit small{100, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    work();
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, ignoreBefore);
}

TEST(FileReplacement, LeavesTheOldFileWhenWritingFails) {
    TemporaryFolder folder;
    folder.Write("a.txt", "old");
    std::error_code failure;
    doOnFullDisk([&] { failure = platform::replaceFile("a.txt", std::string(1000, 'x')); });

    EXPECT_EQ(failure, std::errc::file_too_large);
    EXPECT_EQ(folder.Read("a.txt"), "old");
    EXPECT_EQ(std::distance(fs::directory_iterator("."), fs::directory_iterator()), 1);
    EXPECT_TRUE(platform::replaceFile("missing/a.txt", "x"));
    fs::create_directory("gone");
    // The working directory is deleted while in use, so there is no folder left that could take a
    // file.
    fs::current_path("gone");
    fs::remove("../gone");
    EXPECT_TRUE(platform::replaceFile("a.txt", "x"));
    fs::current_path(folder.Path(""));
}

TEST(FileReplacement, WritesInPlaceWhereTheFolderIsProtected) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can make files of other users";
    constexpr uid_t ana = 5001;
    TemporaryFolder folder;
    folder.Write("a.txt", "the old text");
    // The folder belongs to root, so ana can change her file but cannot make another beside it to
    // rename.
    fs::permissions(".", fs::perms(0755));
    ASSERT_EQ(chown("a.txt", ana, ana), 0);
    doAs(ana, ana, [&] {
        EXPECT_FALSE(platform::replaceFile("a.txt", "new"));
        EXPECT_EQ(folder.Read("a.txt"), "new");

        platform::FileReplacement larger("a.txt");
        // Writing succeeds because the size limit is not in force yet. Commit then fails on 1000
        // bytes with 100 allowed, and the former text must still be there.
        EXPECT_FALSE(larger.Write(std::string(1000, 'x')));
        doOnFullDisk([&] { EXPECT_EQ(larger.Commit(), std::errc::file_too_large); });
        EXPECT_EQ(folder.Read("a.txt"), "new");

        EXPECT_EQ(platform::replaceFile("b.txt", "new"), std::errc::permission_denied);
        // Replacing the name itself needs rights in the folder, so this mode fails where the
        // default one writes in place.
        platform::FileReplacement module("a.txt", platform::Replacing::links);
        EXPECT_EQ(module.Commit(), std::errc::permission_denied);
    });
}

TEST(FileReplacement, WritesAFileUnderAllOfItsNames) {
    TemporaryFolder folder;
    folder.Write("a.txt", "the old text");
    // Renaming a new file to a.txt would leave b.txt with the old text, so both names show the new
    // text only if the file itself is written.
    fs::create_hard_link("a.txt", "b.txt");
    {
        platform::FileReplacement larger("a.txt");
        EXPECT_FALSE(larger.Write(std::string(1000, 'x')));
        doOnFullDisk([&] { EXPECT_EQ(larger.Commit(), std::errc::file_too_large); });
    }
    EXPECT_EQ(folder.Read("b.txt"), "the old text");
    for (bool locks : {true, false}) {
        hasLocks = locks;
        EXPECT_FALSE(platform::replaceFile("a.txt", locks ? "new" : "newer"));
    }
    // The switch is shared by the whole program, so later tests need it back.
    hasLocks = true;
    EXPECT_EQ(folder.Read("b.txt"), "newer");
    EXPECT_EQ(std::distance(fs::directory_iterator("."), {}), 2);
}

TEST(FileReplacement, LeavesNothingUnfinishedBehindAProgramThatEnds) {
    TemporaryFolder folder;
    constexpr int attempts = 20;
    // The moment at which the child ends is a matter of chance, so one run would prove little.
    for (int i = 0; i < attempts; i++) {
        pid_t child = fork();
        if (child == 0) {
            std::thread([] {
                while (true) platform::replaceFile("a.txt", "whole");
            }).detach();
            while (!fs::exists("a.txt")) std::this_thread::yield();
            // The other thread goes on replacing during the pause that follows. Since _exit runs
            // no destructors, nothing after this call would clean up, yet a.txt must be the only
            // file.
            platform::removeUnfinishedFiles();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            _exit(0);
        }
        waitpid(child, nullptr, 0);
        ASSERT_EQ(std::distance(fs::directory_iterator("."), fs::directory_iterator()), 1);
    }
}
