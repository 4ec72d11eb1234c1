#include "interp/calls/library_call.h"

#include "core/codes/types.h"
#include "core/memory/cells.h"
#include "core/values/descriptor.h"
#include "platform/foreign_call.h"

using platform::ForeignType;
using platform::ForeignValue;

template <typename T>
static ForeignValue value(ForeignType type, T contents) {
    ForeignValue made{type, {}};
    orxWrite<T>(made.bytes, contents);
    return made;
}

// `end` is where the argument ends on the stack.
static ForeignValue argument(uint8_t slotCode, const uint8_t* end) {
    switch (orxSlotCode(slotCode)) {
        case orxSlotCode::Word: return value<int64_t>(ForeignType::Word, orxRead<int16_t>(end - 4));
        case orxSlotCode::Cell: return value<int64_t>(ForeignType::Word, orxRead<int32_t>(end - 4));
        case orxSlotCode::Single: return value(ForeignType::Single, orxRead<float>(end - 4));
        case orxSlotCode::Double: return value(ForeignType::Double, orxRead<double>(end - 8));
        case orxSlotCode::TwoCells:
        case orxSlotCode::Currency: return value(ForeignType::Word, orxRead<int64_t>(end - 8));
        case orxSlotCode::VariantByValue: return value(ForeignType::TwoWords, orxRead<ORX_VARIANT>(end - 16));
        default: return value<uint64_t>(ForeignType::Word, orxRead<uint32_t>(end - 4));
    }
}

static ForeignType foreignTypeOf(orxTypeCode type) {
    switch (type) {
        case orxTypeCode::Void: return ForeignType::Nothing;
        case orxTypeCode::Single: return ForeignType::Single;
        case orxTypeCode::Double:
        case orxTypeCode::Date: return ForeignType::Double;
        case orxTypeCode::Variant: return ForeignType::TwoWords;
        default: return ForeignType::Word;
    }
}

void orxCallLibrary(orxContext& context, const orxNativeCall& call, ORX_CALL& made) {
    std::vector<ForeignValue> arguments;
    const uint8_t* end = made.stack;
    for (uint8_t slotCode : call.slotCodes) {
        arguments.push_back(argument(slotCode, end));
        end -= orxSlotWidth(slotCode);
    }
    // Single numbers reach a variadic function as double ones.
    size_t fixedArguments = arguments.size();
    if (orxIsVariadicConvention(call.convention) && !arguments.empty()) {
        fixedArguments = 1;
        for (size_t i = 1; i < arguments.size(); i++)
            if (arguments[i].type == ForeignType::Single)
                arguments[i] = value<double>(ForeignType::Double, orxRead<float>(arguments[i].bytes));
    }
    orxTypeCode type = call.resultCell ? orxTypeCode::Long : orxTypeCodeOf(call.resultType);
    ForeignValue result{foreignTypeOf(type), {}};
    platform::callForeign(call.entry, arguments, fixedArguments, result);
    if (type == orxTypeCode::String) {
        const char* text = orxRead<const char*>(result.bytes);
        made.asString = NewStringDescr(context, text ? text : "");
    } else {
        made.asVariant = orxRead<ORX_VARIANT>(result.bytes);
    }
}
