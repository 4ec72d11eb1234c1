/*
 * Declares the object through which scripts set the schedule options of one document. The options
 * are private fields with start values, and scripts reach them through the rows of Members.
 */
#pragma once

#include <string>
#include <vector>

#include "scriptagent/model/field_object.h"

// Declarations are enough here, since the class only returns pointers to these types.
class ZuDaily;
class ZuEvery;
class ZuHourly;
class ZuMonthly;
class ZuUserDefined;
class ZuWeekly;

// How a document is given to the scheduler.
class ZuVennickOption : public FieldObject {
public:
    static constexpr const char* className = "ZuVennickOption";
    static std::vector<OrxRow> Members();

    explicit ZuVennickOption(const std::shared_ptr<mavik::Document>& owner) : document(owner) {}

    ZuDaily* Daily(orxContext* context);
    ZuEvery* Every(orxContext* context);
    ZuHourly* Hourly(orxContext* context);
    ZuMonthly* Monthly(orxContext* context);
    ZuWeekly* Weekly(orxContext* context);
    ZuUserDefined* UserDefined(orxContext* context);
    void ResetToDefault(orxContext* context);
    int32_t Send(orxContext* context);
    OrxText User(int32_t number, orxContext* context);
    void SetUser(int32_t number, const char* user, orxContext* context);
    // Keeps the field at 0 or 1: a script's True, which is -1 in Basic, is stored as 1.
    void SetContinueOnInvalidUser(int32_t value) { continueOnInvalidUser = value != 0; }

private:
    // Weak, so an options object that a script still holds doesn't keep its document alive.
    std::weak_ptr<mavik::Document> document;
    int32_t scheduleMode = 1;
    int32_t priority = 2;
    int32_t overwrite = 1;
    std::string title, server, customScript;
    Time startDate, endDate;
    std::vector<std::string> users;
    std::string distributionFolder;
    int32_t continueOnInvalidUser = 0;
};
