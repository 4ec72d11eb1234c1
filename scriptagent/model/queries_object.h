#pragma once

#include <vector>

#include "scriptagent/model/provider_object.h"

class ZuConditions;
class ZuQuery;
class ZuResults;
class ZuSorts;

// What a data provider asks: several queries, whose rows are joined.
class ZuQueries : public ProviderObject {
public:
    static constexpr const char* className = "ZuQueries";
    static std::vector<OrxRow> Members();

    explicit ZuQueries(const std::weak_ptr<mavik::DataProvider>& owner) : ProviderObject(owner) {}

    int32_t Count(orxContext* context);
    ZuQuery* ItemByName(const char* name, orxContext* context);
    ZuQuery* ItemByNumber(int32_t number, orxContext* context);
    ZuQuery* ItemByValue(ORX_VARIANT position, orxContext* context);
    ZuSorts* Sorts(orxContext* context);
    ZuQuery* Add(orxContext* context);
};

class ZuQuery : public ProviderObject {
public:
    static constexpr const char* className = "ZuQuery";
    static std::vector<OrxRow> Members();

    ZuQuery(const std::weak_ptr<mavik::DataProvider>& owner, std::size_t place)
        : ProviderObject(owner), index(place) {}

    OrxText Name(orxContext* context);
    ZuResults* Results(orxContext* context);
    ZuConditions* Conditions(orxContext* context);
    int32_t Operator(orxContext* context);
    void SetOperator(int32_t value, orxContext* context);

private:
    std::size_t index;
};
