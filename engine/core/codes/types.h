#pragma once

#include "core/orx.h"

// The codes that an ORX_DATATYPE can have. orx.h gives hosts some of them.
enum class TypeCode : uint16_t {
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

static_assert(ORX_DATATYPE(TypeCode::String) == ORX_DATATYPE_STRING);
static_assert(ORX_DATATYPE(TypeCode::Void) == ORX_DATATYPE_VOID);
static_assert(ORX_DATATYPE(TypeCode::FixedString) == ORX_DATATYPE_FIXEDSTRING);
static_assert(ORX_DATATYPE(TypeCode::Variant) == ORX_DATATYPE_VARIANT);
static_assert(ORX_DATATYPE(TypeCode::Context) == ORX_DATATYPE_CONTEXT);
static_assert(ORX_DATATYPE(TypeCode::Any) == ORX_DATATYPE_ANY);
static_assert(ORX_DATATYPE(TypeCode::Integer) == ORX_DATATYPE_INTEGER);
static_assert(ORX_DATATYPE(TypeCode::Long) == ORX_DATATYPE_LONG);
static_assert(ORX_DATATYPE(TypeCode::Single) == ORX_DATATYPE_SINGLE);
static_assert(ORX_DATATYPE(TypeCode::Double) == ORX_DATATYPE_DOUBLE);
static_assert(ORX_DATATYPE(TypeCode::Currency) == ORX_DATATYPE_CURRENCY);
static_assert(ORX_DATATYPE(TypeCode::Date) == ORX_DATATYPE_DATE);
static_assert(ORX_DATATYPE(TypeCode::Record) == ORX_DATATYPE_STRUCTURE);
static_assert(ORX_DATATYPE(TypeCode::Class) == ORX_DATATYPE_CLASS);

// The type of an argument that was left out.
inline constexpr ORX_DATATYPE missingArgument = 0x8000;

constexpr ORX_DATATYPE makeType(TypeCode code, uint16_t handleOrLength = 0, ORX_DATATYPE flags = 0) {
    return ORX_DATATYPE(handleOrLength) << 16 | ORX_DATATYPE(code) | flags;
}

// Without the flags; of an array the element's code.
constexpr TypeCode typeCodeOf(ORX_DATATYPE type) {
    return TypeCode(type & 0x22ff);
}
constexpr uint16_t typeHandleOf(ORX_DATATYPE type) {
    return uint16_t(type >> 16);
}
constexpr uint16_t fixedLengthOf(ORX_DATATYPE type) {
    return uint16_t(type >> 16);
}

constexpr bool isNumericType(TypeCode code) {
    return code >= TypeCode::Integer && code <= TypeCode::Date;
}
constexpr bool isRecordType(ORX_DATATYPE type) {
    return typeCodeOf(type) == TypeCode::Record || typeCodeOf(type) == TypeCode::Dialog;
}
constexpr bool isObjectType(TypeCode code) {
    return code == TypeCode::Handle || code == TypeCode::ObjectOutput || code == TypeCode::Class;
}
constexpr bool isObjectType(ORX_DATATYPE type) {  // also of an array of objects
    return isObjectType(typeCodeOf(type));
}
constexpr bool isSingleObject(ORX_DATATYPE type) {
    return isObjectType(type) && !(type & ORX_DATATYPE_ARRAY);
}

// A parameter that no macro sees: the engine supplies its value.
constexpr bool isHiddenParameter(ORX_DATATYPE parameter) {
    TypeCode code = typeCodeOf(parameter);
    return code == TypeCode::HiddenInteger || code == TypeCode::Context || code == TypeCode::Me;
}
// Whether a macro writes an argument for it, in the parentheses of the call.
constexpr bool takesArgument(ORX_DATATYPE parameter) {
    return !isHiddenParameter(parameter) && !(parameter & (ORX_DATATYPE_RHS | ORX_DATATYPE_RETVAL));
}

// Variables of these types are descriptors, which lie apart from the other variables.
constexpr bool hasDescriptor(ORX_DATATYPE type) {
    TypeCode code = typeCodeOf(type);
    return (type & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC)) || code == TypeCode::String ||
           code == TypeCode::DialogDescriptor;
}

// Bytes of a value in a variable, a record or an array; 0 for a record, whose type has to say it.
constexpr uint16_t valueSize(ORX_DATATYPE type) {
    if (type & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC)) return 8;
    switch (typeCodeOf(type)) {
        case TypeCode::HiddenInteger:
        case TypeCode::Condition:
        case TypeCode::Integer: return 2;
        case TypeCode::Me:
        case TypeCode::Lock:
        case TypeCode::Long:
        case TypeCode::Single: return 4;
        case TypeCode::Double:
        case TypeCode::Currency:
        case TypeCode::Date:
        case TypeCode::String:
        case TypeCode::DialogDescriptor:
        case TypeCode::Handle:
        case TypeCode::ObjectOutput:
        case TypeCode::Class: return 8;
        case TypeCode::Variant: return 16;
        case TypeCode::FixedString: return fixedLengthOf(type);
        default: return 0;
    }
}

inline constexpr ORX_VARTYPE noVarType = ORX_VARTYPE(0xffff);

// What an Error Variant holds for an argument that was left out.
inline constexpr uint32_t parameterNotFound = 0x80020004;

// Strings have no VarType here: they are descriptors, not the engine strings of Variants.
constexpr ORX_VARTYPE scalarTypeToVarType(TypeCode code) {
    switch (code) {
        case TypeCode::None: return ORX_VT_EMPTY;
        case TypeCode::Null: return ORX_VT_NULL;
        case TypeCode::Condition:
        case TypeCode::Integer: return ORX_VT_INTEGER;
        case TypeCode::Long: return ORX_VT_LONG;
        case TypeCode::Single: return ORX_VT_SINGLE;
        case TypeCode::Double: return ORX_VT_DOUBLE;
        case TypeCode::Currency: return ORX_VT_CURRENCY;
        case TypeCode::Date: return ORX_VT_DATE;
        case TypeCode::Handle:
        case TypeCode::Class: return ORX_VT_OBJECT;
        case TypeCode::Variant: return ORX_VT_VARIANT;
        default: return noVarType;
    }
}

constexpr ORX_VARTYPE dataTypeToVarType(ORX_DATATYPE type) {
    TypeCode code = typeCodeOf(type);
    return code == TypeCode::String ? ORX_VT_STRING : scalarTypeToVarType(code);
}
