/*
 * Runs macros that wait for SQLite, a pipe, an endless copy or a conversation with another
 * program. ExpectToHalt shows that such a wait can be ended from another thread. Other tests set a
 * desktop whose dispatch function runs further macros while the first one waits, and check that
 * neither disturbs the other's connections or files. The last one has several threads talk to one
 * server at the same time.
 */
#include <sys/stat.h>

#include <filesystem>
#include <fstream>
#include <functional>

#include "platform/conversations/conversation_server.h"
#include "threads/shared_instance.h"

// Macros that wait for databases and other programs.

namespace {

class WaitingMacros : public SharedInstance {
protected:
    using Clock = std::chrono::steady_clock;

    void SetUp() override {
        // Set before the instance exists and before threads start, as changing the environment
        // while others read it is not safe. What is kept under this variable goes away with the
        // folder.
        setenv("XDG_RUNTIME_DIR", folder.Path("").c_str(), 1);
        SharedInstance::SetUp();
    }
    void TearDown() override {
        SharedInstance::TearDown();
        unsetenv("XDG_RUNTIME_DIR");
    }

    // Halts the macro once, when it has waited for a while.
    void ExpectToHalt(
        const char* module, const std::function<void()>& meanwhile = [] {}) {
        // The macro runs on a worker, so that this thread is free to halt it.
        orxThread* thread = nullptr;
        ASSERT_EQ(OrxCreateThread(instance, &thread), 0);
        std::atomic<bool> isOver = false;
        std::jthread worker([&] {
            EXPECT_EQ(OrxRun(thread, module, ""), ORX_HALTED);
            isOver = true;
        });
        // Time for the macro to get into its wait. meanwhile then runs while it is still waiting.
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        meanwhile();
        // Had the macro ended by itself, the halt would prove nothing.
        EXPECT_FALSE(isOver);
        Clock::time_point start = Clock::now();
        EXPECT_EQ(OrxThreadHalt(thread), 0);
        worker.join();
        // Measures from the halt to the end of the run, as the worker has been joined. A halt that
        // only works once the wait is over would take too long.
        EXPECT_LT(Clock::now() - start, std::chrono::seconds(10));
        EXPECT_EQ(OrxKillThread(thread), 0);
    }
};

class Echo : public platform::ConversationServer {
public:
    Echo() : ConversationServer("Echo") {}

private:
    using Message = platform::ConversationMessage;

    bool Accepts(const std::string&) override { return true; }
    void Received(platform::Conversation& client, const Message& message) override {
        // The answer is the question's item, with the zero that ends a text. The macro gets it
        // back without that zero.
        client.Reply(message, message.item + '\0');
    }
};

}  // namespace

TEST_F(WaitingMacros, LeaveOthersTheirConnections) {
    // The recursion has no condition that ends it, so the count never comes and the query runs
    // until it is halted.
    ASSERT_EQ(Compile("slow", R"(
        Sub Main
            Dim c As Long, i As Integer
            c = SQLOpen("DRIVER=SQLite3;DATABASE=slow.db")
            i = SQLExecQuery(c, "WITH RECURSIVE n(p) AS (SELECT 1 UNION ALL SELECT p + 1 FROM n) SELECT count(*) FROM n")
        End Sub)"),
              0);
    ASSERT_EQ(Compile("quick", R"(
        Sub Main
            Dim c As Long
            c = SQLOpen("DRIVER=SQLite3;DATABASE=quick.db")
            If SQLExecQuery(c, "SELECT 1") <> 1 Or SQLClose(c) <> 0 Then Error 1000
        End Sub)"),
              0);
    // quick has its own database and thread. If the slow query kept others from their connections,
    // this run would not come back.
    ExpectToHalt("slow.orb", [&] {
        orxThread* thread = nullptr;
        ASSERT_EQ(OrxCreateThread(instance, &thread), 0);
        EXPECT_EQ(OrxRun(thread, "quick.orb", ""), 0);
        EXPECT_EQ(OrxKillThread(thread), 0);
    });
}

