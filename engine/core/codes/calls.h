#pragma once

#include <cstdint>

// How calls are coded: the stack slots of their arguments, the conventions and the ways to reach a routine.
// Several numberings look alike and mean different things, so each has a type of its own.

// Instruction that a call compiles to.
enum class CallKind : uint8_t {
    BasicProcedure = 1,     // CALL
    Builtin = 2,            // BUILTIN
    Native = 3,             // INVOKE
    ExternalProcedure = 4,  // CALLX
    ClassMethod = 8,        // INVOKE
    ExternalMethod = 9,     // CALLXM
};

// One byte for each argument of a call. Codes below 0x80 are plain values of that many bytes.
enum class SlotCode : uint8_t {
    Word = 2,
    Cell = 4,
    TwoCells = 8,
    Reference = 0x81,  // an address or an object
    VariantByValue = 0x82,
    VariantByReference = 0x83,
    StringByValue = 0x84,
    StringByReference = 0x85,
    ResultPlaceholder = 0x86,
    Double = 0x87,
    Single = 0x88,
    Currency = 0x89,
    DoubleByReference = 0x8a,
    CurrencyByReference = 0x8b,
    SizedReference = 0xc0,  // plus the index (0 to 15) of the record's size in the call's size table
};

// Bytes that an argument takes on the evaluation stack.
constexpr uint32_t slotWidth(uint8_t slotCode) {
    if (slotCode < 0x80) return (slotCode + 3u) & ~3u;
    switch (SlotCode(slotCode)) {
        case SlotCode::VariantByValue: return 16;
        case SlotCode::Double:
        case SlotCode::Currency: return 8;
        default: return 4;
    }
}
constexpr uint32_t slotWidth(SlotCode slotCode) {
    return slotWidth(uint8_t(slotCode));
}

// The convention of a prototype. Codes without a name here differ only by the range they lie in.
enum class CallingConvention : int32_t {
    CallerCleans = 0,
    CalleeCleans = 1,
    Variadic = 4,
    DescribedVariadic = 5,    // the function also learns what the further arguments are
    AnnouncedProcedure = 12,  // a procedure of this module that is declared and not yet defined
    Builtin = 13,
    ExternalProcedure = 14,  // a procedure of another module
    Procedure = 15,          // a procedure that this module defines
    Method = 20,             // the usual one of host methods
    ReservedMethod = 27,     // the usual one of the special members, such as _addRef
};

inline constexpr int32_t conventionCount = 39;

constexpr bool isVariadicConvention(int32_t convention) {
    return convention >= 4 && convention <= 7;
}

// These variadic functions also receive a description of the further arguments and their number.
constexpr bool describesExtraArguments(int32_t convention) {
    return convention == 5 || convention == 7;
}

// The object is passed without the context, and text as the object's own kind of strings.
constexpr bool isObjectOnlyConvention(int32_t convention) {
    return (convention >= 8 && convention <= 11) || (convention >= 21 && convention <= 25);
}

constexpr bool isInternalConvention(int32_t convention) {
    return convention >= 12 && convention <= 15;
}
constexpr bool isReservedMethodConvention(int32_t convention) {
    return convention >= 26 && convention <= 29;
}

// Of routines outside BASIC, as hosts name them.
constexpr bool isNativeConvention(int32_t convention) {
    return convention >= 0 && convention <= 25 && !isInternalConvention(convention);
}

// How a registration row or a prototype says where its routine is.
enum class BindingKind : int32_t {
    Virtual = 0,
    Member = 1,
    Function = 2,
    Dispatch = 4,
    Builtin = 252,
    Procedure = 253,
    Library = 255,
};

// What a module's reference to a native routine points at. Not the numbers of BindingKind.
enum class ReferenceKind : uint8_t {
    LibraryFunction = 0,
    RegisteredRoutine = 1,
    VirtualMember = 2,
    DispatchMember = 4,
};

enum class InvokeKind : int32_t {
    Method = 1,
    PropertyGet = 2,
    PropertySet = 4,
    PropertyPutReference = 8,
};
