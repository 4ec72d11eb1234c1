#include "designeragent/settings/designer_settings.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "reporting/application/settings.h"
#include "tests/temporary_folder.h"

class DesignerSettingsTest : public testing::Test {
protected:
    void SetUp() override { setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1); }
    void TearDown() override { unsetenv("XDG_CONFIG_HOME"); }

    static void Store(const std::string& key, auto value) {
        mavik::Settings store("designer");
        store.Set(key, value);
        ASSERT_FALSE(store.Save());
    }
    static std::int64_t Stored(const std::string& key) {
        return mavik::Settings("designer").Number(key).value_or(-1);
    }

    TemporaryFolder folder;
    DesignerSettings settings;
};

TEST_F(DesignerSettingsTest, TheFirstStartHasDefaultsAndTheStoredForm) {
    settings.Load();
    EXPECT_EQ(settings, DesignerSettings());
    EXPECT_EQ(Stored("4.1"), 1);
    EXPECT_EQ(Stored("graphics"), 145231896);
    settings.Save();
    EXPECT_EQ(Stored("parameters"), 98308);
}

TEST_F(DesignerSettingsTest, AllFieldsComeBack) {
    settings = {.newUniverseOpensWizard = true,
                .isStatusBarShown = false,
                .recentFileCount = 10,
                .defaultJoinOperator = 5,
                .minutesBetweenSaves = 59,
                .tableValuesCount = 10000,
                .gridUnit = 8,
                .areKeysUnderlined = true,
                .isRaised = false,
                .shownRowCount = 200,
                .joinLineStyle = 3,
                .cardinalityNotation = 0,
                .printFlags = 0,
                .folder = "/srv/universes",
                .readPassword = "Gr\u00fc\u00dfe",
                .writePassword = "secret",
                .findHistory = {"EMP", "DEPT"},
                .matchesCase = false,
                .keepsRecoveryCopies = false};
    settings.Save();
    Store("4.1", 1);
    DesignerSettings loaded;
    loaded.Load();
    EXPECT_EQ(loaded, settings);
}

TEST_F(DesignerSettingsTest, TwoProgramsKeepWhatTheOtherHasChanged) {
    settings.Load();
    settings.Save();
    DesignerSettings other;
    other.Load();
    settings.tableValuesCount = 7;
    settings.Save();
    other.findHistory = {"EMP"};
    other.Save();
    other.Save();
    DesignerSettings loaded;
    loaded.Load();
    EXPECT_EQ(loaded.tableValuesCount, 7);
    EXPECT_EQ(loaded.findHistory, std::vector<std::string>{"EMP"});
}

TEST_F(DesignerSettingsTest, PasswordsAreReadableForThisUserAlone) {
    settings.writePassword = "secret";
    settings.Save();
    std::string stored = mavik::Settings("designer").Text("write password").value();
    EXPECT_EQ(stored.find("secret"), std::string::npos);
    auto permissions = std::filesystem::status(folder.Path("config/orx/key")).permissions();
    EXPECT_EQ(permissions, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);

    Store("read password", std::string("plain"));  // as older versions wrote it
    stored.back() = stored.back() == '0' ? '1' : '0';
    Store("write password", stored);
    settings.Load();
    EXPECT_EQ(settings.readPassword, "plain");
    EXPECT_EQ(settings.writePassword, "");
}

TEST_F(DesignerSettingsTest, OldAndOddValuesAreMended) {
    Store("graphics", 145362968);  // in the old form: keys are underlined without having been asked for
    settings.Load();
    EXPECT_FALSE(settings.areKeysUnderlined);
    EXPECT_EQ(Stored("graphics"), 145231896);

    Store("graphics", 0);
    Store("Find Str0", std::string());
    Store("Find Str1", std::string("EMP"));
    settings.Load();
    EXPECT_EQ(settings.gridUnit, 12u);
    EXPECT_EQ(settings.findHistory, std::vector<std::string>{"EMP"});
    settings.Save();
    EXPECT_EQ(mavik::Settings("designer").Text("Find Str0"), "EMP");
    EXPECT_EQ(mavik::Settings("designer").Text("Find Str1"), "");
}
