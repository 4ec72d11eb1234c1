/*
 * Declares the script classes for the columns of a result: a collection that finds a column by
 * number, name or variant, and the column itself with its values. Both reach the data through the
 * provider given to ProviderObject and do not keep that provider alive.
 */
#pragma once

#include <vector>

#include "scriptagent/model/provider_object.h"

class ColumnObject;

// The columns of a data provider's rows.
class ColumnsObject : public ProviderObject {
public:
    static constexpr const char* className = "ZuColumns";
    static std::vector<OrxRow> Members();

    explicit ColumnsObject(const std::weak_ptr<reporting::DataProvider>& owner) : ProviderObject(owner) {}

    int32_t Count(orxContext* context);
    ColumnObject* ItemByNumber(int32_t number, orxContext* context);
    ColumnObject* ItemByValue(ORX_VARIANT position, orxContext* context);
    ColumnObject* ItemByName(const char* name, orxContext* context);
};

class ColumnObject : public ProviderObject {
public:
    static constexpr const char* className = "ZuColumn";
    static std::vector<OrxRow> Members();

    // The place is not checked here; Column() compares it with the current columns on each use.
    ColumnObject(const std::weak_ptr<reporting::DataProvider>& owner, std::size_t place)
        : ProviderObject(owner), index(place) {}

    int32_t Count(orxContext* context);
    OrxText Name(orxContext* context);
    ORX_VARIANT Item(int32_t row, orxContext* context);
    void CustomSort(const char* values, orxContext* context);

private:
    const reporting::ResultColumn* Column() const;  // null: the last refresh has returned fewer

    // Counts from 0. It stays the same over a refresh, so the object then stands for whatever
    // column has that place.
    std::size_t index;
};
