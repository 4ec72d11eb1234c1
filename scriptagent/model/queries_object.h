/*
 * Declares the script objects for the queries of a data provider and for a single one of them. The
 * collection makes query objects from the provider and a place, and these lead on to the results
 * and conditions at that place.
 */
#pragma once

#include <vector>

#include "scriptagent/model/provider_object.h"

// Declarations are enough here, since the members return mere pointers to these types.
class ConditionsObject;
class QueryObject;
class ResultsObject;
class SortsObject;

// The queries of a data provider, whose rows are combined.
class QueriesObject : public ProviderObject {
public:
    static constexpr const char* className = "ZuQueries";
    static std::vector<OrxRow> Members();

    explicit QueriesObject(const std::weak_ptr<reporting::DataProvider>& owner) : ProviderObject(owner) {}

    int32_t Count(orxContext* context);
    QueryObject* ItemByName(const char* name, orxContext* context);
    QueryObject* ItemByNumber(int32_t number, orxContext* context);
    QueryObject* ItemByValue(ORX_VARIANT position, orxContext* context);
    SortsObject* Sorts(orxContext* context);
    QueryObject* Add(orxContext* context);
};

class QueryObject : public ProviderObject {
public:
    static constexpr const char* className = "ZuQuery";
    static std::vector<OrxRow> Members();

    QueryObject(const std::weak_ptr<reporting::DataProvider>& owner, std::size_t place)
        : ProviderObject(owner), index(place) {}

    OrxText Name(orxContext* context);
    ResultsObject* Results(orxContext* context);
    ConditionsObject* Conditions(orxContext* context);
    int32_t Operator(orxContext* context);
    void SetOperator(int32_t value, orxContext* context);

private:
    // Counted from 0, unlike the numbers in scripts. It names a place and not a particular query,
    // so after a change of the list it means whichever query stands there.
    std::size_t index;
};
