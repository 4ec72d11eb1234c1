#include "interp/calls/library_call.h"

#include <ffi.h>

#include <cstdio>

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/memory/cells.h"
#include "core/values/descriptor.h"

namespace {

ffi_type* variantMembers[] = {&ffi_type_sint64, &ffi_type_sint64, nullptr};
ffi_type variantType{0, 0, FFI_TYPE_STRUCT, variantMembers};

// Whole numbers and addresses are widened to 64 bits.
struct Value {
    ffi_type* type;
    alignas(8) uint8_t bytes[sizeof(ORX_VARIANT)] = {};
};

template <typename T>
Value make(ffi_type& type, T contents) {
    Value made{&type};
    writeAt<T>(made.bytes, contents);
    return made;
}

// `end` is the end of the argument on the stack.
Value argument(uint8_t slotCode, const uint8_t* end) {
    switch (SlotCode(slotCode)) {
        case SlotCode::Word: return make<int64_t>(ffi_type_sint64, readAt<int16_t>(end - 4));
        case SlotCode::Cell: return make<int64_t>(ffi_type_sint64, readAt<int32_t>(end - 4));
        case SlotCode::Single: return make(ffi_type_float, readAt<float>(end - 4));
        case SlotCode::Double: return make(ffi_type_double, readAt<double>(end - 8));
        case SlotCode::TwoCells:
        case SlotCode::Currency: return make(ffi_type_sint64, readAt<int64_t>(end - 8));
        case SlotCode::VariantByValue: return make(variantType, readAt<ORX_VARIANT>(end - 16));
        default: return make<int64_t>(ffi_type_sint64, readAt<uint32_t>(end - 4));
    }
}

ffi_type* resultTypeOf(TypeCode type) {
    switch (type) {
        case TypeCode::Void: return &ffi_type_void;
        case TypeCode::Single: return &ffi_type_float;
        case TypeCode::Double:
        case TypeCode::Date: return &ffi_type_double;
        case TypeCode::Variant: return &variantType;
        default: return &ffi_type_sint64;
    }
}

}  // namespace

void callLibrary(orxContext& context, const NativeCall& call, ORX_CALL& made) {
    const bool isVariadic = isVariadicConvention(call.convention) && !call.slotCodes.empty();
    std::vector<Value> arguments;
    const uint8_t* end = made.stack;
    for (uint8_t slotCode : call.slotCodes) {
        arguments.push_back(argument(slotCode, end));
        end -= slotWidth(slotCode);
        Value& last = arguments.back();
        // Variadic functions get float arguments as double.
        if (isVariadic && arguments.size() > 1 && last.type == &ffi_type_float)
            last = make<double>(ffi_type_double, readAt<float>(last.bytes));
    }
    std::vector<ffi_type*> types;
    std::vector<void*> values;
    for (Value& value : arguments) {
        types.push_back(value.type);
        values.push_back(value.bytes);
    }
    TypeCode type = call.resultCell ? TypeCode::Long : typeCodeOf(call.resultType);
    Value result{resultTypeOf(type)};
    ffi_cif signature;
    const auto count = unsigned(arguments.size());
    ffi_status status =
        isVariadic ? ffi_prep_cif_var(&signature, FFI_DEFAULT_ABI, 1, count, result.type, types.data())
                   : ffi_prep_cif(&signature, FFI_DEFAULT_ABI, count, result.type, types.data());
    if (status != FFI_OK) throw orxError(Message::InternalError);
    std::fflush(stdout);  // the function may end the program
    ffi_call(&signature, call.entry, result.bytes, values.data());
    if (type == TypeCode::String) {
        const char* text = readAt<const char*>(result.bytes);
        made.asString = newStringDescr(context, text ? text : "");
    } else {
        made.asVariant = readAt<ORX_VARIANT>(result.bytes);
    }
}
