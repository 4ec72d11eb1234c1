/*
 * Holds the settings of a repeating refresh as plain data, which scripts reach through the rows
 * that Members returns. Each type derives from FieldObject and stands alone: they share no state
 * and don't call one another. A new object starts with the values given beside its fields, such as
 * a periodicity of 1.
 */
#pragma once

#include <array>
#include <vector>

#include "scriptagent/model/field_object.h"

// When a scheduled document is refreshed: one type for each way to repeat it.

class ZuDaily : public FieldObject {
public:
    static constexpr const char* className = "ZuDaily";
    static std::vector<OrxRow> Members();

    // Without the braces, the seven numbers of a new object could be undefined; with them, they
    // start at 0.
    std::array<int32_t, 7> days{};  // Monday first
    Time startTime;
    int32_t weekPeriodicity = 1;
};

class ZuEvery : public FieldObject {
public:
    static constexpr const char* className = "ZuEvery";
    static std::vector<OrxRow> Members();

    int32_t day = 1;
    int32_t every = 1;
    Time startHour;
    int32_t monthPeriodicity = 1;
};

class ZuHourly : public FieldObject {
public:
    static constexpr const char* className = "ZuHourly";
    static std::vector<OrxRow> Members();

    Time fromHour, toHour;
    int32_t minutesAfterHour = 30;
};

class ZuMonthly : public FieldObject {
public:
    static constexpr const char* className = "ZuMonthly";
    static std::vector<OrxRow> Members();

    Time startTime;
    std::array<int32_t, 31> days{};
    int32_t lastDayOfMonth = 0;
};

class ZuWeekly : public FieldObject {
public:
    static constexpr const char* className = "ZuWeekly";
    static std::vector<OrxRow> Members();

    int32_t startDay = 1;
    Time startTime;
    int32_t weekPeriodicity = 1;
};

class ZuUserDefined : public FieldObject {
public:
    static constexpr const char* className = "ZuUserDefined";
    static std::vector<OrxRow> Members();

    int32_t every = 1;
    int32_t unit = 1;
};