TEST_F(WaitingMacros, LeaveDatabasesThatDoNotAnswer) {
    // The first connection holds the lock, so the second waits for it. Its timeout of 5000 is far
    // longer than the 300 milliseconds before the halt.
    ASSERT_EQ(Compile("locked", R"(
        Sub Main
            Dim c As Long, d As Long, i As Integer
            c = SQLOpen("DRIVER=SQLite3;DATABASE=locked.db")
            i = SQLExecQuery(c, "BEGIN EXCLUSIVE")
            d = SQLOpen("DRIVER=SQLite3;DATABASE=locked.db;Timeout=5000")
            i = SQLExecQuery(d, "SELECT * FROM sqlite_master")
        End Sub)"),
              0);
    // Here the fetch waits, not the query: StepAPI makes the driver get rows one by one. The first
    // retrieve finds 1, and the second looks for another p below 2 without end.
    ASSERT_EQ(Compile("rows", R"(
        Sub Main
            Dim c As Long, i As Integer, row(0, 0)
            c = SQLOpen("DRIVER=SQLite3;DATABASE=rows.db;StepAPI=1")
            i = SQLExecQuery(c, "WITH RECURSIVE n(p) AS (SELECT 1 UNION ALL SELECT p + 1 FROM n) SELECT p FROM n WHERE p < 2")
            If SQLRetrieve(c, row) <> 1 Or row(0, 0) <> "1" Then Error 1000
            i = SQLRetrieve(c, row)
        End Sub)"),
              0);
    ExpectToHalt("locked.orb");
    ExpectToHalt("rows.orb");
}

// Meanwhile the host's windows may run others, or fail.
TEST_F(WaitingMacros, LetTheirHostWork) {
    // Long enough for the host to be called during the query, but it ends by itself and has to
    // give its result.
    ASSERT_EQ(Compile("wait", R"(
        Sub Main
            Dim c As Long
            c = SQLOpen("DRIVER=SQLite3;DATABASE=wait.db")
            If SQLExecQuery(c, "WITH RECURSIVE n(p) AS (SELECT 1 UNION ALL SELECT p + 1 FROM n WHERE p < 500000) SELECT count(*) FROM n") <> 1 Then Error 1000
            If SQLExecQuery(c, "SELECT 1") <> 1 Or SQLClose(c) <> 0 Then Error 1000
        End Sub)"),
              0);
    // Static, as dispatch is a plain function. It is reset for when the test is repeated in one
    // process.
    static int depth;
    depth = 0;
    ORX_DESKTOP desktop{};
    desktop.dispatch = [](orxInstance* host) -> int16_t {
        // The first call runs the macro at depth 1, its wait calls again and runs one at depth 2,
        // and the next call throws. The waiting macros must still end with 0. It throws before
        // counting, so the depth stays right.
        if (depth == 2) throw std::runtime_error("a window fails");
        depth++;
        orxThread* thread = nullptr;
        EXPECT_EQ(OrxCreateThread(host, &thread), 0);
        EXPECT_EQ(OrxRun(thread, "wait.orb", ""), 0);
        EXPECT_EQ(OrxKillThread(thread), 0);
        depth--;
        return 1;
    };
    ASSERT_EQ(OrxSetDesktop(instance, &desktop, sizeof desktop), 0);
    auto threadCount = [] {
        // Linux lists each thread of the process as an entry in this folder.
        return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {});
    };
    const auto before = threadCount();
    // Three rounds, so that threads left behind by each wait would add up.
    for (int i = 0; i < 3; i++) desktop.dispatch(instance);
    const Clock::time_point end = Clock::now() + std::chrono::seconds(10);
    while (threadCount() > before + 1 && Clock::now() < end) std::this_thread::yield();  // they are ending
    EXPECT_LE(threadCount(), before + 1) << "One waits for more work";
}

// One that runs meanwhile can't use the connection, and leaves its errors alone.
TEST_F(WaitingMacros, KeepTheirConnections) {
    // max(p) > 0 is 1, which makes the number -9223372036854775808, and its positive value doesn't
    // fit into 64 bits. The error needs the maximum, so it comes only after all 300000 rows, when
    // the other macro has long been refused. SQLError must still tell of the overflow.
    ASSERT_EQ(Compile("fail", R"(
        Global waiting As Long
        Sub Main
            Dim i As Integer, e(0, 2)
            waiting = SQLOpen("DRIVER=SQLite3;DATABASE=wait.db")
            i = SQLExecQuery(waiting, "WITH RECURSIVE n(p) AS (SELECT 1 UNION ALL SELECT p + 1 FROM n WHERE p < 300000) SELECT abs(-9223372036854775807 - (max(p) > 0)) FROM n")
            SQLError e
            If i <> -1 Or InStr(e(0, 2), "overflow") = 0 Then Error 1000
        End Sub)"),
              0);
    // Both modules declare the global, so this one knows the connection that is in use. For a
    // second each of its queries has to fail with -1.
    ASSERT_EQ(Compile("meddle", R"(
        Global waiting As Long
        Sub Main
            Dim start As Double
            start = Timer
            Do While Timer < start + 1
                If SQLExecQuery(waiting, "SELECT 1") <> -1 Then Error 1000
            Loop
        End Sub)"),
              0);
    // Created once here, outside dispatch, which can't capture anything and so needs it to be
    // static.
    static orxThread* other;
    ASSERT_EQ(OrxCreateThread(instance, &other), 0);
    ORX_DESKTOP desktop{};
    desktop.dispatch = [](orxInstance*) -> int16_t {
        EXPECT_EQ(OrxRun(other, "meddle.orb", ""), 0);
        return 1;
    };
    ASSERT_EQ(OrxSetDesktop(instance, &desktop, sizeof desktop), 0);
    orxThread* thread = nullptr;
    ASSERT_EQ(OrxCreateThread(instance, &thread), 0);
    EXPECT_EQ(OrxRun(thread, "fail.orb", ""), 0);
    for (orxThread* ended : {thread, other}) EXPECT_EQ(OrxKillThread(ended), 0);
}

