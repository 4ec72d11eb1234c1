/*
 * Checks where RecoveryFolder puts copies of unsaved work and former texts, and when it gives them
 * up. The tests point XDG_DATA_HOME into a folder of their own, and several put a plain file in
 * its place, so that no folder can be made there and another place has to serve. A copy is held by
 * its lock: while that is held the copy isn't lost, and after that LostFiles lists it.
 */
#include "windows/recovery_files.h"

#include <gtest/gtest.h>

#include <QFileInfo>
#include <chrono>
#include <filesystem>

#include "file_size_limit.h"
#include "platform/file_replacement.h"
#include "temporary_folder.h"

TEST(RecoveryFiles, LieElsewhereWhileTheirFolderTakesNone) {
    const TemporaryFolder folder;
    folder.Write("data", "no folder");
    qputenv("XDG_DATA_HOME", QByteArray::fromStdString(folder.Path("data")));
    const RecoveryFolder copies("program", "copy");
    std::optional<RecoveryFile> copy;
    std::string text;
    auto write = [&](const std::string& path) { return platform::replaceFile(path, text); };
    // The second write goes to the copy made by the first, so one file with the later text is
    // found below.
    for (const char* state : {"first", "second"}) {
        text = state;
        ASSERT_FALSE(copies.Write(copy, write));
    }
    const QString place = QFileInfo(copy->path).path();
    // The other place may be shared with other users, so they must not be able to read it.
    EXPECT_FALSE(QFileInfo(place).permissions() & (QFile::ReadGroup | QFile::ReadOther));
    copy->lock.reset();  // its program has ended
    std::vector<RecoveryFile> lost = copies.LostFiles();
    ASSERT_EQ(lost.size(), 1u);
    EXPECT_EQ(folder.Read(lost.front().path.toStdString()), "second");

    // From here on the usual folder can be made, and new copies have to go there again.
    std::filesystem::remove(folder.Path("data"));
    lost.front().Remove();
    // Lets go of the locks, so that the next write starts a new copy.
    lost.clear();
    copy.reset();
    EXPECT_FALSE(copies.Write(copy, write));
    EXPECT_TRUE(copy->path.startsWith(copies.Path()));
    // Takes the folder away under a copy that is still held; the next write has to make it anew.
    std::filesystem::remove_all(folder.Path("data"));
    EXPECT_FALSE(copies.Write(copy, write)) << "a program that cleans up may have removed the folder";
    EXPECT_EQ(folder.Read(copy->path.toStdString()), "second");
    EXPECT_TRUE(copies.LostFiles().empty()) << "its program still runs";
    const auto failing = [](const std::string&) {
        return std::make_error_code(std::errc::no_space_on_device);
    };
    EXPECT_EQ(copies.Write(copy, failing), std::errc::no_space_on_device);
    EXPECT_EQ(folder.Read(copy->path.toStdString()), "second") << "the former copy is better than none";
    // The lock is let go before the folders are removed. The place outside the temporary folder
    // would otherwise stay behind.
    copy.reset();
    std::filesystem::remove_all(place.toStdString());
    qunsetenv("XDG_DATA_HOME");
}

TEST(RecoveryFiles, AreLostTooWhenAnotherComputerWroteThem) {
    const TemporaryFolder folder;
    qputenv("XDG_DATA_HOME", QByteArray::fromStdString(folder.Path("data")));
    const RecoveryFolder copies("program", "copy");
    const std::string copy = "data/program/recovery/1.copy", lock = copy + ".lock";
    folder.Write(copy, "typed there");
    // The lock names a process on another computer, which can't be looked up from here. So the age
    // of the lock decides: a fresh one still holds, one of 5 minutes no longer does.
    folder.Write(lock, "1\nprogram\nanother-computer\n\n\n");
    EXPECT_TRUE(copies.LostFiles().empty()) << "it may still run there";
    std::filesystem::last_write_time(
        folder.Path(lock), std::filesystem::file_time_type::clock::now() - std::chrono::minutes(5));
    EXPECT_EQ(copies.LostFiles().size(), 1u);
    qunsetenv("XDG_DATA_HOME");
}

