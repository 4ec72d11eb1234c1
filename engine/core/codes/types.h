#pragma once

#include <cstdint>

// How declared types and values are coded. A type word describes a declared type: a code and flags in the low
// half, the handle of a record or class (or the length of a fixed-length String) in the high half. A VarType
// is the tag of a Variant's present value.

using orxTypeWord = uint32_t;

enum class orxTypeCode : uint16_t {
    None = 0,
    HiddenInteger = 1,  // the compiler supplies the value, which stands in the high half
    String = 4,
    Void = 5,
    FixedString = 6,
    Variant = 7,
    Null = 8,
    Context = 9,  // hidden argument: the caller's orxContext
    Me = 11,      // hidden argument: the object that a member is called for
    Condition = 12,
    Any = 13,
    Lock = 14,
    Failure = 15,  // result of a registration that failed; the high half is the error
    Integer = 128,
    Long = 129,
    Single = 130,
    Double = 131,
    Currency = 132,
    Date = 133,
    Record = 0x2000,
    Dialog = 0x2001,
    Handle = 0x2003,
    ObjectOutput = 0x2005,
    Class = 0x2008,
    DialogDescriptor = 0x2201,
};

namespace orxTypeFlag {
inline constexpr orxTypeWord byValue = 0x0100;
inline constexpr orxTypeWord dynamicArray = 0x0400;
inline constexpr orxTypeWord rightHandSide = 0x0800;  // the value that a property is set to
inline constexpr orxTypeWord returnValue = 0x1000;    // the parameter receives the result
inline constexpr orxTypeWord array = 0x4000;
inline constexpr orxTypeWord optional = 0x8000;
}  // namespace orxTypeFlag

// The type of an argument that was left out.
inline constexpr orxTypeWord orxMissingArgument = 0x8000;

// The bits of a type word that say what the type is, with records, objects and dialogs kept apart.
inline constexpr orxTypeWord orxTypeCodeMask = 0x22ff;

constexpr orxTypeWord orxMakeType(orxTypeCode code, uint16_t handleOrLength = 0, orxTypeWord flags = 0) {
    return orxTypeWord(handleOrLength) << 16 | orxTypeWord(code) | flags;
}

constexpr orxTypeCode orxTypeCodeOf(orxTypeWord type) {
    return orxTypeCode(type & orxTypeCodeMask);
}
constexpr uint16_t orxTypeHandleOf(orxTypeWord type) {
    return uint16_t(type >> 16);
}
constexpr uint16_t orxFixedLengthOf(orxTypeWord type) {
    return uint16_t(type >> 16);
}

constexpr bool orxIsNumericType(orxTypeCode code) {
    return code >= orxTypeCode::Integer && code <= orxTypeCode::Date;
}
constexpr bool orxIsObjectType(orxTypeCode code) {
    return code == orxTypeCode::Handle || code == orxTypeCode::ObjectOutput || code == orxTypeCode::Class;
}

enum class orxVarType : uint16_t {
    Empty = 0,
    Null = 1,
    Integer = 2,
    Long = 3,
    Single = 4,
    Double = 5,
    Currency = 6,
    Date = 7,
    String = 8,
    Object = 9,
    Error = 10,  // also an argument that was left out
    Boolean = 11,
    Variant = 12,
    Highest = 13,
    NoVariantType = 0xffff,
};

inline constexpr uint16_t orxVarTypeByReference = 0x4000;

// The value that an Error Variant holds for an argument that was left out.
inline constexpr uint32_t orxParameterNotFound = 0x80020004;

// Strings have no VarType here: their values are descriptors, not engine strings.
constexpr orxVarType ScalarTypeToVarType(orxTypeCode code) {
    switch (code) {
        case orxTypeCode::None: return orxVarType::Empty;
        case orxTypeCode::Variant: return orxVarType::Variant;
        case orxTypeCode::Null: return orxVarType::Null;
        case orxTypeCode::Condition: return orxVarType::Integer;
        case orxTypeCode::Integer: return orxVarType::Integer;
        case orxTypeCode::Long: return orxVarType::Long;
        case orxTypeCode::Single: return orxVarType::Single;
        case orxTypeCode::Double: return orxVarType::Double;
        case orxTypeCode::Currency: return orxVarType::Currency;
        case orxTypeCode::Date: return orxVarType::Date;
        case orxTypeCode::Handle:
        case orxTypeCode::Class: return orxVarType::Object;
        default: return orxVarType::NoVariantType;
    }
}

constexpr orxVarType DataTypeToVarType(orxTypeWord type) {
    orxTypeCode code = orxTypeCodeOf(type);
    return code == orxTypeCode::String ? orxVarType::String : ScalarTypeToVarType(code);
}