// Nobody reads the pipe, which holds less than the macro writes, before the other one has tried to close it.
TEST_F(WaitingMacros, KeepTheirFiles) {
    // The semicolon leaves out the line end, so 5 times 30000 characters make exactly 150000.
    ASSERT_EQ(Compile("write", R"(
        Sub Main
            Dim i As Integer
            Open "pipe" For Output As #1
            For i = 1 To 5
                Print #1, String(30000, "x");
            Next
            Close
        End Sub)"),
              0);
    // Close without a number means all files, so it would take the pipe from the writer if it
    // reached it.
    ASSERT_EQ(Compile("close", "Sub Main\nClose\nEnd Sub\n"), 0);
    ASSERT_EQ(mkfifo("pipe", 0600), 0);
    static orxThread* other;
    static std::atomic<bool> isRefused;
    isRefused = false;
    ASSERT_EQ(OrxCreateThread(instance, &other), 0);
    ORX_DESKTOP desktop{};
    desktop.dispatch = [](orxInstance*) -> int16_t {
        // Refusing is the expected result, and it is the sign for the reader to begin.
        if (OrxRun(other, "close.orb", "") != 0) isRefused = true;
        return 1;
    };
    ASSERT_EQ(OrxSetDesktop(instance, &desktop, sizeof desktop), 0);
    orxThread* thread = nullptr;
    ASSERT_EQ(OrxCreateThread(instance, &thread), 0);
    std::atomic<bool> isOver = false;
    std::size_t received = 0;
    // Opening a pipe waits for the other end, so the reader needs a thread of its own and has to
    // start before the macro.
    std::jthread reader([&] {
        std::ifstream pipe("pipe");
        while (!isRefused && !isOver) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        received = std::string(std::istreambuf_iterator<char>(pipe), {}).size();
    });
    EXPECT_EQ(OrxRun(thread, "write.orb", ""), 0);
    // Lets the reader go also when the macro ended without a refusal.
    isOver = true;
    reader.join();
    // Read after the join, so the count is final. Nothing may be missing although the other macro
    // tried to close the file.
    EXPECT_EQ(received, 150000u);
    for (orxThread* ended : {thread, other}) EXPECT_EQ(OrxKillThread(ended), 0);
}

TEST_F(WaitingMacros, StopCopying) {
    // The source has no end and the target takes everything, so only a halt stops the copy.
    ASSERT_EQ(Compile("copy", "Sub Main\nFileCopy \"/dev/zero\", \"/dev/null\"\nEnd Sub\n"), 0);
    ExpectToHalt("copy.orb");
}

TEST_F(WaitingMacros, HaveChannelsOfTheirOwn) {
    // The question holds the channel's number, so an answer meant for another channel is noticed:
    // the second one on channel 3 is "text 32".
    ASSERT_EQ(Compile("ask", R"(
        Sub Main
            Dim channel As Integer, s As String, i As Integer
            channel = DDEInitiate("Echo", "anything")
            For i = 1 To 5
                s = "text " & channel & i
                If DDERequest(channel, s) <> s Then Error 1000
            Next
            DDETerminate channel
        End Sub)"),
              0);
    Echo echo;
    // Start returns something that counts as false when it worked.
    ASSERT_FALSE(echo.Start());
    std::atomic<bool> isOver = false;
    // Declared after the server and the flag it uses, so it is joined before they go.
    std::jthread server([&] {
        while (!isOver) echo.HandleWaiting(10);
    });
    RunWorkers([&](orxThread* thread, int) { EXPECT_EQ(OrxRun(thread, "ask.orb", ""), 0); });
    // Without this the server's loop would go on, and its join at the end of the test would never
    // return.
    isOver = true;
}
