#pragma once

#include <memory>
#include <string>
#include <vector>

#include "reporting/application/request_recorder.h"
#include "scriptagent/model/zu_schedules.h"

// How a document is given to the scheduler.
class ZuVennickOption : public FieldObject {
public:
    static constexpr const char* className = "ZuVennickOption";
    static std::vector<OrxRow> Members();

    explicit ZuVennickOption(const std::shared_ptr<mavik::Document>& owner);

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
    struct DropReference {
        void operator()(OrxObject* object) const { object->DropReference(); }
    };
    template <typename T>
    using Held = std::unique_ptr<T, DropReference>;

    std::array<Schedule*, 6> Schedules() const;  // by their modes, from 2 on
    bool FindTimes(JobTimes& times) const;       // false: there is no such mode
    mavik::RequestRecorder::Values JobRecord(const JobTimes& times, const std::string& script) const;

    std::weak_ptr<mavik::Document> document;
    Held<ZuDaily> daily{new ZuDaily};
    Held<ZuEvery> every{new ZuEvery};
    Held<ZuHourly> hourly{new ZuHourly};
    Held<ZuMonthly> monthly{new ZuMonthly};
    Held<ZuWeekly> weekly{new ZuWeekly};
    Held<ZuUserDefined> userDefined{new ZuUserDefined};
    int32_t scheduleMode;
    int32_t priority;
    int32_t overwrite;
    std::string title, server, customScript;
    Time startDate, endDate;
    std::vector<std::string> users;
    std::string distributionFolder;
    int32_t continueOnInvalidUser;
};
