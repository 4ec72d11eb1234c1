/*
 * Checks how error messages are filled with inserts and how an ErrorSink passes errors on. The
 * sink under test overrides the final steps to append to a string, so the tests see what got
 * through, in which form and in what order.
 */
#include <gtest/gtest.h>

#include <string>

#include "core/errors/error_sink.h"
#include "core/errors/message_format.h"

TEST(Messages, AreFilledWithWhatFits) {
    struct {
        const char* message;
        MessageInserts inserts;
        const char* result;
    } cases[] = {
        {"Global variable '%.???s' type mismatch",
         {"ABCDEFGHIJKL"},
         "Global variable 'ABCDEFGH' type mismatch"},
        {"'%.???s' in %s(%d)", {"a", "b.orx", 17}, "'a' in b.orx(17)"},
        {"%5d|%-5d|%05d|%x|%ld", {-7, 8, -9, 255, 1LL << 40}, "   -7|8    |-0009|ff|1099511627776"},
        {"%5s|%-3s|%.2s", {"a", "b", "cde"}, "    a|b  |cd"},
        {"100%", {}, "100%"},
        {"100%% of %q", {}, "100% of %q"},
        // Texts that a host gives: what finds no insert of its kind must read nothing.
        {"%s %s %s", {"one"}, "one  "},
        {"%d %s", {"name"}, " name"},
        {"%n%s", {5}, "%n"},
        {"%99999999999999999999d", {}, ""},
        {"%.???", {"x"}, "%.???"},
    };
    for (auto& row : cases) EXPECT_EQ(formatMessage(row.message, row.inserts, 8), row.result);
    // The width is held in check, so a huge one yields 1023 characters.
    EXPECT_EQ(formatMessage("%99999999d", {1}).size(), 1023u);
}

TEST(ErrorSink, ReportsOnceUntilItIsCleared) {
    // A slash marks an error passed on by code and flag, a colon one passed on with its text.
    struct Sink : ErrorSink {
        orxInstance* Instance() override { return nullptr; }
        void RaiseCode(int16_t code, int16_t flag) override {
            heard += std::to_string(code) + "/" + std::to_string(flag) + ";";
        }
        void RaiseText(int16_t code, const char* text) override {
            heard += std::to_string(code) + ":" + text + ";";
        }
        std::string heard;
    } sink;

    sink.RaiseError(-9001, "x");  // a warning
    EXPECT_FALSE(sink.Failed());
    sink.heard.clear();
    // The name of 300 letters is cut to 40, and the second error is dropped because the first is
    // still pending.
    sink.RaiseErrorOnce(53, std::string(300, 'a'));
    sink.RaiseErrorOnce(7);
    EXPECT_TRUE(sink.Failed());
    EXPECT_EQ(sink.heard, "53:File '" + std::string(40, 'a') + "' not found;");
    sink.ClearFailed();
    sink.heard.clear();
    // Only RaiseErrorOnce holds back: RaiseArgs and Raise are heard although 4321 was reported
    // just before.
    sink.RaiseErrorOnce(4321);
    sink.RaiseArgs(5, "own text");
    EXPECT_EQ(sink.Raise(11, 1), 11);
    EXPECT_EQ(sink.heard, "4321:Internal error;5:own text;11/1;");
}
