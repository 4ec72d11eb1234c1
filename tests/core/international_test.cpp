#include "core/values/international.h"

#include <gtest/gtest.h>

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
        orxInternational settings;
        settings.SetShortDate(row.format);
        EXPECT_EQ(settings.monthBeforeDay, row.monthBeforeDay) << row.format;
        EXPECT_EQ(settings.yearFirst, row.yearFirst) << row.format;
    }
}
