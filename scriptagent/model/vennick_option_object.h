/*
 * Gathers what a script sets before it sends a document. Beside the plain fields it keeps six
 * schedule objects, one for each kind of timing. Scripts reach one through ScheduleOf and change
 * it in place, so their settings are still here when Send is called.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "reporting/application/request_recorder.h"
#include "scriptagent/model/schedules.h"

// The options for sending a document to the scheduler.
class VennickOptionObject : public FieldObject {
public:
    static constexpr const char* className = "ZuVennickOption";
    static std::vector<OrxRow> Members();

    explicit VennickOptionObject(const std::shared_ptr<reporting::Document>& owner);

    // The added reference is for the caller, which gets a bare pointer; the member keeps its own.
    template <auto schedule>
    auto* ScheduleOf() {
        (this->*schedule)->AddReference();
        return (this->*schedule).get();
    }
    void ResetToDefault();
    int32_t Send(orxContext* context);
    OrxText User(int32_t number, orxContext* context);
    void SetUser(int32_t number, const char* user, orxContext* context);
    void SetContinueOnInvalidUser(int32_t value) { continueOnInvalidUser = value != 0; }

private:
    // Dropping a reference instead of deleting lets a schedule outlive these options while a
    // script still holds it.
    struct DropReference {
        void operator()(OrxObject* object) const { object->DropReference(); }
    };
    template <typename T>
    using Held = std::unique_ptr<T, DropReference>;

    std::array<Schedule*, 6> Schedules() const;  // by their modes, from 2 on
    bool FindTimes(JobTimes& times) const;       // false: there is no such mode
    reporting::RequestRecorder::Values JobRecord(const JobTimes& times, const std::string& script) const;

    // Weak, so that the options do not keep the document alive.
    std::weak_ptr<reporting::Document> document;
    Held<DailySchedule> daily{new DailySchedule};
    Held<EverySchedule> every{new EverySchedule};
    Held<HourlySchedule> hourly{new HourlySchedule};
    Held<MonthlySchedule> monthly{new MonthlySchedule};
    Held<WeeklySchedule> weekly{new WeeklySchedule};
    Held<UserDefinedSchedule> userDefined{new UserDefinedSchedule};
    // These numbers have no initial value here, so they must be set before anything reads them.
    int32_t scheduleMode;
    int32_t priority;
    int32_t overwrite;
    std::string title, server, customScript;
    Time startDate, endDate;
    std::vector<std::string> users;
    std::string distributionFolder;
    int32_t continueOnInvalidUser;
};
