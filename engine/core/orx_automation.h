#pragma once

// What a host tells of an automation library: the types that __OrxRegisterTypeInfo, OrxRegisterEnum and
// OrxRegisterModule read, and objects that have several interfaces. Members of a class are registered when a
// macro first names them.
//
// Texts are NUL-terminated: `const char*` in code page 1252, or `const char16_t*` when the type is registered
// as wide. A type stays as long as the instance needs it, and everything that it points to has to stay with
// it.

#include <span>

#include "orx_class.h"

struct ORX_GUID {
    uint32_t first;
    uint16_t second, third;
    uint8_t rest[8];

    bool operator==(const ORX_GUID&) const = default;
};

constexpr ORX_GUID ORX_IID_DISPATCH = {0x20400, 0, 0, {0xc0, 0, 0, 0, 0, 0, 0, 0x46}};

class OrxAutomationObject : public OrxObject {
public:
    // This object by another of its interfaces, with a reference for the caller. Null: it doesn't have it.
    virtual OrxAutomationObject* GetInterface(const ORX_GUID& id) = 0;
};

enum ORX_LIBRARYTYPE : uint16_t {  // beside those of ORX_VARTYPE
    ORX_VT_UNKNOWN = 13,
    ORX_VT_UNSIGNED_INTEGER = 18,
    ORX_VT_UNSIGNED_LONG = 19,
    ORX_VT_INT = 22,
    ORX_VT_UNSIGNED_INT = 23,
    ORX_VT_VOID = 24,
    ORX_VT_RESULT = 25,  // an error number, 0 for success
    ORX_VT_USERDEFINED = 29,
    ORX_VT_TEXT = 30,
};

struct ORX_TYPEDESC {
    uint16_t type;          // ORX_VARTYPE or ORX_LIBRARYTYPE
    uint16_t pointers = 0;  // 1: the address of such a value, 2: the address of an address
    orxTypeInfo* userType = nullptr;
};

struct ORX_PARAMDESC {
    const void* name;
    ORX_TYPEDESC type;
    bool isResult = false;  // the macro gets its value; the function itself returns an error number
};

struct ORX_FUNCDESC {
    enum Kind : uint16_t { Virtual, PureVirtual, NonVirtual, Static, Dispatch };
    enum Convention : uint16_t { C = 1, Pascal = 2, Standard = 4 };

    int32_t memberId;
    const void* name;
    uint16_t invokeKind = ORXINVOKE_FUNC;
    uint16_t kind = PureVirtual;
    uint16_t convention = Standard;
    uint16_t slotOffset = 0;    // of a virtual function: 4 bytes for each one before it
    ORX_ENTRY entry = nullptr;  // of a virtual function, as in ORX_METHOD
    std::span<const ORX_PARAMDESC> parameters = {};
    uint16_t optionalCount = 0;  // parameters at the end that may be left out
    ORX_TYPEDESC result = {ORX_VT_VOID};

    // Of a function in a shared library.
    const void* library = nullptr;
    const void* entryName = nullptr;
    int32_t ordinal = -1;  // when it has no name
};

struct ORX_VARDESC {
    enum Kind : uint16_t { PerInstance, Static, Constant, Dispatch };

    int32_t memberId;
    const void* name;
    ORX_TYPEDESC type;
    uint16_t kind = Constant;
    bool isReadOnly = false;
    const ORX_VARIANT* value = nullptr;  // of a constant
};

struct ORX_IMPLEMENTED {  // the base of an interface, or an interface of a class
    enum Flags : uint16_t { Default = 1, Source = 2, Restricted = 4, DefaultSlots = 8 };

    orxTypeInfo* type;
    uint16_t flags = 0;
};

class orxTypeInfo : public OrxObject {
public:
    enum Kind : uint16_t { Enum, Record, Module, Interface, Dispatch, Class, Alias, Union };

    orxTypeInfo(Kind typeKind, const void* typeName, const ORX_GUID& typeId = {})
        : kind(typeKind), name(typeName), id(typeId) {}

    Kind kind;
    const void* name;
    ORX_GUID id;
    uint16_t majorVersion = 0, minorVersion = 0;
    std::span<const ORX_FUNCDESC> functions;
    std::span<const ORX_VARDESC> variables;
    std::span<const ORX_IMPLEMENTED> implemented;
    orxTypeInfo* slotPart = nullptr;  // of a dispatch interface whose members can be called as functions, too

    // Makes the objects of `New`, seen by the interface given. Null: macros can't make any.
    OrxAutomationObject* (*create)(const ORX_GUID& interface) = nullptr;
};
