/*
 * Replaces the host's editor with functions that act at once and report later, and checks what the
 * agent makes of the result. The edit function notes the path, writes `typed` and returns while
 * editing still counts as open. The end is reported by waitForEvent, through the callback that
 * came with the start record.
 */
#include <fstream>

#include "agent_test.h"

// The program has an editor, in which the user writes `typed` and closes it two events later.
class Editing : public AgentTest {
protected:
    Editing() {
        host.edit = [](const ORXI_START* start, const char* path) -> int16_t {
            opened = path ? path : "";
            if (!typed.empty()) std::ofstream(path) << typed;
            notify = start->notify;
            eventsLeft = 2;
            return 0;
        };
        host.showProcedure = [](const char* name) -> int16_t {
            shown = name;
            return 0;
        };
        host.waitForEvent = [] {
            if (--eventsLeft == 0) notify(0, ORXI_EDITING_OVER, nullptr);
            return true;
        };
        typed.clear();
        shown.clear();
    }

    // Static because the host takes plain function pointers. The constructor clears what an
    // earlier test may have left.
    static inline std::string opened, typed, shown;
    static inline ORXI_CALLBACK notify;
    static inline int eventsLeft;
};

TEST_F(Editing, GivesBackWhatTheUserChanged) {
    std::string text = "Sub Main\nEnd Sub\n";
    // Nothing was typed, so the text is unchanged and the result false.
    EXPECT_FALSE(agent->EditScript(text, ""));
    EXPECT_EQ(eventsLeft, 0);
    EXPECT_EQ(shown, "");
    typed = "rem \xe9\n";  // saved within the same second
    EXPECT_TRUE(agent->EditScript(text, "Main"));
    // The file holds the single byte E9, which comes back as UTF-8.
    EXPECT_EQ(text, "rem é\n");
    EXPECT_EQ(shown, "Main");
    EXPECT_FALSE(std::filesystem::exists(opened));

    // Must be empty before the editor opens without a path, as there would be no file to write to.
    typed.clear();
    EXPECT_TRUE(agent->OpenScriptEditor(folder.Path("x.spt")));
    EXPECT_EQ(opened, folder.Path("x.spt"));
    EXPECT_TRUE(agent->OpenScriptEditor(""));
    EXPECT_EQ(opened, "");
    // Without an editor in the host, both calls fail.
    host.edit = nullptr;
    EXPECT_FALSE(agent->EditScript(text, ""));
    EXPECT_FALSE(agent->OpenScriptEditor(""));
}
