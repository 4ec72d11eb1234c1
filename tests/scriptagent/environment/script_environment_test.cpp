/*
 * Runs small scripts through the Orxi functions and checks the returned number, the printed text,
 * the error text and the codes that reach the notify callback. The fixture gives each test its own
 * environment and a host whose callbacks write to static strings, which the tests compare after a
 * run. OrxiRun returns when the script is over, so a test acts in the middle of one through event,
 * which the host's handleEvents callback calls.
 */
#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "scriptagent/environment/orxi.h"
#include "temporary_folder.h"

namespace {

// The callbacks capture nothing, so what they use has to be static. It outlives a test, which is
// why SetUp clears the texts and the host.
class ScriptEnvironment : public testing::Test {
protected:
    void SetUp() override {
        output.clear();
        errors.clear();
        notices.clear();
        host = {};
        host.print = [](ORXI_TEXT kind, const char* text, uint32_t length) {
            (kind == ORXI_OUTPUT ? output : errors).append(text, length);
        };
        // Errors of the script that Run starts carry this name instead of copy.spt, as in
        // "shown!Main(3)". A nested script goes by its own file.
        host.scriptName = "shown.spt";
        host.handleEvents = [] {
            // Emptied before it is called, so an event runs once even if a script it starts
            // handles events again.
            if (event) std::exchange(event, nullptr)();
        };
        // The host is used through this pointer later on: the last test sets host.edit after this
        // call and expects it to work.
        OrxiInitHost(&host);
        ORXI_START start;
        ASSERT_EQ(OrxiInitStartRecord(&start, sizeof start), 0);
        start.sourceExtension = ".spt";
        start.notify = [](int32_t, int16_t kind, int16_t* datum) {
            // The datum is read for errors alone, because other kinds may pass null, as the editor
            // below does.
            if (kind == ORXI_SCRIPT_ERROR) notices.push_back(*datum);
            return int16_t{0};
        };
        ASSERT_EQ(OrxiStart(&start, sizeof start, &environment), 0);
    }
    void TearDown() override { EXPECT_EQ(OrxiStop(environment), 0); }

    int16_t Run(const char* text, const char* procedure = nullptr) {
        folder.Write("copy.spt", text);
        return OrxiRun(environment, 0, folder.Path("copy.spt").c_str(), procedure, nullptr, 0, 0);
    }

    TemporaryFolder folder;
    orxiEnvironment* environment = nullptr;
    static inline ORXI_HOST host;
    static inline std::function<void()> event;
    static inline std::string output, errors;
    static inline std::vector<int> notices;
};

}  // namespace

TEST_F(ScriptEnvironment, TellsHowScriptsEnd) {
    // A null or empty procedure runs Main, and "other" finds Sub Other whatever the case of its
    // letters. Lines count from 1 with Sub Main, so the division in the third line gives
    // "Main(3)". Error 11 is printed and returned but not notified, unlike 2032 and the negative
    // codes.
    const struct {
        const char* text;
        const char* procedure;
        int result;
        std::vector<int> notices;
        const char* errors;
    } cases[] = {
        {"Sub Main\n  Print \"done\"\nEnd Sub\n", nullptr, 0, {}, ""},
        {"Sub Other\n  Stop\n  Print \"other\"\nEnd Sub\n", "other", 0, {}, ""},
        {"Sub Main\n  n% = 0\n  n% = 1 \\ n%\nEnd Sub\n",
         "",
         11,
         {},
         "shown!Main(3) - R11 \"Division by zero: n is 0\"\r\n"},
        {"Sub Main\n  Error 2032\nEnd Sub\n", nullptr, 2032, {2032}, "shown!Main(2) - R2032 \"\"\r\n"},
        {"Sub Main\n  x% =\nEnd Sub\n",
         nullptr,
         -2393,
         {-2393},
         "shown.spt(2) E--2393: Syntax error: unexpected end of line\r\n"},
        {"Sub Main\nEnd Sub\n", "Total", -1017, {-1017}, "shown.spt: there is no procedure Total to run\r\n"},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.text);
        notices.clear();
        errors.clear();
        EXPECT_EQ(Run(expected.text, expected.procedure), expected.result);
        EXPECT_EQ(notices, expected.notices);
        EXPECT_EQ(errors, expected.errors);
    }
    // The loop doesn't clear the output, so this also shows that the failing scripts printed
    // nothing.
    EXPECT_EQ(output, "done\r\nother\r\n");
}

TEST_F(ScriptEnvironment, RunsAScriptInsideAnotherAndEndsBoth) {
    int16_t inner = -1;
    folder.Write("inner.spt", "Sub Main\n  Print \"inner\"\n  Error 7\nEnd Sub\n");
    event = [&] {
        inner = OrxiRun(environment, 0, folder.Path("inner.spt").c_str(), nullptr, nullptr, 0, 0);
        EXPECT_NE(OrxiStop(environment), 0);
        // Ends the endless loop below, which On Error Resume Next would otherwise keep alive.
        // OrxiStop itself refuses while scripts run.
        OrxiCommand(environment, ORXI_PREPARE_STOP);
    };
    EXPECT_EQ(Run("Sub Main\n  On Error Resume Next\n  Do\n  Loop\nEnd Sub\n"), ORX_HALTED);
    EXPECT_EQ(inner, 7);
    EXPECT_EQ(output, "inner\r\n");
    EXPECT_EQ(errors, "inner!Main(3) - R7 \"Out of memory\"\r\n");
    EXPECT_EQ(notices, std::vector<int>{});
}

TEST_F(ScriptEnvironment, NeverTakesOneScriptForAnother) {
    folder.Write("other/copy.spt", "Sub Main\n  Print \"other\"\nEnd Sub\n");
    event = [&] {
        // Both files are called copy.spt, and the folder makes no difference while one runs. The
        // same call succeeds once the first script is over.
        EXPECT_NE(OrxiRun(environment, 0, folder.Path("other/copy.spt").c_str(), nullptr, nullptr, 0, 0), 0);
    };
    EXPECT_EQ(Run("Sub Main\n  start = Timer\n  Do\n  Loop Until Abs(Timer - start) > .5\nEnd Sub\n"), 0);
    EXPECT_EQ(errors, folder.Path("other/copy.spt") + ": another script of this name is running\r\n");
    EXPECT_EQ(OrxiRun(environment, 0, folder.Path("other/copy.spt").c_str(), nullptr, nullptr, 0, 0), 0);
    EXPECT_EQ(output, "other\r\n");
}

TEST_F(ScriptEnvironment, OpensTheEditorOfTheProgram) {
    EXPECT_NE(OrxiEdit(environment, "x.spt"), 0);
    host.edit = [](const ORXI_START* start, const char* path) {
        output = path;
        return start->notify(0, ORXI_EDITING_OVER, nullptr);
    };
    EXPECT_EQ(OrxiEdit(environment, "x.spt"), 0);
    EXPECT_EQ(output, "x.spt");
}
