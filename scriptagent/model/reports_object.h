/*
 * Declares the script object for the report list of a document. It keeps no list of its own:
 * lookups and counts read the document at the time of the call.
 */
#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

class ReportObject;

// The reports of a document.
class ReportsObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuReports";
    static std::vector<OrxRow> Members();

    explicit ReportsObject(const std::shared_ptr<reporting::Document>& owner) : document(owner) {}

    int32_t Count(orxContext* context);
    ReportObject* ItemByName(const char* name, orxContext* context);
    ReportObject* ItemByNumber(int32_t number, orxContext* context);
    ReportObject* ItemByValue(ORX_VARIANT position, orxContext* context);
    ReportObject* CreateQuickReport(orxContext* context);
    ReportObject* CreateQuickReportOn(const char* dataProvider, orxContext* context);

private:
    ReportObject* Add(const reporting::DataProvider& provider, orxContext* context);

    // Weak, so a script that still holds this object doesn't keep the document alive.
    std::weak_ptr<reporting::Document> document;
};
