#pragma once

#include <string_view>

#include "core/memory/heap_object.h"
#include "core/orx.h"
#include "core/values/string.h"

// Strings of script variables: a descriptor with its text, which ends with a NUL. The text of an empty one is
// null. Errors are thrown: 14 when no String can hold a text, 7 when memory is short.

namespace descriptorFlag {
inline constexpr uint16_t dynamicArray = 0x0001;  // can be redimensioned
inline constexpr uint16_t emptyArray = 0x0002;
inline constexpr uint16_t array = 0x4200;
inline constexpr uint16_t dialog = 0x2201;
// A call has the String by reference as a Variant: an engine string stands in place of the text.
inline constexpr uint16_t engineString = 0xbbbb;
}  // namespace descriptorFlag

inline std::string_view textOf(const ORX_DESCR& text) {
    return {text.data.Get(), text.length};
}

// A copy of the text on the context's heap, which belongs to the caller.
ORX_DESCR newStringDescr(orxContext& context, std::string_view text);

// Give a String a copy of the text, which may be a part of its own or of the same String.
void setStringDescrCtx(orxContext& context, ORX_DESCR& string, std::string_view text);
void concatDescr(orxContext& context, ORX_DESCR& string, std::string_view left, std::string_view right);
// Puts the text behind that of the String, which keeps its place in memory where it can.
void appendDescr(orxContext& context, ORX_DESCR& string, std::string_view text);

void freeStringDescr(ORX_DESCR& string);

// What the descriptor of a dialog record addresses. The descriptor owns it.
class DescribedObject : public HeapObject {
public:
    virtual ~DescribedObject() = default;
};
