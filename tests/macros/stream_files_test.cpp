/*
 * Lets macros read and write files that have no position or usable size: a named pipe and a file
 * under /proc. Opening one end of a pipe waits for the other, so RunBeside gives the other end to
 * a second thread while the macro runs. The last test leaves the other end unopened on purpose, to
 * see that a waiting macro neither blocks a second script thread nor resists being halted.
 */
#include <sys/stat.h>

#include <atomic>
#include <thread>

#include "macros.h"
#include "temporary_folder.h"

// Files without positions: pipes, and what the system makes up when it is read.

namespace {

class StreamFiles : public Macros {
protected:
    void SetUp() override {
        Macros::SetUp();
        // Lies in the temporary folder, where the macros find it under the same relative name.
        ASSERT_EQ(mkfifo("pipe", 0600), 0);
    }

    // Runs the macro "main" while another thread works at the other end of its pipe.
    template <typename Work>
    std::string RunBeside(Work&& work) {
        // Joined when the function returns, so callers may read what the work has written.
        std::jthread other(work);
        return Run("main");
    }

    TemporaryFolder folder;
};

}  // namespace

TEST_F(StreamFiles, AreReadInOrderToTheirEnd) {
    Compile("main", R"(
        Sub Main
            Dim text As String, n As Integer
            Open "pipe" For Input As #1
            Input #1, n
            Print n;
            While Not Eof(1)
                Line Input #1, text
                Print text; "|";
            Wend
            Close
        End Sub)");
    std::string text = "12\r\nfirst line\nsecond\n" + std::string(6000, 'x');
    // The flush sends the text in two parts, so the reader must not take a pause for the end. The
    // stream is closed at the end of the statement, which is what ends the file; "end" counts as a
    // line without a line end.
    EXPECT_EQ(RunBeside([&] { std::ofstream("pipe") << text << std::flush << "\nend"; }),
              " 12 first line|second|" + std::string(6000, 'x') + "|end|");

    Compile("main", R"(
        Sub Main
            Dim text As String
            Open "/proc/self/status" For Input As #1
            If Eof(1) Then Error 62
            Line Input #1, text
            Print Left(text, 5); Eof(1)
        End Sub)");
    // Linux reports a size of 0 for this file, so an Eof that relied on the size would lead to
    // error 62.
    EXPECT_EQ(Run("main"), "Name: 0 ");
}

TEST_F(StreamFiles, AreWrittenInOrder) {
    Compile("main", R"(
        Sub Main
            Dim i As Integer
            Open "pipe" For Output As #1
            For i = 1 To 20000
                Print #1, i
            Next
            Close
        End Sub)");
    // The 20000 lines come to some 169000 bytes, more than a Linux pipe holds by default, so the
    // macro has to wait for the reader in between.
    std::string last, line;
    EXPECT_EQ(RunBeside([&] {
                  for (std::ifstream pipe("pipe"); std::getline(pipe, line);) last = line;
              }),
              "");
    // getline takes away the \n and leaves the \r of the line end.
    EXPECT_EQ(last, " 20000 \r");
}

// Whoever waits for the other end of a pipe can be halted, and disturbs nobody.
TEST_F(StreamFiles, LetOthersWorkWhileOneWaits) {
    // One macro waits for a writer, the other for a reader, and neither ever comes.
    constexpr const char* waits[] = {"Open path For Input As #1\nLine Input #1, text\n",
                                     "Close\nOpen path For Output As #1\n"};
    for (const char* waiting : waits) {
        // Work changes the same variable text and opens a file of its own, so it would hang if the
        // waiting thread kept hold of the variables or of the files.
        Compile("waits",
                "Dim path As String, text As String\nSub Main\npath = \"pipe\"\n" + std::string(waiting) +
                    "End Sub\nSub Work\ntext = text & \"x\"\nOpen \"other\" For Output As #2\nClose #2\n"
                    "Print \"works\";\nEnd Sub\n");
        ORX_MODULE module = 0;
        ASSERT_EQ(OrxLoad(instance, "waits", &module), 0);
        orxThread* second = nullptr;
        ASSERT_EQ(OrxCreateThread(instance, &second), 0);
        ORX_ERROR outcome = 0;
        std::atomic<bool> hasEnded = false;
        {
            std::jthread runner([&] {
                outcome = OrxRun(second, "waits", "");
                hasEnded = true;
            });
            ORX_THREAD_INFO info{};
            // Goes on once the macro runs, or has ended too early, which would otherwise make this
            // loop endless.
            while (info.state != ORX_THREAD_RUNNING && !hasEnded)
                OrxGetThreadInfo(second, &info, sizeof info);
            uint16_t work = 0;
            ASSERT_EQ(OrxFindProc(instance, module, "Work", &work), 0);
            shown.clear();
            EXPECT_EQ(OrxCallProc(thread, module, work, nullptr), 0);
            EXPECT_EQ(shown, "works");
            while (!hasEnded) OrxThreadHalt(second);
        }
        // The runner was joined at the end of the block, so its outcome can be read.
        EXPECT_EQ(outcome, ORX_HALTED) << waiting;
        EXPECT_EQ(OrxKillThread(second), 0);
    }
}
