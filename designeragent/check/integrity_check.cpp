/*
 * Runs the chosen checks one after another and gathers their findings in one report. The table of
 * checks links each option to its name, its function and its need for a database. checkIntegrity
 * connects first if a chosen check needs it, then calls the functions, which share a CheckRun. A
 * stop or an error ends the run, but the findings made until then stay in the report.
 */
#include "designeragent/check/integrity_check.h"

#include <sstream>

#include "designeragent/check/check_run.h"

namespace {

struct CheckRow {
    Check check;
    const char* name;
    bool needsDatabase;
    std::size_t (*run)(const CheckRun& run, IntegrityResultItem& group);
};

// The groups of a report follow this order. A value of Check is also the index of its flag in
// CheckOptions::isOn, so a new check needs a row here and a place in that array.
constexpr CheckRow checks[] = {
    {Check::structure, "Structure", true, checkStructure},
    {Check::objects, "Objects", true, checkObjects},
    {Check::joins, "Joins", true, checkJoins},
    {Check::conditions, "Conditions", true, checkConditions},
    {Check::cardinalities, "Cardinalities", true, checkCardinalities},
    {Check::loops, "Loops", false, checkLoops},
    {Check::contexts, "Contexts", false, checkContexts},
};

// Opens the connection if a check needs it. If that fails, returns the checks that are left out, with the
// error.
IntegrityResultItem connectFor(const CheckOptions& options, const CheckRun& run) {
    std::string names;
    for (const CheckRow& row : checks) {
        if (row.needsDatabase && options.Has(row.check))
            names += (names.empty() ? "" : ", ") + std::string(row.name);
    }
    // An empty text tells the caller that nothing is left out. Here no connection is needed, so
    // none is opened.
    if (names.empty()) return {};
    const char* task = "Connecting to the database";
    run.Begin(task);
    try {
        run.connection.Open();
        return {};
    } catch (const reporting::DatabaseError& error) {
        // Asks the progress function once more. If it returns false, Stopped leaves this handler
        // and the report ends with that instead of a connection error.
        run.Begin(task);  // the user may have stopped it
        return {.text = "Not checked: " + names, .children = {{.text = error.what()}}};
    }
}

}  // namespace

CheckOptions CheckOptions::WithDatabaseChecks() const {
    CheckOptions options = *this;
    for (const CheckRow& row : checks) {
        if (row.needsDatabase) options.isOn[std::size_t(row.check)] = true;
    }
    return options;
}

// Expects eight flags, seven checks and isThorough, as ToText writes them: the defaults are 1 1 1
// 1 1 1 1 0. If a flag is missing or is neither 0 nor 1, the flags read before it are dropped too.
CheckOptions CheckOptions::FromText(const std::string& text) {
    CheckOptions options;
    std::istringstream flags(text);
    for (bool& flag : options.isOn) flags >> flag;
    flags >> options.isThorough;
    return flags ? options : CheckOptions();
}

std::string CheckOptions::ToText() const {
    std::string text;
    for (bool flag : isOn) text += flag ? "1 " : "0 ";
    return text + (isThorough ? '1' : '0');
}

IntegrityReport checkIntegrity(const reporting::Universe& universe, reporting::Connection& connection,
                               const CheckOptions& options, const CheckProgress& progress) {
    IntegrityReport report;
    // Holds a reference to the report, so the progress function sees each finding as soon as it is
    // added.
    CheckRun run{universe, connection, options.isThorough, progress, report};
    try {
        IntegrityResultItem leftOut = connectFor(options, run);
        report.hasNoDatabase = !leftOut.text.empty();
        if (report.hasNoDatabase) report.groups.push_back(std::move(leftOut));
        for (const CheckRow& row : checks) {
            if (!options.Has(row.check) || (row.needsDatabase && report.hasNoDatabase)) continue;
            // The group is added under its plain name before its check runs. If the check is
            // stopped, its findings remain here, but without a summary and not included in the
            // count.
            report.groups.push_back({.text = row.name});
            std::size_t count = row.run(run, report.groups.back());
            report.groups.back().text = summaryOf(row.name, count);
            report.count += count;
        }
        // Reached just when no check was stopped or failed.
        report.isComplete = !report.hasNoDatabase;
    } catch (const CheckRun::Stopped&) {
        report.groups.push_back({.text = "Stopped"});
    } catch (const std::exception& error) {
        // A query that the user cancelled throws as well.
        bool isUsersWish = progress && !progress("", report);
        report.groups.push_back({.text = isUsersWish ? "Stopped" : std::string("Stopped: ") + error.what()});
    }
    return report;
}
