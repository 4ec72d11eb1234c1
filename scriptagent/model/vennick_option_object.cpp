/*
 * Collects the options of a scheduled job and hands the job to the scheduler module. Scripts set
 * properties and schedules on the object, which start from the values of ResetToDefault, and then
 * call Send. Send reads the custom script, lets FindTimes turn the mode into times, lets JobRecord
 * put options and times into named values, and passes these to submitJob. The first step that
 * fails gives the error and ends the sending. The document is held weakly, so sending fails once
 * it is gone.
 */
#include "scriptagent/model/vennick_option_object.h"

#include <iterator>
#include <optional>

#include "platform/files.h"
#include "platform/text.h"
#include "reporting/application/module_use.h"

// Null: the scheduler has taken the job.
static const char* submitJob(reporting::Application& application, const std::string& document,
                             reporting::RequestRecorder::Values job) {
    const char* failure = nullptr;
    {
        // The block ends the use of the module before the finish message goes out below. The early
        // return sends no such message.
        reporting::ModuleUse<reporting::RequestRecorder> scheduler(application, "BATCHCLIENT");
        if (!scheduler.IsReached() || !scheduler) return "Cannot load Vennick Client Module ";
        job.insert(job.begin(), {"Document", document});
        // A failed recording still goes on to the finish message, so the text is kept instead of
        // returned at once.
        if (scheduler->Record("schedule", job).empty()) failure = "The request can't be written";
    }
    reporting::AgentMessage end{"BATCHCLIENT", reporting::MessageKind::finish, &application};
    application.modules.Send(end);
    return failure;
}

std::vector<OrxRow> VennickOptionObject::Members() {
    // Compiled scripts refer to members by their places, so a new row goes to the end, even if it
    // is related to an earlier one.
    std::vector<OrxRow> rows;
    rows.push_back(OrxPropertyGet<&VennickOptionObject::ScheduleOf<&VennickOptionObject::daily>>("Daily"));
    rows.push_back(OrxPropertyGet<&VennickOptionObject::ScheduleOf<&VennickOptionObject::every>>("Every"));
    rows.push_back(OrxPropertyGet<&VennickOptionObject::ScheduleOf<&VennickOptionObject::hourly>>("Hourly"));
    rows.push_back(
        OrxPropertyGet<&VennickOptionObject::ScheduleOf<&VennickOptionObject::monthly>>("Monthly"));
    rows.push_back(OrxPropertyGet<&VennickOptionObject::ScheduleOf<&VennickOptionObject::weekly>>("Weekly"));
    rows.push_back(
        OrxPropertyGet<&VennickOptionObject::ScheduleOf<&VennickOptionObject::userDefined>>("UserDefined"));
    AddProperty<&VennickOptionObject::scheduleMode>(rows, "ScheduleMode");
    AddProperty<&VennickOptionObject::priority>(rows, "Priority");
    AddProperty<&VennickOptionObject::overwrite>(rows, "Overwrite");
    AddProperty<&VennickOptionObject::title>(rows, "Title");
    AddProperty<&VennickOptionObject::server>(rows, "Server");
    AddProperty<&VennickOptionObject::customScript>(rows, "CustomScript");
    AddProperty<&VennickOptionObject::startDate>(rows, "StartDate");
    AddProperty<&VennickOptionObject::endDate>(rows, "EndDate");
    rows.push_back(OrxMethod<&VennickOptionObject::ResetToDefault>("ResetToDefault"));
    rows.push_back(OrxMethod<&VennickOptionObject::Send>("Send"));
    rows.push_back(OrxPropertyGet<&VennickOptionObject::User>("Users"));
    rows.push_back(OrxPropertySet<&VennickOptionObject::SetUser>("Users"));
    AddProperty<&VennickOptionObject::distributionFolder>(rows, "DistributionFolder");
    rows.push_back(OrxPropertyGet<&VennickOptionObject::Number<&VennickOptionObject::continueOnInvalidUser>>(
        "ContinueOnInvalidUser"));
    rows.push_back(OrxPropertySet<&VennickOptionObject::SetContinueOnInvalidUser>("ContinueOnInvalidUser"));
    return rows;
}

VennickOptionObject::VennickOptionObject(const std::shared_ptr<reporting::Document>& owner)
    : document(owner) {
    ResetToDefault();
}

