#include "platform/settings.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "temporary_folder.h"

namespace {

class SettingsFile : public testing::Test {
protected:
    void SetUp() override { setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1); }
    void TearDown() override { unsetenv("XDG_CONFIG_HOME"); }

    TemporaryFolder folder;
};

}  // namespace

TEST_F(SettingsFile, ChangesOnlyTheLinesOfTheGivenKeys) {
    folder.Write("config/orx/settings.ini",
                 "; my own\n[intl]\nsDecimal=,\n; sThousand=x\n\n[Other]\nsThousand=q\n");
    EXPECT_FALSE(platform::writeSettings("INTL", {{"sdecimal", "."}, {"sThousand", " "}}));
    EXPECT_FALSE(platform::writeSettings("editor", {{"Font", "\"Mono\""}}));
    EXPECT_EQ(folder.Read("config/orx/settings.ini"),
              "; my own\n[intl]\nsdecimal=.\n; sThousand=x\nsThousand=\" \"\n\n[Other]\nsThousand=q\n"
              "[editor]\nFont=\"\"Mono\"\"\n");
    EXPECT_EQ(platform::readSettings("intl")["sthousand"], " ");
    EXPECT_EQ(platform::readSettings("editor")["font"], "\"Mono\"");
}

TEST_F(SettingsFile, MakesTheFileAndRefusesValuesOfSeveralLines) {
    EXPECT_FALSE(platform::writeSettings("editor", {{"log", "1"}}));
    EXPECT_EQ(platform::writeSettings("editor", {{"log", "2\n[intl]"}}), std::errc::invalid_argument);
    EXPECT_EQ(folder.Read("config/orx/settings.ini"), "[editor]\nlog=1\n");
}