TEST(RecoveryFiles, KeepsFormerTextsAWeekWhateverTheClockSaid) {
    const TemporaryFolder folder;
    qputenv("XDG_DATA_HOME", QByteArray::fromStdString(folder.Path("data")));
    const RecoveryFolder copies("program", "copy");
    const std::string place = copies.PlaceOfDiscarded("/home/user/a.txt").toStdString();
    EXPECT_FALSE(platform::replaceFile(place, "former"));
    // Eight days are just more than the week for which texts are kept.
    auto makeOld = [&] {
        std::filesystem::last_write_time(
            place, std::filesystem::file_time_type::clock::now() - std::chrono::days(8));
    };
    makeOld();
    // The file looks eight days old at the first call, but a wrong clock could have caused that,
    // so neither this call nor the next may remove it. Once it is made old again after them, it
    // goes.
    for (const char* start : {"first", "second"}) {
        copies.RemoveOldDiscarded();
        EXPECT_TRUE(std::filesystem::exists(place)) << start;
    }
    makeOld();
    copies.RemoveOldDiscarded();
    EXPECT_FALSE(std::filesystem::exists(place));
    qunsetenv("XDG_DATA_HOME");
}

TEST(RecoveryFiles, ListsFormerTextsByFolderAndName) {
    const TemporaryFolder folder;
    qputenv("XDG_DATA_HOME", QByteArray::fromStdString(folder.Path("data")));
    const RecoveryFolder copies("program", "copy");
    for (const auto& [former, listed] : {std::pair{"/home/user/north/a.txt", " a (north).txt"},
                                         std::pair{"/a.txt", " a.txt"}, std::pair{"a.txt", " a.txt"}}) {
        const QString place = copies.PlaceOfDiscarded(former);
        EXPECT_TRUE(place.endsWith(listed)) << place.toStdString();
        EXPECT_EQ(copies.FormerPath(place), former);
    }
    qunsetenv("XDG_DATA_HOME");
}

TEST(RecoveryFiles, KeepsFormerTextsElsewhereUntilThereIsRoom) {
    const TemporaryFolder folder;
    folder.Write("data", "no folder");
    qputenv("XDG_DATA_HOME", QByteArray::fromStdString(folder.Path("data")));
    const RecoveryFolder copies("program", "copy");
    const QString place = copies.PlaceOfDiscarded("/home/user/a.txt");
    EXPECT_FALSE(platform::replaceFile(place.toStdString(), "former"));
    EXPECT_EQ(copies.FolderOfDiscarded(), QFileInfo(place).path());
    EXPECT_TRUE(copies.FormerPath(place).has_value());

    std::filesystem::remove(folder.Path("data"));
    // Asking for the folder is what moves the texts: it finds that the usual one can be made now,
    // brings the file over under the same name and removes the other place.
    const QString usual = copies.FolderOfDiscarded();
    EXPECT_TRUE(usual.toStdString().starts_with(folder.Path("data")));
    EXPECT_EQ(folder.Read((usual + '/' + QFileInfo(place).fileName()).toStdString()), "former");
    EXPECT_FALSE(QFileInfo::exists(QFileInfo(place).path()));
    qunsetenv("XDG_DATA_HOME");
}

TEST(RecoveryFiles, KeepFormerTextsWhereAnotherDiskIsStillFull) {
    const TemporaryFolder folder;
    // /dev/shm is usually a file system of its own, so a file can't just be renamed into it but
    // has to be copied. The name of the temporary folder keeps tests that run at once apart.
    const std::filesystem::path data = "/dev/shm" / std::filesystem::current_path().filename();
    std::ofstream(data) << "no folder";
    qputenv("XDG_DATA_HOME", QByteArray::fromStdString(data));
    const RecoveryFolder copies("program", "copy");
    const QString place = copies.PlaceOfDiscarded("/home/user/a.txt");
    EXPECT_FALSE(platform::replaceFile(place.toStdString(), "former"));
    std::filesystem::remove(data);
    {
        // With a limit of 0 no file can grow, so the copying fails as on a full disk. The text
        // must then stay where it was, and the limit ends with the block.
        const FileSizeLimit full(0);
        EXPECT_EQ(copies.FolderOfDiscarded(), QFileInfo(place).path());
    }
    EXPECT_EQ(folder.Read(place.toStdString()), "former");
    QFile::remove(place);
    copies.FolderOfDiscarded();
    // Lies outside the temporary folder, which therefore doesn't remove it.
    std::filesystem::remove_all(data);
    qunsetenv("XDG_DATA_HOME");
}
