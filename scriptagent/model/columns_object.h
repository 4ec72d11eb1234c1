#pragma once

#include <vector>

#include "scriptagent/model/provider_object.h"

class ZuColumn;

// The columns of the rows that a data provider brought.
class ZuColumns : public ProviderObject {
public:
    static constexpr const char* className = "ZuColumns";
    static std::vector<OrxRow> Members();

    explicit ZuColumns(const std::weak_ptr<mavik::DataProvider>& owner) : ProviderObject(owner) {}

    int32_t Count(orxContext* context);
    ZuColumn* ItemByNumber(int32_t number, orxContext* context);
    ZuColumn* ItemByValue(ORX_VARIANT position, orxContext* context);
    ZuColumn* ItemByName(const char* name, orxContext* context);
};

class ZuColumn : public ProviderObject {
public:
    static constexpr const char* className = "ZuColumn";
    static std::vector<OrxRow> Members();

    ZuColumn(const std::weak_ptr<mavik::DataProvider>& owner, std::size_t place)
        : ProviderObject(owner), index(place) {}

    int32_t Count(orxContext* context);
    OrxText Name(orxContext* context);
    ORX_VARIANT Item(int32_t row, orxContext* context);
    void CustomSort(const char* values, orxContext* context);

private:
    const mavik::ResultColumn* Column() const;  // null: the last refresh brought fewer

    std::size_t index;
};
