/*
 * Covers what a host can set on an instance: the statement callback and how often it comes, the
 * error text callback, lists of event callbacks and the source path. The fixture gives each test a
 * fresh instance and ends it afterwards. Statements are not really run; a helper steps the
 * instance's countdown the way they would.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "core/instance/instance.h"

namespace {

class Settings : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(OrxInitiate(&instance, 0), 0); }
    void TearDown() override { EXPECT_EQ(OrxTerminate(instance), 0); }

    // How many of these statements ask the host.
    int Asked(int statements) {
        StatementCadence& cadence = instance->callbacks.cadence;
        int asked = 0;
        for (int i = 0; i < statements; i++) {
            // Each pass stands for one statement. The cadence is questioned only once the
            // countdown has dropped below zero, and it is told of each asking so that it can begin
            // the next interval.
            cadence.KeepCountdown(cadence.Countdown() - 1);
            if (cadence.Countdown() >= 0 || !cadence.IsDue()) continue;
            asked++;
            cadence.Asked();
        }
        return asked;
    }

    orxInstance* instance = nullptr;
};

ORX_ERROR answerStatement(ORX_ERROR) {
    return 0;
}
ORX_ERROR answerStatementEx(ORX_ERROR, orxContext*) {
    return 0;
}

// Shared by both event callbacks and not reset by the fixture, so a test must zero it before
// counting.
int eventsHeard = 0;
ORX_ERROR stayQuiet(int32_t, orxContext*) {
    return eventsHeard++, ORX_ERROR{0};
}
ORX_ERROR answerFive(int32_t, orxContext*) {
    return eventsHeard++, ORX_ERROR{5};
}

}  // namespace

TEST_F(Settings, StatementCallbackComesAsOftenAsAsked) {
    // A negative count is a number of statements: -10 asks at every tenth. A positive one is a
    // time in milliseconds, so 20000 does not come round within the loop, and 0 turns asking off.
    struct {
        int16_t count;
        int askedIn100;
    } cases[] = {{-10, 10}, {1, 100}, {-1, 100}, {0, 0}, {20000, 0}};
    for (auto [count, asked] : cases) {
        OrxSetCallBack(instance, answerStatement, count);
        EXPECT_EQ(Asked(100), asked) << count;
        int16_t stored = 99;
        ORX_STATEMENT_CALLBACK callback = nullptr;
        EXPECT_EQ(OrxGetCallBack(instance, &callback, &stored), 0);
        EXPECT_EQ(stored, count);
    }
    OrxSetCallBack(instance, answerStatement, 20);
    // Sleeping past the 20 ms makes the first statement due; the other four fall into the next
    // interval, which leaves one asking.
    std::this_thread::sleep_for(std::chrono::milliseconds(21));
    EXPECT_EQ(Asked(5), 1);
    OrxSetCallBack(instance, nullptr, 1);
    EXPECT_EQ(Asked(100), 0);
}

TEST_F(Settings, CallbacksWithContextAreNotReadAsPlainOnes) {
    ORX_STATEMENT_CALLBACK plain = nullptr;
    ORX_STATEMENT_CALLBACK_EX withContext = nullptr;
    int16_t count = 0, form = 0;
    OrxSetCallBackEx(instance, answerStatementEx, -3, 1);
    // The plain getter cannot hand out a callback of the other signature, so it answers with an
    // error.
    EXPECT_EQ(OrxGetCallBack(instance, &plain, &count), -2555);
    EXPECT_EQ(OrxGetCallBackEx(instance, &withContext, &count, &form), 0);
    EXPECT_TRUE(withContext == answerStatementEx && count == -3 && form == 1);

    ORX_ERRORTEXT_CALLBACK text = nullptr;
    OrxSetErrorTextCallBackEx(instance, [](orxContext*, ORX_ERROR, char*, uint16_t) { return uint16_t{0}; });
    EXPECT_EQ(OrxGetErrorTextCallBack(instance, &text), -2555);
}

TEST_F(Settings, CallbackListsKeepTheirOrderAndStopAtAnAnswer) {
    // Kind 9 is refused. The row before it stays registered, and the row after it is not reached.
    const ORX_CALLBACK rows[] = {{ORX_CALLBACK_THREAD_CREATED, answerFive},
                                 {static_cast<ORX_CALLBACK_KIND>(9), answerFive},
                                 {ORX_CALLBACK_MODULE_LOADED, answerFive}};
    EXPECT_EQ(OrxRegisterCallbacks(instance, 3, rows), -2488);
    EXPECT_EQ(runHostCallbacks(ORX_CALLBACK_THREAD_CREATED, *instance), 5);
    EXPECT_EQ(runHostCallbacks(ORX_CALLBACK_MODULE_LOADED, *instance), 0);

    const ORX_CALLBACK more[] = {{ORX_CALLBACK_MODULE_LOADED, stayQuiet},
                                 {ORX_CALLBACK_MODULE_LOADED, answerFive},
                                 {ORX_CALLBACK_MODULE_LOADED, stayQuiet}};
    EXPECT_EQ(OrxRegisterCallbacks(instance, 3, more), 0);
    eventsHeard = 0;
    EXPECT_EQ(runHostCallbacks(ORX_CALLBACK_MODULE_LOADED, *instance), 5);
    // The first callback returns 0 and lets the next one run; the 5 of the second ends the list,
    // so the third is not heard.
    EXPECT_EQ(eventsHeard, 2);
}

TEST_F(Settings, PathsAreCutToTheBuffer) {
    char buffer[10] = "untouched";
    EXPECT_EQ(OrxSetSourcePath(instance, "/a;/b;/cd"), 0);
    // The size includes the closing nul, so 4 leaves room for three characters.
    OrxGetSourcePath(instance, buffer, 4);
    EXPECT_STREQ(buffer, "/a;");
    OrxGetSourcePath(instance, buffer, sizeof buffer);
    EXPECT_STREQ(buffer, "/a;/b;/cd");
    OrxSetSourcePath(instance, nullptr);
    OrxGetSourcePath(instance, buffer, sizeof buffer);
    EXPECT_STREQ(buffer, "");
}
