/*
 * Gives scripts the reports of a document, by name, by number or by a variant that itemAt
 * resolves. A report that is found comes back through ZuReport::Activated, so reading an item also
 * makes it the active report.
 */
#include "scriptagent/model/zu_reports.h"

#include <algorithm>

#include "scriptagent/model/script_values.h"
#include "scriptagent/model/zu_report.h"

std::vector<OrxRow> ZuReports::Members() {
    std::vector<OrxRow> rows;
    rows.push_back(OrxPropertyGet<&ZuReports::Count>("Count"));
    // Three rows share the name Item and differ in the type of the position.
    rows.push_back(OrxPropertyGet<&ZuReports::ItemByName>("Item").Default());
    rows.push_back(OrxPropertyGet<&ZuReports::ItemByNumber>("Item").Default());
    rows.push_back(OrxPropertyGet<&ZuReports::ItemByValue>("Item").Default());
    return rows;
}

ZuReport* ZuReports::ItemByValue(ORX_VARIANT position, orxContext* context) {
    return itemAt(*this, position, context);
}

int32_t ZuReports::Count(orxContext* context) {
    auto existing = Existing(document, context);
    return existing ? int32_t(existing->Reports().size()) : 0;
}

ZuReport* ZuReports::ItemByName(const char* name, orxContext* context) {
    auto existing = Existing(document, context);
    if (!existing) return nullptr;
    // The name must match exactly. With two reports of the same name the first one is found. The
    // wanted text is converted once, when the lambda is made.
    auto found = std::ranges::find_if(
        existing->Reports(),
        [wanted = applicationText(name)](const auto& report) { return report->name == wanted; });
    if (found != existing->Reports().end()) return ZuReport::Activated(existing, *found, context);
    ReportScriptError(context, "Invalid report name ");
    return nullptr;
}

ZuReport* ZuReports::ItemByNumber(int32_t number, orxContext* context) {
    auto existing = Existing(document, context);
    if (!existing) return nullptr;
    // Counted from 1: number 1 gives the first report, and 0 or one past the count is an error.
    if (number > 0 && std::size_t(number) <= existing->Reports().size())
        return ZuReport::Activated(existing, existing->Reports()[std::size_t(number) - 1], context);
    ReportScriptError(context, "Invalid index ");
    return nullptr;
}
