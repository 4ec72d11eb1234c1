/*
 * Connects the schedule options of a document to scripts. Members lists what a script can use:
 * simple options are bound straight to their fields, while the others go through methods. Those
 * methods, from Daily to SetUser, do no work of their own but pass their script name to
 * Unavailable. So options such as Title and Priority can be set and read back, but Send hands
 * nothing to a scheduler.
 */
#include "scriptagent/model/zu_vennick_option.h"

#include "scriptagent/model/zu_schedules.h"

// The rows are collected in a vector rather than returned as one list, because AddProperty appends
// to the rows it is given.
std::vector<OrxRow> ZuVennickOption::Members() {
    std::vector<OrxRow> rows;
    rows.push_back(OrxPropertyGet<&ZuVennickOption::Daily>("Daily"));
    rows.push_back(OrxPropertyGet<&ZuVennickOption::Every>("Every"));
    rows.push_back(OrxPropertyGet<&ZuVennickOption::Hourly>("Hourly"));
    rows.push_back(OrxPropertyGet<&ZuVennickOption::Monthly>("Monthly"));
    rows.push_back(OrxPropertyGet<&ZuVennickOption::Weekly>("Weekly"));
    rows.push_back(OrxPropertyGet<&ZuVennickOption::UserDefined>("UserDefined"));
    AddProperty<&ZuVennickOption::scheduleMode>(rows, "ScheduleMode");
    AddProperty<&ZuVennickOption::priority>(rows, "Priority");
    AddProperty<&ZuVennickOption::overwrite>(rows, "Overwrite");
    AddProperty<&ZuVennickOption::title>(rows, "Title");
    AddProperty<&ZuVennickOption::server>(rows, "Server");
    AddProperty<&ZuVennickOption::customScript>(rows, "CustomScript");
    AddProperty<&ZuVennickOption::startDate>(rows, "StartDate");
    AddProperty<&ZuVennickOption::endDate>(rows, "EndDate");
    rows.push_back(OrxMethod<&ZuVennickOption::ResetToDefault>("ResetToDefault"));
    rows.push_back(OrxMethod<&ZuVennickOption::Send>("Send"));
    // Reading and writing are separate rows under one name. Both methods take a number before the
    // value, so they can't be bound to a plain field.
    rows.push_back(OrxPropertyGet<&ZuVennickOption::User>("Users"));
    rows.push_back(OrxPropertySet<&ZuVennickOption::SetUser>("Users"));
    AddProperty<&ZuVennickOption::distributionFolder>(rows, "DistributionFolder");
    // Written out as two rows because only the writing needs a method of its own:
    // SetContinueOnInvalidUser stores 0 or 1, whatever number the script gives.
    rows.push_back(OrxPropertyGet<&ZuVennickOption::Number<&ZuVennickOption::continueOnInvalidUser>>(
        "ContinueOnInvalidUser"));
    rows.push_back(OrxPropertySet<&ZuVennickOption::SetContinueOnInvalidUser>("ContinueOnInvalidUser"));
    return rows;
}

ZuDaily* ZuVennickOption::Daily(orxContext* context) {
    // The result of Unavailable is returned as a pointer here, as a number in Send and as a text
    // in User, so it must convert to each of these.
    return Unavailable("ZuVennickOption.Daily", context);
}

ZuEvery* ZuVennickOption::Every(orxContext* context) {
    return Unavailable("ZuVennickOption.Every", context);
}

ZuHourly* ZuVennickOption::Hourly(orxContext* context) {
    return Unavailable("ZuVennickOption.Hourly", context);
}

ZuMonthly* ZuVennickOption::Monthly(orxContext* context) {
    return Unavailable("ZuVennickOption.Monthly", context);
}

ZuWeekly* ZuVennickOption::Weekly(orxContext* context) {
    return Unavailable("ZuVennickOption.Weekly", context);
}

ZuUserDefined* ZuVennickOption::UserDefined(orxContext* context) {
    return Unavailable("ZuVennickOption.UserDefined", context);
}

void ZuVennickOption::ResetToDefault(orxContext* context) {
    Unavailable("ZuVennickOption.ResetToDefault", context);
}

int32_t ZuVennickOption::Send(orxContext* context) {
    return Unavailable("ZuVennickOption.Send", context);
}

OrxText ZuVennickOption::User(int32_t, orxContext* context) {
    // The text has the name that scripts use, Users, not that of the method.
    return Unavailable("ZuVennickOption.Users", context);
}

void ZuVennickOption::SetUser(int32_t, const char*, orxContext* context) {
    Unavailable("ZuVennickOption.Users", context);
}
