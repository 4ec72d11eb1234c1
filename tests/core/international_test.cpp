#include "core/values/international.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "core/instance/instance.h"

namespace {

// A configuration folder of its own for as long as it lives.
class Settings {
public:
    explicit Settings(const char* text) : folder(testing::TempDir() + "international_test") {
        std::filesystem::create_directories(folder + "/orx");
        std::ofstream(folder + "/orx/settings.ini") << text;
        if (const char* old = std::getenv("XDG_CONFIG_HOME")) before = old;
        setenv("XDG_CONFIG_HOME", folder.c_str(), 1);
    }
    ~Settings() {
        before.empty() ? unsetenv("XDG_CONFIG_HOME") : setenv("XDG_CONFIG_HOME", before.c_str(), 1);
        std::filesystem::remove_all(folder);
    }

private:
    std::string folder;
    std::string before;
};

}  // namespace

TEST(International, ReadsWhatTheSettingsFileGives) {
    Settings file(
        "[other]\nsDecimal=x\n"
        "[Intl]\r\n; a comment\r\nsDecimal = ,\r\nSTHOUSAND=.\nsCurrency=\xe2\x82\xac uro\niTime=1\n"
        "sShortDate=yyyy-MM-dd\ns1159=\" vorm.\"\nsDate=\niCurrency=often\n"
        "[last]\niTime=0\n");
    International settings = readInternational();
    EXPECT_EQ(settings.decimalSeparator, ',');
    EXPECT_EQ(settings.thousandsSeparator, '.');
    EXPECT_EQ(settings.currencySymbol, "\x80 uro");
    EXPECT_TRUE(settings.hours24);
    EXPECT_TRUE(settings.yearFirst && settings.monthBeforeDay);
    EXPECT_EQ(settings.am, " vorm.");
    EXPECT_EQ(settings.pm, "PM");
    EXPECT_EQ(settings.dateSeparator, '/');
    EXPECT_EQ(settings.currencyFormat, 0);
}

TEST(International, KeepsThousandsApartFromDecimals) {
    Settings file("[intl]\nsDecimal=,\n");
    EXPECT_EQ(readInternational().thousandsSeparator, '.');
}

TEST(International, HostsReplaceTheSettings) {
    Settings none("");
    orxInstance* instance = nullptr;
    ASSERT_EQ(OrxInitiate(&instance, 0), 0);
    ORX_INTERNATIONAL settings;
    EXPECT_EQ(OrxGetInternational(instance, &settings, sizeof settings - 1), -2563);
    ASSERT_EQ(OrxGetInternational(instance, &settings, sizeof settings), 0);
    EXPECT_STREQ(settings.longDate, "dddd, MMMM dd, yyyy");

    settings.flags = 2;
    settings.shortDate = "d/M/yy";
    settings.decimalSeparator = ',';
    EXPECT_EQ(OrxSetInternational(instance, &settings, sizeof settings - 1), -2563);
    EXPECT_EQ(OrxSetInternational(instance, &settings, sizeof settings), 0);
    EXPECT_TRUE(instance->international->leadingZero && !instance->international->hours24);
    EXPECT_FALSE(instance->international->monthBeforeDay);
    ORX_INTERNATIONAL changed;
    ASSERT_EQ(OrxGetInternational(instance, &changed, sizeof changed), 0);
    EXPECT_STREQ(changed.shortDate, "d/M/yy");
    EXPECT_STREQ(changed.longDate, "dddd, MMMM dd, yyyy");
    EXPECT_EQ(changed.decimalSeparator, ',');

    EXPECT_EQ(OrxEnvironChange(instance, 1), -2561);
    EXPECT_EQ(instance->international->decimalSeparator, ',');
    EXPECT_EQ(OrxEnvironChange(instance, 0), 0);
    EXPECT_EQ(instance->international->decimalSeparator, '.');
    EXPECT_EQ(OrxTerminate(instance), 0);
}

TEST(International, TheShortDateGivesTheOrder) {
    struct Case {
        const char* format;
        bool monthBeforeDay;
        bool yearFirst;
    };
    const Case cases[] = {
        {"M/d/yy", true, false},   {"d/M/yy", false, false}, {"yyyy-MM-dd", true, true},
        {"YY.DD.MM", false, true}, {"yyyy", true, true},     {"", true, false},
    };
    for (const Case& row : cases) {
        International settings;
        settings.SetShortDate(row.format);
        EXPECT_EQ(settings.monthBeforeDay, row.monthBeforeDay) << row.format;
        EXPECT_EQ(settings.yearFirst, row.yearFirst) << row.format;
    }
}
