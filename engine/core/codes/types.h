#pragma once

#include "core/orx.h"

// The codes of an ORX_DATATYPE, also those that hosts never see.
enum class orxTypeCode : uint16_t {
    None = 0,
    HiddenInteger = 1,  // the compiler supplies the value, which stands in the high word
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
    Failure = 15,  // of a registration; the error stands in the high word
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

static_assert(ORX_DATATYPE(orxTypeCode::String) == ORX_DATATYPE_STRING);
static_assert(ORX_DATATYPE(orxTypeCode::Void) == ORX_DATATYPE_VOID);
static_assert(ORX_DATATYPE(orxTypeCode::FixedString) == ORX_DATATYPE_FIXEDSTRING);
static_assert(ORX_DATATYPE(orxTypeCode::Variant) == ORX_DATATYPE_VARIANT);
static_assert(ORX_DATATYPE(orxTypeCode::Context) == ORX_DATATYPE_CONTEXT);
static_assert(ORX_DATATYPE(orxTypeCode::Any) == ORX_DATATYPE_ANY);
static_assert(ORX_DATATYPE(orxTypeCode::Integer) == ORX_DATATYPE_INTEGER);
static_assert(ORX_DATATYPE(orxTypeCode::Long) == ORX_DATATYPE_LONG);
static_assert(ORX_DATATYPE(orxTypeCode::Single) == ORX_DATATYPE_SINGLE);
static_assert(ORX_DATATYPE(orxTypeCode::Double) == ORX_DATATYPE_DOUBLE);
static_assert(ORX_DATATYPE(orxTypeCode::Currency) == ORX_DATATYPE_CURRENCY);
static_assert(ORX_DATATYPE(orxTypeCode::Date) == ORX_DATATYPE_DATE);
static_assert(ORX_DATATYPE(orxTypeCode::Record) == ORX_DATATYPE_STRUCTURE);
static_assert(ORX_DATATYPE(orxTypeCode::Class) == ORX_DATATYPE_CLASS);

// The type of an argument that was left out.
inline constexpr ORX_DATATYPE orxMissingArgument = 0x8000;

constexpr ORX_DATATYPE orxMakeType(orxTypeCode code, uint16_t handleOrLength = 0, ORX_DATATYPE flags = 0) {
    return ORX_DATATYPE(handleOrLength) << 16 | ORX_DATATYPE(code) | flags;
}

// Without the flags; of an array the element's code.
constexpr orxTypeCode orxTypeCodeOf(ORX_DATATYPE type) {
    return orxTypeCode(type & 0x22ff);
}
constexpr uint16_t orxTypeHandleOf(ORX_DATATYPE type) {
    return uint16_t(type >> 16);
}
constexpr uint16_t orxFixedLengthOf(ORX_DATATYPE type) {
    return uint16_t(type >> 16);
}

constexpr bool orxIsNumericType(orxTypeCode code) {
    return code >= orxTypeCode::Integer && code <= orxTypeCode::Date;
}
constexpr bool orxIsRecordType(ORX_DATATYPE type) {
    return orxTypeCodeOf(type) == orxTypeCode::Record || orxTypeCodeOf(type) == orxTypeCode::Dialog;
}
constexpr bool orxIsObjectType(orxTypeCode code) {
    return code == orxTypeCode::Handle || code == orxTypeCode::ObjectOutput || code == orxTypeCode::Class;
}
constexpr bool orxIsObjectType(ORX_DATATYPE type) {  // also of an array of objects
    return orxIsObjectType(orxTypeCodeOf(type));
}
constexpr bool orxIsSingleObject(ORX_DATATYPE type) {
    return orxIsObjectType(type) && !(type & ORX_DATATYPE_ARRAY);
}

// Variables of these types are descriptors, which lie apart from the other variables.
constexpr bool orxHasDescriptor(ORX_DATATYPE type) {
    orxTypeCode code = orxTypeCodeOf(type);
    return (type & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC)) || code == orxTypeCode::String ||
           code == orxTypeCode::DialogDescriptor;
}

// Bytes of a value in a variable, a record or an array; 0 for a record, whose type has to say it.
constexpr uint16_t orxValueSize(ORX_DATATYPE type) {
    if (type & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC)) return 8;
    switch (orxTypeCodeOf(type)) {
        case orxTypeCode::HiddenInteger:
        case orxTypeCode::Condition:
        case orxTypeCode::Integer: return 2;
        case orxTypeCode::Me:
        case orxTypeCode::Lock:
        case orxTypeCode::Long:
        case orxTypeCode::Single: return 4;
        case orxTypeCode::Double:
        case orxTypeCode::Currency:
        case orxTypeCode::Date:
        case orxTypeCode::String:
        case orxTypeCode::DialogDescriptor:
        case orxTypeCode::Handle:
        case orxTypeCode::ObjectOutput:
        case orxTypeCode::Class: return 8;
        case orxTypeCode::Variant: return 16;
        case orxTypeCode::FixedString: return orxFixedLengthOf(type);
        default: return 0;
    }
}

inline constexpr ORX_VARTYPE orxNoVarType = ORX_VARTYPE(0xffff);

// What an Error Variant holds for an argument that was left out.
inline constexpr uint32_t orxParameterNotFound = 0x80020004;

// Strings have no VarType here: they are descriptors, not the engine strings of Variants.
constexpr ORX_VARTYPE ScalarTypeToVarType(orxTypeCode code) {
    switch (code) {
        case orxTypeCode::None: return ORX_VT_EMPTY;
        case orxTypeCode::Null: return ORX_VT_NULL;
        case orxTypeCode::Condition:
        case orxTypeCode::Integer: return ORX_VT_INTEGER;
        case orxTypeCode::Long: return ORX_VT_LONG;
        case orxTypeCode::Single: return ORX_VT_SINGLE;
        case orxTypeCode::Double: return ORX_VT_DOUBLE;
        case orxTypeCode::Currency: return ORX_VT_CURRENCY;
        case orxTypeCode::Date: return ORX_VT_DATE;
        case orxTypeCode::Handle:
        case orxTypeCode::Class: return ORX_VT_OBJECT;
        case orxTypeCode::Variant: return ORX_VT_VARIANT;
        default: return orxNoVarType;
    }
}

constexpr ORX_VARTYPE DataTypeToVarType(ORX_DATATYPE type) {
    orxTypeCode code = orxTypeCodeOf(type);
    return code == orxTypeCode::String ? ORX_VT_STRING : ScalarTypeToVarType(code);
}
