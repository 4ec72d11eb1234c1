/*
 * Tests that the runtime's buffering of files stays hidden from others who use the same file.
 * Functions that the fixture registers read or rewrite the file through a stream of their own in
 * the middle of a macro, so they meet what the file really holds at that moment. Further tests use
 * a second file number, a second thread and a limit on the file's size.
 */
#include <chrono>
#include <fstream>
#include <thread>

#include "core/orx_class.h"
#include "file_contents.h"
#include "file_size_limit.h"
#include "macros.h"
#include "temporary_folder.h"

// What macros write waits in memory for a while, and so does what they have read ahead. Nobody may notice.

namespace {

class HeldFiles : public Macros {
protected:
    void SetUp() override {
        Macros::SetUp();
        OrxRegisterFunctions(instance,
                             {OrxMethod<&ShowFile>("ShowFile"), OrxMethod<&ChangeFile>("ChangeFile")});
    }

    static int32_t ShowFile() {
        shown += '[' + contentsOf("file") + ']';
        return 0;
    }
    static int32_t ChangeFile() {
        // Opened without truncating, so the file must exist. The new text has the same 21 bytes as
        // the old, so the macro's position stays at the start of a line.
        std::fstream("file") << "new 1\r\nnew 2\r\nnew 3\r\n";
        return 0;
    }

    TemporaryFolder folder;
};

}  // namespace

TEST_F(HeldFiles, AreWrittenBeforeAnybodyLooks) {
    // Seek puts "-" over the second a. Then "end" and its line end take bytes 3 to 7 of 8, which
    // leaves the last "\n" of the old text.
    EXPECT_EQ(RunMain(R"(
        Dim n As Integer, t As String
        Open "file" For Output As #1
        Print #1, "a";
        Print #1, "a"
        n = ShowFile()
        Print #1, "b";
        Print #1, "c"
        Print FileLen("file"); Lof(1);
        Seek #1, 2
        Print #1, "-";
        n = ShowFile()
        Print #1, "end"
        Close
        n = ShowFile()
        Open "file" For Binary As #1
        Open "file" For Binary As #2
        n = 12345
        Put #1, , n
        n = 0
        Get #2, , n
        Print n;)"),
              "[aa\r\n] 8  8 [a-\r\nbc\r\n][a-end\r\n\n] 12345 ");
}

// A macro that computes for long calls nobody.
TEST_F(HeldFiles, AreWrittenWithinMoments) {
    // Halts the macro once all three lines are in the file; its empty loop has no other end.
    std::jthread reader([&] {
        while (folder.Read("file") != "1\r\n2\r\n3\r\n")
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        OrxThreadHalt(thread);
    });
    folder.Write("file", "");
    Compile("main", R"(
        Sub Main
            Open "file" For Output As #1
            Print #1, "1"
            Print #1, "2"
            Print #1, "3"
            Do: Loop
        End Sub)");
    EXPECT_EQ(OrxRun(thread, "main", ""), ORX_HALTED);
}

TEST_F(HeldFiles, AreReadAnewWhenOthersMayHaveChangedThem) {
    folder.Write("file", "old 1\r\nold 2\r\nold 3\r\n");
    // Input$ takes "new 3" without its line end, so the next line is empty, and then the file is
    // over.
    EXPECT_EQ(RunMain(R"(
        Dim n As Integer, t As String
        Open "file" For Input As #1
        Line Input #1, t: Print t;
        n = ChangeFile()
        Line Input #1, t: Print t;
        Print Eof(1); Input$(5, #1);
        Line Input #1, t: Print Len(t); Eof(1))"),
              "old 1new 2 0 new 3 0 -1 ");
}

TEST_F(HeldFiles, TellOfAFullDiskAtOnce) {
    // 98 characters and the line end make 100, which just fits. The next Print reports the failure
    // itself, before Close.
    FileSizeLimit limit(100);
    EXPECT_EQ(RunMain(R"(
        On Error Resume Next
        Open "file" For Output As #1
        Print #1, String$(98, "x")
        Print Err;
        Print #1, "y"
        Print Err;
        Close
        Print Err)"),
              " 0  61  61 ");
}
