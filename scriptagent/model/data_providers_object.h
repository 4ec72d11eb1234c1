/*
 * Declares the collection through which a script finds, counts and adds a document's data
 * providers. It holds the document and its providers weakly, so either may be gone when a method
 * is called.
 */
#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

class DataProviderObject;

// The data providers that a document had when the script asked for them.
class DataProvidersObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuDataProviders";
    static std::vector<OrxRow> Members();

    explicit DataProvidersObject(const std::shared_ptr<reporting::Document>& owner);

    int32_t Count(orxContext* context);
    DataProviderObject* ItemByName(const char* name, orxContext* context);
    DataProviderObject* ItemByNumber(int32_t number, orxContext* context);
    DataProviderObject* ItemByValue(ORX_VARIANT position, orxContext* context);
    DataProviderObject* AddQueryTechnique(const char* universe, orxContext* context);
    DataProviderObject* AddFromRepository(const char* universe, const char* repository, orxContext* context);

private:
    // The problem is the error text for a universe that isn't found, which differs between the two
    // callers.
    DataProviderObject* Add(const char* universe, const char* problem, orxContext* context);

    std::weak_ptr<reporting::Document> document;
    // The order sets the numbers that scripts use, counted from 1.
    std::vector<std::weak_ptr<reporting::DataProvider>> providers;
};
