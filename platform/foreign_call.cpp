/*
 * Calls a C function through libffi: the types of the values become a signature, their bytes are
 * passed by address, and what the function returns is written into the caller's result.
 */
#include "platform/foreign_call.h"

#include <ffi.h>

#include <cstdio>
#include <stdexcept>

namespace platform {

static ffi_type* typeOf(ForeignType type) {
    static ffi_type* members[] = {&ffi_type_sint64, &ffi_type_sint64, nullptr};
    // The size and alignment are 0 because libffi works them out from the members, whose list ends
    // with null. It writes them here, so the record can't be constant.
    static ffi_type twoWords{0, 0, FFI_TYPE_STRUCT, members};
    switch (type) {
        case ForeignType::Nothing: return &ffi_type_void;
        case ForeignType::Word: return &ffi_type_sint64;
        case ForeignType::Single: return &ffi_type_float;
        case ForeignType::Double: return &ffi_type_double;
        case ForeignType::TwoWords: return &twoWords;
    }
    return &ffi_type_void;
}

void callForeign(void (*function)(), std::vector<ForeignValue>& arguments, size_t fixedArguments,
                 ForeignValue& result) {
    std::vector<ffi_type*> types;
    std::vector<void*> values;
    for (ForeignValue& argument : arguments) {
        types.push_back(typeOf(argument.type));
        // Only addresses are kept, so the arguments must not move before the call is over.
        values.push_back(argument.bytes);
    }
    ffi_cif call;
    unsigned count = unsigned(arguments.size());
    // With three arguments of which one is fixed, the other two are passed as variadic ones. Equal
    // counts mean an ordinary function.
    ffi_status status = fixedArguments < count
                            ? ffi_prep_cif_var(&call, FFI_DEFAULT_ABI, unsigned(fixedArguments), count,
                                               typeOf(result.type), types.data())
                            : ffi_prep_cif(&call, FFI_DEFAULT_ABI, count, typeOf(result.type), types.data());
    if (status != FFI_OK) throw std::logic_error("a call that libffi can't make");
    std::fflush(stdout);  // the function may end the program
    ffi_call(&call, function, result.bytes, values.data());
}

}  // namespace platform
