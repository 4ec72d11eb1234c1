#pragma once

#include <string>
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
    // In UTF-8, from `source`, which a message names. Macros get "?" for characters that they lack, and an
    // error once all is stored: with RequireWholeTexts.
    void StoreForeignText(ArrayPlace place, std::string_view text, std::string_view source);
    void RequireWholeTexts(std::string_view advice = {}) const;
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
    std::string firstLoss;
};
