#pragma once

// Automation objects, whose members macros find by name while they run: what a server library answers, and
// what a host tells of the types of such a library so that macros are compiled for them.

#include <exception>
#include <span>
#include <string>
#include <utility>

#include "orx_class.h"

struct ORX_GUID {
    uint32_t first;
    uint16_t second, third;
    uint8_t rest[8];

    bool operator==(const ORX_GUID&) const = default;
};

constexpr ORX_GUID ORX_IID_DISPATCH = {0x20400, 0, 0, {0xc0, 0, 0, 0, 0, 0, 0, 0x46}};

// ---- Objects of servers

// What a member answers, with the error that the macro gets.
enum ORX_MEMBER_RESULT : int32_t {
    ORX_MEMBER_DONE,
    ORX_MEMBER_BUSY,              // none: the engine asks again until the object has time
    ORX_MEMBER_UNKNOWN,           // 438
    ORX_MEMBER_UNKNOWN_ARGUMENT,  // 439: there is no parameter of the name
    ORX_MEMBER_WRONG_TYPE,        // 439: of an argument
    ORX_MEMBER_BAD_VARIANT,       // 440: an argument is no value that the object knows
    ORX_MEMBER_WRONG_COUNT,       // 440: of arguments
    ORX_MEMBER_NO_NAMES,          // 440: the member takes no named arguments
    ORX_MEMBER_OVERFLOW,          // 6
    ORX_MEMBER_REFUSED,           // 438, unless the engine finds another meaning of the statement
};

// A failure that an object explains itself: thrown by its members, raised in the macro.
class ORX_API OrxObjectError : public std::exception {
public:
    OrxObjectError(std::string errorSource, std::string errorText, ORX_ERROR errorNumber = 440)
        : source(std::move(errorSource)), text(std::move(errorText)), number(errorNumber) {}

    const char* what() const noexcept override { return text.c_str(); }

    std::string source;  // the name of the server
    std::string text;
    ORX_ERROR number;
};

constexpr int32_t ORX_ID_DEFAULT = 0;    // the member that stands for the object
constexpr int32_t ORX_ID_ASSIGNED = -3;  // the argument that a property is set to

// One use of a member. What the object puts into `result`, or into a variable that an argument refers to,
// belongs to the macro: a text from OrxAllocString, an object with a reference. It frees what it replaces.
// Variables stand at any address, aligned or not.
struct ORX_MEMBER_CALL {
    int32_t id;
    uint16_t kinds;                    // ORX_INVOKE_KIND: all that the statement can mean
    std::span<ORX_VARIANT> arguments;  // the last one of the source first, but what is assigned before all
    std::span<const int32_t> named;    // the ids of the first arguments, as far as they have one
    ORX_VARIANT* result;               // Empty; null: the result is dropped
};

// What became of a file that an object was to load. The failures are the numbers of the engine's texts, which
// macros get with error 429.
enum ORX_LOAD_RESULT : int32_t {
    ORX_LOAD_DONE = 0,
    ORX_LOAD_BUSY = 1,    // the engine tries again until the object has time
    ORX_LOAD_FAILED = 2,  // without a text of its own
    ORX_LOAD_NO_MEMORY = 301,
    ORX_LOAD_NO_OBJECT = 303,
    ORX_LOAD_ACCESS_DENIED = 304,
    ORX_LOAD_NO_FILE = 305,
    ORX_LOAD_TOO_MANY_FILES = 306,
    ORX_LOAD_FILE_IN_USE = 307,
};

class OrxAutomationObject : public OrxObject {
public:
    ~OrxAutomationObject() override {
        while (knownIds) OrxFreeMem(std::exchange(knownIds, knownIds->next));
    }

    // This object by another of its interfaces, with a reference for the caller. Null: it doesn't have it.
    // Macros reach members by name through that of ORX_IID_DISPATCH.
    virtual OrxAutomationObject* GetInterface(const ORX_GUID& id) {
        if (id != ORX_IID_DISPATCH) return nullptr;
        AddReference();
        return this;
    }

    // The ids of a member, whose name stands first, and of its named arguments. An empty name is the default
    // member, and letter case doesn't matter. Any answer but `done` and `busy` means that a name is unknown.
    // The engine asks once for a member without named arguments.
    virtual ORX_MEMBER_RESULT FindIds(std::span<const char* const> /*names*/, int32_t* /*ids*/) {
        return ORX_MEMBER_UNKNOWN;
    }
    virtual ORX_MEMBER_RESULT Invoke(const ORX_MEMBER_CALL& /*call*/) { return ORX_MEMBER_UNKNOWN; }

    // Takes over what a file holds. The path is the system's own, in UTF-8.
    virtual ORX_LOAD_RESULT Load(const char* /*path*/) { return ORX_LOAD_FAILED; }

private:
    friend class orxMemberIds;
    struct KnownId {  // what FindIds answered
        KnownId* next;
        int32_t id;
        char name[1];
    };
    KnownId* knownIds = nullptr;
};

// The one function that a server library defines. It makes an object for CreateObject; null: it has no such
// class. Letter case doesn't matter in the names of classes. The user's settings tell the library of a class:
//
//     [servers]
//     Phonebook.Directory=/usr/lib/libphonebook.so
//
extern "C" ORX_API OrxAutomationObject* OrxMakeServerObject(const char* className);

extern "C" {

// Lets GetObject find an object by its class, by its file or by both, in all instances of the process. The
// unused name is null. The entry holds a reference until it is removed. Returns its number; 0: no such place.
ORX_API int32_t OrxAddRunningObject(OrxAutomationObject* object, const char* className, const char* file);
ORX_API void OrxRemoveRunningObject(int32_t entry);

}  // extern "C"

// ---- Types of libraries
// __OrxRegisterTypeInfo, OrxRegisterEnum and OrxRegisterModule read them. Members of a class are registered
// when a macro first names them.
//
// Texts are NUL-terminated: `const char*` in code page 1252, or `const char16_t*` when the type is registered
// as wide. A type stays as long as the instance needs it, and everything that it points to has to stay with
// it.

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