std::array<Schedule*, 6> VennickOptionObject::Schedules() const {
    // The order is fixed by ScheduleMode: mode 2 takes the first entry and mode 7 the last, so
    // moving one changes what scripts get.
    return {hourly.get(), daily.get(), weekly.get(), monthly.get(), every.get(), userDefined.get()};
}

void VennickOptionObject::ResetToDefault() {
    startDate = endDate = reporting::presentTime();
    endDate->year++;
    // The same day may not exist a year later: 29 February 2024 would become 29 February 2025.
    // Such a job gets no end date, and JobRecord writes an empty text for it.
    if (endDate->month == 2 && endDate->day == 29) endDate.reset();
    title = server = customScript = distributionFolder = "";
    scheduleMode = overwrite = 1;
    priority = 2;
    continueOnInvalidUser = 0;
    users.clear();
    // The schedules must exist by now, as the constructor calls this method too.
    for (Schedule* schedule : Schedules()) schedule->Reset();
}

// ---- Users

OrxText VennickOptionObject::User(int32_t number, orxContext* context) {
    bool exists = number > 0 && std::size_t(number) <= users.size();
    if (!exists) ReportScriptError(context, "Invalid index ");
    return exists ? scriptText(users[std::size_t(number) - 1]) : OrxText();
}

void VennickOptionObject::SetUser(int32_t number, const char* user, orxContext* context) {
    constexpr int32_t most = 10'000;
    if (number < 1 || number > most) return ReportScriptError(context, "Invalid index ");
    // Numbers that are skipped become empty users: with an empty list, setting user 3 makes 3
    // entries, of which 1 and 2 are empty. The limit above bounds how far one call can grow the
    // list.
    if (std::size_t(number) > users.size()) users.resize(std::size_t(number));
    users[std::size_t(number) - 1] = applicationText(user);
}

// ---- Sending

int32_t VennickOptionObject::Send(orxContext* context) {
    auto existing = Existing(document, context);
    // Existing has reported a missing document, so the application isn't asked for and no second
    // error follows.
    reporting::Application* application = existing ? CurrentApplication(context) : nullptr;
    if (!application) return 0;
    std::optional<std::string> script = platform::readWholeFile(application->directories.Find(
        customScript, reporting::FileKind::script, reporting::Directory::scripts));
    JobTimes times;
    const char* failure = nullptr;
    if (!script)
        failure = "Cannot open CustomScript file ";
    else if (!FindTimes(times))
        failure = "ScheduleMode is not valid";
    else
        failure = submitJob(*application, existing->Name(),
                            JobRecord(times, platform::toUtf8(platform::engineTextOf(*script))));
    if (failure) ReportScriptError(context, failure);
    // The result is 0 after success and failure alike; the error in the context tells them apart.
    return 0;
}

bool VennickOptionObject::FindTimes(JobTimes& times) const {
    constexpr int32_t once = 1;
    auto schedules = Schedules();
    // Mode 1 uses the start date alone, and the six schedules follow it, so 1 to 7 are accepted.
    // Mode 4 gives place 2, the weekly schedule.
    if (scheduleMode < once || scheduleMode > once + std::ssize(schedules)) return false;
    if (scheduleMode == once)
        times.startTime = jobTime(startDate);
    else
        times = schedules[std::size_t(scheduleMode) - 2]->Times();
    return true;
}

reporting::RequestRecorder::Values VennickOptionObject::JobRecord(const JobTimes& times,
                                                                  const std::string& script) const {
    auto dateText = [](const Time& date) { return date ? reporting::toText(*date) : ""; };
    // Any nonzero Overwrite is written as 1, while the mode is written as the number the script
    // set.
    return {{"Priority", std::to_string(priority)},
            {"Overwrite", overwrite ? "1" : "0"},
            {"Schedule mode", std::to_string(scheduleMode)},
            {"Continue on invalid user", std::to_string(continueOnInvalidUser)},
            {"Periodicity", times.periodicity},
            {"Start time", times.startTime},
            {"Start date", dateText(startDate)},
            {"End date", dateText(endDate)},
            {"Server", server},
            {"Title", title},
            {"Users", reporting::joinValues(users)},
            {"Script", customScript},
            {"Script text", script},
            {"Distribution folder", distributionFolder},
            {"Week days", times.weekDays},
            {"Every", times.every},
            {"Day", times.day},
            {"From hour", times.fromHour},
            {"To hour", times.toHour},
            {"Month days", times.monthDays},
            {"Start day", times.startDay},
            {"Unit", times.unit}};
}
