/*
 * Gives scripts the reports of a document by name or by number, and lets them create a report on a
 * data provider. Members that a script calls first lock the document through Existing and return
 * null or 0 if that fails. A report that is found or created is wrapped by
 * ReportObject::Activated, so it also becomes the active report. Failed lookups are reported to
 * the script and return null.
 */
#include "scriptagent/model/reports_object.h"

#include <algorithm>

#include "scriptagent/model/element_names.h"
#include "scriptagent/model/report_object.h"
#include "scriptagent/values/script_values.h"

// CreateQuickReport is bound as a property, so merely reading it adds a report to the document.
std::vector<OrxRow> ReportsObject::Members() {
    return {
        OrxPropertyGet<&ReportsObject::Count>("Count"),
        OrxPropertyGet<&ReportsObject::ItemByName>("Item").Default(),
        OrxPropertyGet<&ReportsObject::ItemByNumber>("Item").Default(),
        OrxPropertyGet<&ReportsObject::CreateQuickReport>("CreateQuickReport"),
        OrxPropertyGet<&ReportsObject::CreateQuickReportOn>("CreateQuickReport"),
        OrxPropertyGet<&ReportsObject::ItemByValue>("Item").Default(),
    };
}

ReportObject* ReportsObject::ItemByValue(ORX_VARIANT position, orxContext* context) {
    return itemAt(*this, position, context);
}

int32_t ReportsObject::Count(orxContext* context) {
    auto existing = Existing(document, context);
    return existing ? int32_t(existing->Reports().size()) : 0;
}

ReportObject* ReportsObject::ItemByName(const char* name, orxContext* context) {
    auto existing = Existing(document, context);
    if (!existing) return nullptr;
    auto nameOf = [](const auto& report) { return report->name; };
    // nameMeant first settles which name the script's text stands for, and that name is then
    // compared exactly. With equal names the first report wins.
    auto found = std::ranges::find(existing->Reports(),
                                   nameMeant(applicationText(name), existing->Reports(), nameOf), nameOf);
    if (found != existing->Reports().end()) return ReportObject::Activated(existing, *found, context);
    ReportScriptError(context, "Invalid report name ");
    return nullptr;
}

ReportObject* ReportsObject::ItemByNumber(int32_t number, orxContext* context) {
    auto existing = Existing(document, context);
    if (!existing) return nullptr;
    // Scripts count from 1: with three reports, 3 is valid and reads element 2, while 0 and 4 are
    // errors. The sign is tested first, as a negative number would turn into a huge size_t.
    if (number > 0 && std::size_t(number) <= existing->Reports().size())
        return ReportObject::Activated(existing, existing->Reports()[std::size_t(number) - 1], context);
    ReportScriptError(context, "Invalid index ");
    return nullptr;
}

// Of the first data provider.
ReportObject* ReportsObject::CreateQuickReport(orxContext* context) {
    auto existing = Existing(document, context);
    if (!existing) return nullptr;
    if (!existing->DataProviders().empty()) return Add(*existing->DataProviders().front(), context);
    ReportScriptError(context, "Cannot create report ");
    return nullptr;
}

ReportObject* ReportsObject::CreateQuickReportOn(const char* dataProvider, orxContext* context) {
    auto existing = Existing(document, context);
    if (!existing) return nullptr;
    const reporting::DataProvider* found = nullptr;  // the last one of that name
    auto nameOf = [](const auto& provider) { return provider->Definition().name; };
    std::string wanted = nameMeant(applicationText(dataProvider), existing->DataProviders(), nameOf);
    // The loop runs on after a match, so of two providers with the same name the later one is
    // used.
    for (const auto& provider : existing->DataProviders())
        if (nameOf(provider) == wanted) found = provider.get();
    if (found) return Add(*found, context);
    ReportScriptError(context, "Cannot create report, DataProvider not found");
    return nullptr;
}

// Callers hold the document locked, so the lock here succeeds. The report takes the provider's
// name, altered if it is in use, and refers to the provider by its id.
ReportObject* ReportsObject::Add(const reporting::DataProvider& provider, orxContext* context) {
    auto existing = document.lock();
    const reporting::DataProviderDefinition& source = provider.Definition();
    auto added =
        existing->AddReport({.name = existing->UnusedReportName(source.name), .dataProvider = source.id});
    return ReportObject::Activated(existing, added, context);
}
