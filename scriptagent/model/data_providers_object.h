#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

class ZuDataProvider;

// The data providers that a document had when the script asked for them.
class ZuDataProviders : public ScriptObject {
public:
    static constexpr const char* className = "ZuDataProviders";
    static std::vector<OrxRow> Members();

    explicit ZuDataProviders(const std::shared_ptr<mavik::Document>& owner);

    int32_t Count(orxContext* context);
    ZuDataProvider* ItemByName(const char* name, orxContext* context);
    ZuDataProvider* ItemByNumber(int32_t number, orxContext* context);
    ZuDataProvider* ItemByValue(ORX_VARIANT position, orxContext* context);
    ZuDataProvider* AddQueryTechnique(const char* universe, orxContext* context);
    ZuDataProvider* AddFromRepository(const char* universe, const char* repository, orxContext* context);

private:
    ZuDataProvider* Add(const char* universe, const char* problem, orxContext* context);

    std::weak_ptr<mavik::Document> document;
    std::vector<std::weak_ptr<mavik::DataProvider>> providers;
};
