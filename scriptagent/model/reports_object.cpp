#include "scriptagent/model/reports_object.h"

#include <algorithm>

#include "scriptagent/model/report_object.h"
#include "scriptagent/values/script_values.h"

std::vector<OrxRow> ZuReports::Members() {
    return {
        OrxPropertyGet<&ZuReports::Count>("Count"),
        OrxPropertyGet<&ZuReports::ItemByName>("Item").Default(),
        OrxPropertyGet<&ZuReports::ItemByNumber>("Item").Default(),
        OrxPropertyGet<&ZuReports::CreateQuickReport>("CreateQuickReport"),
        OrxPropertyGet<&ZuReports::CreateQuickReportOn>("CreateQuickReport"),
        OrxPropertyGet<&ZuReports::ItemByValue>("Item").Default(),
    };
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
    if (number > 0 && std::size_t(number) <= existing->Reports().size())
        return ZuReport::Activated(existing, existing->Reports()[std::size_t(number) - 1], context);
    ReportScriptError(context, "Invalid index ");
    return nullptr;
}

// Of the first data provider.
ZuReport* ZuReports::CreateQuickReport(orxContext* context) {
    auto existing = Existing(document, context);
    if (!existing) return nullptr;
    if (!existing->DataProviders().empty()) return Add(*existing->DataProviders().front(), context);
    ReportScriptError(context, "Cannot create report ");
    return nullptr;
}

ZuReport* ZuReports::CreateQuickReportOn(const char* dataProvider, orxContext* context) {
    auto existing = Existing(document, context);
    if (!existing) return nullptr;
    const mavik::DataProvider* found = nullptr;  // the last one of that name
    for (const auto& provider : existing->DataProviders())
        if (provider->Definition().name == applicationText(dataProvider)) found = provider.get();
    if (found) return Add(*found, context);
    ReportScriptError(context, "Cannot create report, DataProvider not found");
    return nullptr;
}

ZuReport* ZuReports::Add(const mavik::DataProvider& provider, orxContext* context) {
    auto existing = document.lock();
    const mavik::DataProviderDefinition& source = provider.Definition();
    auto added =
        existing->AddReport({.name = existing->UnusedReportName(source.name), .dataProvider = source.id});
    return ZuReport::Activated(existing, added, context);
}
