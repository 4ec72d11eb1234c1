#pragma once

#include <string_view>

#include "core/instance/context.h"
#include "core/orx.h"
#include "services/sql/result_layout.h"

// An array of Variants that a macro passed to be filled.
class VariantArray {
public:
    VariantArray(orxContext& callersContext, const ORX_DESCR& array);

    int Dimensions() const { return dimensions; }      // 0: it has no elements yet
    ArrayPlace Size() const { return size; }           // of the first two dimensions
    int16_t LowerBound() const { return lowerBound; }  // of the first

    void Clear();  // leaves only Empty ones
    void StoreText(ArrayPlace place, std::string_view text);
    void StoreLong(ArrayPlace place, int32_t value);
    void StoreNull(ArrayPlace place);

private:
    ORX_VARIANT& Cleared(ArrayPlace place);

    orxContext& context;
    ORX_VARIANT* elements = nullptr;
    int count = 0;
    int dimensions = 0;
    int16_t lowerBound = 0;
    ArrayPlace size;
};
