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
    writeAt<T>(made.bytes, contents);
    return made;
}

// `end` is the end of the argument on the stack.
static ForeignValue argument(uint8_t slotCode, const uint8_t* end) {
    switch (SlotCode(slotCode)) {
        case SlotCode::Word: return value<int64_t>(ForeignType::Word, readAt<int16_t>(end - 4));
        case SlotCode::Cell: return value<int64_t>(ForeignType::Word, readAt<int32_t>(end - 4));
        case SlotCode::Single: return value(ForeignType::Single, readAt<float>(end - 4));
        case SlotCode::Double: return value(ForeignType::Double, readAt<double>(end - 8));
        case SlotCode::TwoCells:
        case SlotCode::Currency: return value(ForeignType::Word, readAt<int64_t>(end - 8));
        case SlotCode::VariantByValue: return value(ForeignType::TwoWords, readAt<ORX_VARIANT>(end - 16));
        default: return value<uint64_t>(ForeignType::Word, readAt<uint32_t>(end - 4));
    }
}

static ForeignType foreignTypeOf(TypeCode type) {
    switch (type) {
        case TypeCode::Void: return ForeignType::Nothing;
        case TypeCode::Single: return ForeignType::Single;
        case TypeCode::Double:
        case TypeCode::Date: return ForeignType::Double;
        case TypeCode::Variant: return ForeignType::TwoWords;
        default: return ForeignType::Word;
    }
}

void callLibrary(orxContext& context, const NativeCall& call, ORX_CALL& made) {
    std::vector<ForeignValue> arguments;
    const uint8_t* end = made.stack;
    for (uint8_t slotCode : call.slotCodes) {
        arguments.push_back(argument(slotCode, end));
        end -= slotWidth(slotCode);
    }
    // Variadic functions get float arguments as double.
    size_t fixedArguments = arguments.size();
    if (isVariadicConvention(call.convention) && !arguments.empty()) {
        fixedArguments = 1;
        for (size_t i = 1; i < arguments.size(); i++)
            if (arguments[i].type == ForeignType::Single)
                arguments[i] = value<double>(ForeignType::Double, readAt<float>(arguments[i].bytes));
    }
    TypeCode type = call.resultCell ? TypeCode::Long : typeCodeOf(call.resultType);
    ForeignValue result{foreignTypeOf(type), {}};
    platform::callForeign(call.entry, arguments, fixedArguments, result);
    if (type == TypeCode::String) {
        const char* text = readAt<const char*>(result.bytes);
        made.asString = newStringDescr(context, text ? text : "");
    } else {
        made.asVariant = readAt<ORX_VARIANT>(result.bytes);
    }
}
