/*
 * Checks what file numbers allow: opening in each mode, sharing one file among several numbers,
 * positions and locked regions. A test opens real files through the routines and then compares
 * error numbers, positions or the content on disk. Open files belong to the instance, so a number
 * stays in use until Close, Reset or OrxReset frees it, and later steps of a test often depend on
 * what earlier ones left open.
 */
#include "file_caller.h"

using enum BuiltinId;

class FileTable : public FileCaller {
protected:
    int OpenError(const char* name, int mode, int number = 1, int recordLength = 0) {
        return ErrorOf([&] { Open(name, mode, number, recordLength); });
    }
};

TEST_F(FileTable, OpeningMakesKeepsOrEmptiesTheFile) {
    // Caught by hand because the message is checked too, and ErrorOf gives only the number.
    try {
        Open("nofile.txt", forInput);
        FAIL();
    } catch (const orxError& error) {
        EXPECT_EQ(error.code, 53);
        EXPECT_EQ(error.text, "File 'nofile.txt' not found");
    }
    Make("Old.txt", "old text");
    // The bad record length has to be noticed before the file is opened for output, or its content
    // would be lost.
    EXPECT_EQ(OpenError("Old.txt", forOutput, 1, -1), 5);
    EXPECT_EQ(ContentOf("Old.txt"), "old text");
    Open(".\\OLD.TXT", forAppend);
    // Positions start at 1, so behind the 8 bytes of "old text" the next one is 9.
    EXPECT_EQ(Call<int32_t>(Seek, int16_t{1}), 9);
    Close();
    Open("old.txt", forOutput);
    EXPECT_EQ(ContentOf("Old.txt"), "");
    // Number 1 is still open for output, hence number 2.
    Open("new.bin", forBinary, 2);
    EXPECT_TRUE(std::filesystem::exists("new.bin"));
}

TEST_F(FileTable, NamesAndNumbersThatCannotBeAreRefused) {
    std::filesystem::create_directory("folder");
    EXPECT_EQ(OpenError("", forOutput), 52);
    // Valid numbers run from 1 to 255.
    EXPECT_EQ(OpenError("a", forOutput, 0), 52);
    EXPECT_EQ(OpenError("a", forOutput, 256), 52);
    EXPECT_EQ(OpenError("a*", forOutput), 64);
    EXPECT_EQ(OpenError("Q:a", forOutput), 68);
    EXPECT_EQ(OpenError("nowhere/a", forOutput), 76);
    EXPECT_EQ(OpenError("folder", forInput), 70);
    // Number 1 is still free after all these refusals, so a failed Open leaves nothing behind in
    // the table.
    Open("a", forOutput);
    EXPECT_EQ(OpenError("b", forOutput), 55);
    // Closing a number that is out of range or not open raises nothing.
    for (int16_t number : {0, 300, 2}) EXPECT_EQ(ErrorOf([&] { Call<void>(BuiltinId::Close, number); }), 0);
}

TEST_F(FileTable, AReadOnlyFileIsThatForEveryone) {
    Make("fixed", "abc");
    std::filesystem::permissions("fixed", std::filesystem::perms::owner_read);
    // An account that the system lets write anyway, such as root, must get the same refusal, so
    // the file's permissions have to decide.
    EXPECT_EQ(OpenError("fixed", forOutput), 70);
    EXPECT_EQ(OpenError("fixed", forAppend), 70);
    EXPECT_EQ(ContentOf("fixed"), "abc");
    // Binary mode opens the file even though it cannot be written.
    EXPECT_EQ(OpenError("fixed", forBinary), 0);
}

TEST_F(FileTable, OneFileUnderSeveralNumbers) {
    constexpr int lockReadWrite = 0x400;
    Make("a", "");
    std::filesystem::create_symlink("a", "link");
    Open("a", forInput);
    EXPECT_EQ(OpenError("A", forInput, 2), 0);
    // The link is recognised as the file already open under number 1. Reading twice is allowed,
    // but writing beside a reader is not.
    EXPECT_EQ(OpenError("link", forOutput, 3), 55);
    Call<void>(Reset);
    Open("a", forBinary);
    EXPECT_EQ(OpenError("a", forRandom, 2), 0);
    // Binary and random access may share a file with each other, but not with a sequential mode.
    EXPECT_EQ(OpenError("a", forInput, 3), 55);
    Call<void>(Reset);
    Open("a", forBinary | lockReadWrite);
    EXPECT_EQ(OpenError("a", forBinary, 2), 70);
}

