/*
 * Declares the schedules that scripts can fill in and the common form in which they are handed on.
 * Code that submits a job can work with the Schedule base alone: Reset brings back the defaults
 * and Times gives the texts.
 */
#pragma once

#include <array>
#include <string>
#include <vector>

#include "scriptagent/model/field_object.h"

// The times of a scheduled refresh: a type for each kind of repetition.

// The times of a job for the scheduler. Those that a kind of repetition doesn't have are empty.
struct JobTimes {
    // Times fills this with designated initializers, which must follow the order of declaration,
    // so moving a field here can break their compilation. Fields that aren't named there stay
    // empty.
    std::string periodicity = {}, startTime = {}, weekDays = {}, every = {}, day = {}, fromHour = {},
                toHour = {}, monthDays = {}, startDay = {}, unit = {};
};
// An unset time gives an empty text.
std::string jobTime(const FieldObject::Time& time);  // "14:30:00"

// A new kind of schedule has to supply both functions, and should call its own Reset in its
// constructor as the others do.
class Schedule : public FieldObject {
public:
    virtual void Reset() = 0;
    virtual JobTimes Times() const = 0;
};

class DailySchedule : public Schedule {
public:
    static constexpr const char* className = "ZuDaily";
    static std::vector<OrxRow> Members();
    // The fields have no initializers of their own, so this call gives them their first values. It
    // names the class because a virtual call in a constructor wouldn't reach a derived class
    // anyway.
    DailySchedule() { DailySchedule::Reset(); }
    void Reset() override;
    JobTimes Times() const override;

private:
    // Flags, of which the low byte is handed on.
    std::array<int32_t, 7> days;  // Monday first
    Time startTime;
    int32_t weekPeriodicity;
};

class EverySchedule : public Schedule {
public:
    static constexpr const char* className = "ZuEvery";
    static std::vector<OrxRow> Members();
    EverySchedule() { EverySchedule::Reset(); }
    void Reset() override;
    JobTimes Times() const override;

private:
    int32_t day;
    int32_t every;
    Time startHour;
    int32_t monthPeriodicity;
};

class HourlySchedule : public Schedule {
public:
    static constexpr const char* className = "ZuHourly";
    static std::vector<OrxRow> Members();
    HourlySchedule() { HourlySchedule::Reset(); }
    void Reset() override;
    JobTimes Times() const override;

private:
    // Either can be unset, as the default end is when the present hour is 22 or later.
    Time fromHour, toHour;
    int32_t minutesAfterHour;
};

class MonthlySchedule : public Schedule {
public:
    static constexpr const char* className = "ZuMonthly";
    static std::vector<OrxRow> Members();
    MonthlySchedule() { MonthlySchedule::Reset(); }
    void Reset() override;
    JobTimes Times() const override;

private:
    Time startTime;
    // Place 0 is the first day of the month. The size must match the list of day names in Members.
    std::array<int32_t, 31> days;
    // Written after the 31 days, as one more flag in the same text.
    int32_t lastDayOfMonth;
};

class WeeklySchedule : public Schedule {
public:
    static constexpr const char* className = "ZuWeekly";
    static std::vector<OrxRow> Members();
    WeeklySchedule() { WeeklySchedule::Reset(); }
    void Reset() override;
    JobTimes Times() const override;

private:
    int32_t startDay;
    Time startTime;
    int32_t weekPeriodicity;
};

class UserDefinedSchedule : public Schedule {
public:
    static constexpr const char* className = "ZuUserDefined";
    static std::vector<OrxRow> Members();
    UserDefinedSchedule() { UserDefinedSchedule::Reset(); }
    void Reset() override;
    JobTimes Times() const override;

private:
    int32_t every;
    // Handed on as a 16-bit number, unlike every.
    int32_t unit;
};
