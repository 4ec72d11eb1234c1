/*
 * Declares the script object for the result list of a query and the small object that stands for
 * one entry of it. The list refers to its query by position, whereas an entry is just a pair of
 * names.
 */
#pragma once

#include <vector>

#include "scriptagent/model/provider_object.h"

class ResultObject;

// The objects whose values a query brings.
class ResultsObject : public ProviderObject {
public:
    static constexpr const char* className = "ZuResults";
    static std::vector<OrxRow> Members();

    ResultsObject(const std::weak_ptr<reporting::DataProvider>& owner, std::size_t query)
        : ProviderObject(owner), index(query) {}

    int32_t Count(orxContext* context);
    ResultObject* Add(const char* className, const char* name, orxContext* context);
    void Remove(const char* className, const char* name, orxContext* context);
    void RemoveByIndex(int32_t number, orxContext* context);
    ResultObject* Item(int32_t number, orxContext* context);

private:
    void RemoveAt(std::size_t place);

    // The place of the query, passed to FindQuery and ChangeQuery on each access, so no pointer to
    // the query is kept between calls.
    std::size_t index;
};

// The names of a result as they were when the script asked for it.
class ResultObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuResult";
    static std::vector<OrxRow> Members();

    ResultObject(std::string ownerName, std::string objectName)
        : classOfObject(std::move(ownerName)), object(std::move(objectName)) {}

    OrxText Class() { return scriptText(classOfObject); }
    OrxText Object() { return scriptText(object); }

private:
    // Own copies, so they stay readable after the result has been removed from the query.
    std::string classOfObject, object;
};
