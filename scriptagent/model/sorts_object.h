#pragma once

#include <vector>

#include "scriptagent/model/provider_object.h"

class SortObject;

// The sorts of a data provider's first query, which apply to all of its rows.
class SortsObject : public ProviderObject {
public:
    static constexpr const char* className = "ZuSorts";
    static std::vector<OrxRow> Members();

    explicit SortsObject(const std::weak_ptr<reporting::DataProvider>& owner) : ProviderObject(owner) {}

    int32_t Count(orxContext* context);
    SortObject* Item(int32_t number, orxContext* context);
    void Remove(int32_t number, orxContext* context);
    SortObject* Add(const char* className, const char* name, int32_t isAscending, orxContext* context);
};

// A sort as it was when the script asked for it.
class SortObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuSort";
    static std::vector<OrxRow> Members();

    SortObject(std::string ownerName, std::string objectName, bool ascending)
        : classOfObject(std::move(ownerName)), object(std::move(objectName)), isAscending(ascending) {}

    OrxText Class() { return scriptText(classOfObject); }
    OrxText Object() { return scriptText(object); }
    int32_t Ascending() { return isAscending; }

private:
    std::string classOfObject, object;
    bool isAscending;
};