TEST_F(FileTable, FindsTheLowestFreeNumber) {
    Make("a", "");
    for (int number = 1; number < 256; number++) {
        EXPECT_EQ(Call<int16_t>(FreeFile), number);
        Open("a", forInput, number);
    }
    // With all 255 numbers taken the answer is 0, not an error.
    EXPECT_EQ(Call<int16_t>(FreeFile), 0);
    EXPECT_EQ(OrxReset(instance), 0);
    EXPECT_EQ(Call<int16_t>(FreeFile), 1);
}

TEST_F(FileTable, PositionsCountRecordsBytesOrBlocks) {
    auto position = [&](int number) {
        auto file = int16_t(number);
        return std::pair(Call<int32_t>(Seek, file), Call<int32_t>(Loc, file));
    };
    Make("a", std::string(300, 'x'));
    Open("a", forRandom, 1, 10);
    Call<void>(SetSeek, int16_t{1}, int32_t{3});
    // Seek gives the next record and Loc the last one, so they differ by one.
    EXPECT_EQ(position(1), std::pair(3, 2));
    // The record length of 100 has no effect in binary mode: position 3 is byte 3.
    Open("a", forBinary, 2, 100);
    Call<void>(SetSeek, int16_t{2}, int32_t{3});
    EXPECT_EQ(position(2), std::pair(3, 2));
    EXPECT_EQ(ErrorOf([&] { Call<void>(SetSeek, int16_t{2}, int32_t{0}); }), 63);
    Call<void>(Reset);

    Open("a", forInput);
    TextOf(Input, int16_t{299}, int16_t{1});
    // For sequential files Loc counts blocks of 128 bytes: 299 / 128 gives 2.
    EXPECT_EQ(position(1), std::pair(300, 2));
    EXPECT_EQ(Call<int16_t>(Eof, int16_t{1}), 0);
    TextOf(Input, int16_t{1}, int16_t{1});
    // True is -1 in BASIC.
    EXPECT_EQ(Call<int16_t>(Eof, int16_t{1}), -1);
    EXPECT_EQ(Call<int32_t>(Lof, int16_t{1}), 300);
    Open("b", forOutput, 2);
    EXPECT_EQ(ErrorOf([&] { Call<int16_t>(Eof, int16_t{2}); }), 54);
    EXPECT_EQ(ErrorOf([&] { Call<int16_t>(Eof, int16_t{3}); }), 52);
}

TEST_F(FileTable, LockedRegionsBelongToOneNumber) {
    // Without the `lock` bit the same call unlocks. The routine takes the last record before the
    // first, which the lambda turns round.
    constexpr int16_t one = 2, range = 0, whole = 3, lock = 4;
    auto change = [&](int flags, int first, int last, int number = 1) {
        return ErrorOf(
            [&] { Call<void>(FileLock, int16_t(flags), int32_t{last}, int32_t{first}, int16_t(number)); });
    };
    Make("a", std::string(100, 'x'));
    Open("a", forRandom, 1, 10);
    Open("a", forRandom, 2, 10);
    EXPECT_EQ(change(lock | range, 5, 3), 63);
    EXPECT_EQ(change(lock | one, 0, 0), 63);
    EXPECT_EQ(change(lock | range, 3, 5), 0);
    EXPECT_EQ(change(lock | one, 5, 0, 2), 70);
    EXPECT_EQ(change(lock | one, 6, 0, 2), 0);
    // Unlocking must name exactly the region that was locked: record 3 alone is not 3 to 5.
    EXPECT_EQ(change(one, 3, 0), 70);
    EXPECT_EQ(change(range, 3, 5), 0);
    // Number 2 still holds record 6, which stands in the way of a lock on the whole file until
    // closing number 2 releases it.
    EXPECT_EQ(change(lock | whole, 0, 0), 70);
    Close(2);
    EXPECT_EQ(change(lock | whole, 0, 0), 0);
}
