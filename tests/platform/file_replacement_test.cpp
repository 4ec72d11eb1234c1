#include "platform/file_replacement.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <thread>

#include "platform/files.h"
#include "temporary_folder.h"

namespace fs = std::filesystem;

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
    EXPECT_EQ(fs::status(replacement.PathToWrite()).permissions(), fs::status("real.txt").permissions());
}

TEST(FileReplacement, LeavesWhatOthersMayHaveLaidThere) {
    TemporaryFolder folder;
    folder.Write("letter", "Dear Ana");
    fs::create_symlink("letter", "own.orb");
    platform::FileReplacement module("own.orb", platform::Replacing::links);
    EXPECT_FALSE(module.Write("module"));
    EXPECT_FALSE(module.Commit());
    EXPECT_FALSE(fs::is_symlink("own.orb"));
    EXPECT_EQ(folder.Read("letter"), "Dear Ana");

    ASSERT_EQ(mkfifo("letter.~1", 0666), 0);  // as if a program had left it: nobody waits for its other end
    EXPECT_FALSE(platform::replaceFile("letter", "Dear Bea"));
    ASSERT_EQ(mkfifo("pipe", 0666), 0);
    EXPECT_TRUE(platform::replaceFile("pipe", "text"));
    EXPECT_TRUE(fs::is_fifo("pipe"));
    EXPECT_FALSE(platform::readWholeFile("pipe"));
}

TEST(FileReplacement, TakesAwayWhatAKilledProgramLeft) {
    TemporaryFolder folder;
    folder.Write("a.txt", "old");
    for (const char* name : {"a.txt.~123", "a.txt.~123-journal", "a.txt.2024", "a.txt.~1~", "b.txt.~5"})
        folder.Write(name);
    platform::FileReplacement other("a.txt");  // still at work
    EXPECT_FALSE(platform::replaceFile("a.txt", "new"));
    EXPECT_TRUE(fs::exists(other.PathToWrite()));
    EXPECT_FALSE(fs::exists("a.txt.~123"));
    EXPECT_FALSE(fs::exists("a.txt.~123-journal"));
    for (const char* name : {"a.txt.2024", "a.txt.~1~", "b.txt.~5"}) EXPECT_TRUE(fs::exists(name)) << name;
}

TEST(FileReplacement, LeavesTheOldFileWhenWritingFails) {
    TemporaryFolder folder;
    folder.Write("a.txt", "old");
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    auto ignoreBefore = std::signal(SIGXFSZ, SIG_IGN);
    rlimit small{100, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    std::error_code failure = platform::replaceFile("a.txt", std::string(1000, 'x'));
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, ignoreBefore);

    EXPECT_EQ(failure, std::errc::file_too_large);
    EXPECT_EQ(folder.Read("a.txt"), "old");
    EXPECT_EQ(std::distance(fs::directory_iterator("."), fs::directory_iterator()), 1);
    EXPECT_TRUE(platform::replaceFile("missing/a.txt", "x"));
    fs::create_directory("gone");
    fs::current_path("gone");
    fs::remove("../gone");
    EXPECT_TRUE(platform::replaceFile("a.txt", "x"));
    fs::current_path(folder.Path(""));
}

TEST(FileReplacement, LeavesNothingUnfinishedBehindAProgramThatEnds) {
    TemporaryFolder folder;
    constexpr int attempts = 20;
    for (int i = 0; i < attempts; i++) {
        pid_t child = fork();
        if (child == 0) {
            std::thread([] {
                while (true) platform::replaceFile("a.txt", "whole");
            }).detach();
            while (!fs::exists("a.txt")) std::this_thread::yield();
            platform::removeUnfinishedFiles();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            _exit(0);
        }
        waitpid(child, nullptr, 0);
        ASSERT_EQ(std::distance(fs::directory_iterator("."), fs::directory_iterator()), 1);
    }
}
