/*
 * Checks how settings in config/orx/settings.ini are changed through platform::writeSettings and
 * RecentTexts, and read back. The fixture points XDG_CONFIG_HOME at a folder of its own for each
 * test, before any setting is touched. Some tests compare the text of the file, others what the
 * readers make of it. The writers return an error, so EXPECT_FALSE means success.
 */
#include "platform/settings.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

#include "platform/recent_texts.h"
#include "temporary_folder.h"

namespace {

class SettingsFile : public testing::Test {
protected:
    // The variable belongs to the whole process, so TearDown has to remove it, or later tests
    // would look into this folder.
    void SetUp() override { setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1); }
    void TearDown() override { unsetenv("XDG_CONFIG_HOME"); }

    TemporaryFolder folder;
};

}  // namespace

TEST_F(SettingsFile, ChangesOnlyTheLinesOfTheGivenKeys) {
    folder.Write("config/orx/settings.ini",
                 "; my own\n[intl]\nsDecimal=,\n; sThousand=x\n\n[Other]\nsThousand=q\n");
    // INTL finds [intl] and sdecimal replaces the sDecimal line in place. A commented key isn't a
    // key, and the one in [Other] belongs elsewhere, so sThousand gets a new line before the empty
    // line that ends the section.
    EXPECT_FALSE(platform::writeSettings("INTL", {{"sdecimal", "."}, {"sThousand", " "}}));
    // A value with quotes gets another pair around it, as the lone space does. Reading takes one
    // pair off, which gives both back as they were.
    EXPECT_FALSE(platform::writeSettings("editor", {{"Font", "\"Mono\""}}));
    EXPECT_EQ(folder.Read("config/orx/settings.ini"),
              "; my own\n[intl]\nsdecimal=.\n; sThousand=x\nsThousand=\" \"\n\n[Other]\nsThousand=q\n"
              "[editor]\nFont=\"\"Mono\"\"\n");
    EXPECT_EQ(platform::readSettings("intl")["sthousand"], " ");
    EXPECT_EQ(platform::readSettings("editor")["font"], "\"Mono\"");
}

TEST_F(SettingsFile, MakesTheFileAndRefusesValuesOfSeveralLines) {
    EXPECT_FALSE(platform::writeSettings("editor", {{"log", "1"}}));
    // Written as it is, this value would start a section of its own. The file must stay as the
    // first call left it.
    EXPECT_EQ(platform::writeSettings("editor", {{"log", "2\n[intl]"}}), std::errc::invalid_argument);
    EXPECT_EQ(folder.Read("config/orx/settings.ini"), "[editor]\nlog=1\n");
    constexpr auto ofOthers = std::filesystem::perms::group_all | std::filesystem::perms::others_all;
    // A missing path fails here too, since its permissions are perms::unknown, which has all these
    // bits set.
    for (const char* name : {"config/orx", "config/orx/lock"})  // who can open them could lock them
        EXPECT_EQ(std::filesystem::status(name).permissions() & ofOthers, std::filesystem::perms::none)
            << name;
}

TEST_F(SettingsFile, KeepsAllThatIsWrittenAtTheSameTime) {
    constexpr int count = 20;
    // Each thread has its own RecentTexts, so the two meet in the file alone. They write a0 to a19
    // and b0 to b19; a change based on an outdated reading would lose some of the 40.
    auto write = [](const std::string& name) {
        platform::RecentTexts recent("Recent File List", "file", 1, 2 * count);
        for (int i = 0; i < count; i++) {
            recent.Add(name + std::to_string(i));
            EXPECT_FALSE(platform::writeSettings("editor", {{name + std::to_string(i), "1"}}));
        }
    };
    std::thread first(write, "a"), second(write, "b");
    first.join();
    second.join();
    EXPECT_EQ(platform::readSettings("editor").size(), 2u * count);
    EXPECT_EQ(platform::RecentTexts("Recent File List", "file", 1, 2 * count).All().size(), 2u * count);
}

TEST_F(SettingsFile, ListsRecentTextsOnceWithTheLatestFirst) {
    folder.Write("config/orx/settings.ini", "[Recent File List]\nFile1=a\nFile2=b\nFile3=c\nFile4=d\n");
    platform::RecentTexts recent("Recent File List", "file", 1, 4);
    // From a, b, c, d this makes c, a, b, d, and adding e pushes d out at the limit of 4.
    recent.Add("c");
    recent.Add("e");
    EXPECT_EQ(recent.All(), (std::vector<std::string>{"e", "c", "a", "b"}));
    // With a limit of 2 the list is e, c. Removing c stores just e, so a and b don't come back
    // when the limit grows again.
    recent.count = 2;
    recent.Remove("c");
    recent.count = 4;
    EXPECT_EQ(recent.All(), std::vector<std::string>{"e"});
}
