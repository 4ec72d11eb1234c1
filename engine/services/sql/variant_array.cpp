/*
 * Fills a caller's array of Variants in place. The constructor looks up the elements, their number
 * and the extents once, and the Store methods write through Cleared, which empties the element
 * before it gets its new type and value. Text that macros can't hold is stored all the same and
 * merely noted in firstLoss, so RequireWholeTexts has to come after the last store.
 */
#include "services/sql/variant_array.h"

#include "core/errors/error.h"
#include "core/values/array.h"
#include "core/values/string.h"
#include "core/values/variant.h"
#include "platform/lost_characters.h"
#include "platform/text.h"

// Both bounds belong to the range: 0 to 9 makes 10.
static int extentOf(ORX_BOUNDS bounds) {
    return bounds.upper - bounds.lower + 1;
}

VariantArray::VariantArray(orxContext& callersContext, const ORX_DESCR& array) : context(callersContext) {
    ORX_ARRAY_BLOCK* block = arrayBlock(array);
    // Returning here leaves count at 0 and elements null, so Clear does nothing and callers must
    // look at Dimensions before they store.
    if (!block || block->dimensions == 0 || array.length == 0) return;
    elements = reinterpret_cast<ORX_VARIANT*>(block->Elements());
    count = array.length;
    dimensions = block->dimensions;
    lowerBound = block->Bounds()[0].lower;
    size = {extentOf(block->Bounds()[0]), dimensions > 1 ? extentOf(block->Bounds()[1]) : 1};
}

void VariantArray::Clear() {
    for (int i = 0; i < count; ++i) clearVariant(context, elements[i]);
}

void VariantArray::StoreText(ArrayPlace place, std::string_view text) {
    // The string is made before Cleared empties the element, so `text` may still be read even if
    // it views the old value.
    ORX_BSTR string = text.empty() ? nullptr : requiredString(text);
    ORX_VARIANT& element = Cleared(place);
    element.type = ORX_VT_STRING;
    element.asString = string;
}

void VariantArray::StoreForeignText(ArrayPlace place, std::string_view text, std::string_view source) {
    const bool isMarked = text.starts_with(platform::utf8Mark);  // which nobody sees
    // The mark goes before the check for losses, which would otherwise see it as part of the text.
    if (isMarked) text.remove_prefix(platform::utf8Mark.size());
    if (firstLoss.empty()) firstLoss = platform::lossInMacros(text, source);
    StoreText(place, platform::fromUtf8(text));
}

void VariantArray::RequireWholeTexts(std::string_view advice) const {
    if (firstLoss.empty()) return;
    throw orxError(
        Message::TypeMismatch,
        platform::fromUtf8(firstLoss + ". " + std::string(advice) +
                           "Behind On Error Resume Next, the array is filled, with ? for such ones"));
}

void VariantArray::StoreLong(ArrayPlace place, int32_t value) {
    ORX_VARIANT& element = Cleared(place);
    element.type = ORX_VT_LONG;
    element.asLong = value;
}

void VariantArray::StoreNull(ArrayPlace place) {
    Cleared(place).type = ORX_VT_NULL;
}

ORX_VARIANT& VariantArray::Cleared(ArrayPlace place) {
    // Places count from 0, whatever the lower bound is, and the first dimension varies fastest:
    // with a size of {3, 2}, place {1, 1} is element 1 * 3 + 1 = 4.
    ORX_VARIANT& element = elements[place.second * size.first + place.first];
    clearVariant(context, element);
    return element;
}
