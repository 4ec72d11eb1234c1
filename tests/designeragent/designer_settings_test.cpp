/*
 * Saves and loads designer settings through a real ini file in a temporary folder, to show that
 * options survive the round trip, that two programs sharing the file merge their changes, and that
 * bad values give way to defaults. SetUp points XDG_CONFIG_HOME at that folder before a test body
 * loads or saves. Save returns something that is false on success.
 */
#include "designeragent/settings/designer_settings.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/settings.h"
#include "tests/temporary_folder.h"

class DesignerSettingsTest : public testing::Test {
protected:
    void SetUp() override { setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1); }
    void TearDown() override { unsetenv("XDG_CONFIG_HOME"); }

    void WriteFile(const std::string& lines) const {
        folder.Write("config/orx/settings.ini", "[designer]\n" + lines);
    }
    static DesignerSettings Loaded() {
        DesignerSettings settings;
        settings.Load();
        return settings;
    }

    TemporaryFolder folder;
};

TEST_F(DesignerSettingsTest, AllOptionsComeBack) {
    EXPECT_EQ(Loaded(), DesignerSettings());
    DesignerSettings settings = Loaded();
    for (const DesignerSwitch& option : designerSwitches())
        settings.*option.field = !(settings.*option.field);
    for (const DesignerNumber& option : designerNumbers()) settings.*option.field = option.largest;
    settings.gridUnit = 8;
    EXPECT_FALSE(settings.Save());
    EXPECT_EQ(Loaded(), settings);
}

TEST_F(DesignerSettingsTest, TwoProgramsKeepWhatTheOtherHasChanged) {
    DesignerSettings first = Loaded(), second = Loaded();
    first.recentFileCount = 9;
    first.printsSummary = false;
    first.RememberSearch("EMP");
    EXPECT_FALSE(first.Save());
    // second was loaded before first saved, so it still holds the old recentFileCount. The 9
    // survives only if Save leaves alone what this program hasn't changed.
    second.printsTables = false;
    second.RememberSearch("DEPT");
    EXPECT_FALSE(second.Save());
    first.isRaised = false;
    EXPECT_FALSE(first.Save());

    DesignerSettings expected;
    expected.recentFileCount = 9;
    expected.printsSummary = expected.printsTables = expected.isRaised = false;
    expected.findHistory = {"DEPT", "EMP"};
    EXPECT_EQ(Loaded(), expected);

    // Save has to compare with what this program last saved. Compared with the first load, this
    // would look unchanged and false would stay in the file.
    first.isRaised = true;  // as it was at first
    EXPECT_FALSE(first.Save());
    EXPECT_TRUE(Loaded().isRaised);
}

TEST_F(DesignerSettingsTest, OddValuesAreMended) {
    // 4000000000 is beyond a signed 32-bit number, whose largest value is 2147483647.
    WriteFile("gridUnit=7\nrecentFileCount=4000000000\ntableValuesCount=-1\nshownRowCount=many\n");
    EXPECT_EQ(Loaded(), DesignerSettings());
}

TEST_F(DesignerSettingsTest, PasswordsOfOtherProgramsStayReadableForThisUserAlone) {
    WriteFile("read password=plain\n");
    EXPECT_FALSE(Loaded().Save());
    std::string encrypted = platform::readSettings("designer")["read password"];
    EXPECT_FALSE(encrypted.empty());
    EXPECT_EQ(encrypted.find("plain"), std::string::npos);
    auto permissions = std::filesystem::status(folder.Path("config/orx/key")).permissions();
    EXPECT_EQ(permissions, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    // A further save must keep the encrypted text as it is, not encrypt it again.
    EXPECT_FALSE(Loaded().Save());
    EXPECT_EQ(platform::readSettings("designer")["read password"], encrypted);
}
