#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

class ZuReport;

// The reports of a document.
class ZuReports : public ScriptObject {
public:
    static constexpr const char* className = "ZuReports";
    static std::vector<OrxRow> Members();

    explicit ZuReports(const std::shared_ptr<mavik::Document>& owner) : document(owner) {}

    int32_t Count(orxContext* context);
    ZuReport* ItemByName(const char* name, orxContext* context);
    ZuReport* ItemByNumber(int32_t number, orxContext* context);
    ZuReport* ItemByValue(ORX_VARIANT position, orxContext* context);
    ZuReport* CreateQuickReport(orxContext* context);
    ZuReport* CreateQuickReportOn(const char* dataProvider, orxContext* context);

private:
    ZuReport* Add(const mavik::DataProvider& provider, orxContext* context);

    std::weak_ptr<mavik::Document> document;
};
