#pragma once

// The public interface of the macro engine. A host includes this header and links the library `orx`.
// Functions return 0 or an error number unless said otherwise; OrxGetInstanceError gives its text. Names and
// texts are NUL-terminated, in code page 1252: OrxTextFromUtf8 converts the system's. Threads, modules and
// types that are gone give an error. Instances and addresses of results are trusted. An exception from a
// callback or from a routine that a macro called counts as error 51, with its text, which may be in UTF-8.

#if __cplusplus < 202002L
#error "orx.h needs C++20: compile with -std=c++20"
#endif

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "memory/ref.h"

#define ORX_API __attribute__((visibility("default")))

// Handles

class orxInstance;  // one independent engine
class orxThread;    // one line of execution in an instance
class orxContext;   // the caller: a running thread, a compile, or an instance outside both
class orxHeap;
class orxFsFile;
class orxVarEnumerator;
class orxCallFrameEnumerator;
class orxTypeEnumerator;
class orxProcEnumerator;
class orxModuleEnumerator;
class orxOleApplHandle;
class orxTypeInfo;  // describes a type of an automation library

using ORX_ERROR = int16_t;     // 0 success, above 0 a run-time error of BASIC, below 0 an engine error
using ORX_MODULE = int32_t;    // a loaded module; never 0
using ORX_WINDOW = uint32_t;   // a window as the host's window system numbers it (QWidget::winId); 0 is none
using ORX_LONG = intptr_t;     // a value that the engine keeps for the host
using ORX_LIBRARY = void*;     // a shared library
using ORX_ENTRY = void (*)();  // an entry point of any signature
using ORX_FILE = intptr_t;     // a file of the file hooks

constexpr ORX_MODULE ORX_NO_MODULE = -1;
constexpr ORX_FILE ORX_NO_FILE = 0xffff;
constexpr ORX_WINDOW ORX_DESKTOP_WINDOW = 1;  // the desktop itself: the owner for hosts without a window

// Types of values

// Low word: type code and flags. High word: type handle, or the length of a fixed-length String.
using ORX_DATATYPE = uint32_t;

constexpr ORX_DATATYPE ORX_DATATYPE_NONE = 0;
constexpr ORX_DATATYPE ORX_DATATYPE_STRING = 4;
constexpr ORX_DATATYPE ORX_DATATYPE_VOID = 5;
constexpr ORX_DATATYPE ORX_DATATYPE_FIXEDSTRING = 6;
constexpr ORX_DATATYPE ORX_DATATYPE_VARIANT = 7;
constexpr ORX_DATATYPE ORX_DATATYPE_CONTEXT = 9;  // the hidden argument that receives the orxContext
constexpr ORX_DATATYPE ORX_DATATYPE_ANY = 13;
constexpr ORX_DATATYPE ORX_DATATYPE_INTEGER = 128;
constexpr ORX_DATATYPE ORX_DATATYPE_LONG = 129;
constexpr ORX_DATATYPE ORX_DATATYPE_SINGLE = 130;
constexpr ORX_DATATYPE ORX_DATATYPE_DOUBLE = 131;
constexpr ORX_DATATYPE ORX_DATATYPE_CURRENCY = 132;
constexpr ORX_DATATYPE ORX_DATATYPE_DATE = 133;
constexpr ORX_DATATYPE ORX_DATATYPE_STRUCTURE = 0x2000;  // record type, handle in the high word
constexpr ORX_DATATYPE ORX_DATATYPE_CLASS = 0x2008;      // object, class handle in the high word

constexpr ORX_DATATYPE ORX_DATATYPE_BYVAL = 0x100;
constexpr ORX_DATATYPE ORX_DATATYPE_DYNAMIC = 0x400;  // array without fixed bounds
constexpr ORX_DATATYPE ORX_DATATYPE_RHS = 0x800;      // the value that a property set assigns
constexpr ORX_DATATYPE ORX_DATATYPE_RETVAL = 0x1000;  // the parameter receives the result
constexpr ORX_DATATYPE ORX_DATATYPE_ARRAY = 0x4000;
constexpr ORX_DATATYPE ORX_DATATYPE_OPTIONAL = 0x8000;

// In a method row: the class being registered.
constexpr ORX_DATATYPE ORX_DT_CLASSSELF = 0xffff2008;
// In place of a class: the rows are plain functions.
constexpr ORX_DATATYPE ORX_DT_NOT_A_CLASS = 0xfffe2008;

// Functions that return a type report failure as 15 in the low word and the error in the high word.
constexpr bool OrxIsTypeError(ORX_DATATYPE type) {
    return (type & 0xffff) == 15;
}
constexpr ORX_ERROR OrxTypeError(ORX_DATATYPE type) {
    return OrxIsTypeError(type) ? static_cast<ORX_ERROR>(type >> 16) : ORX_ERROR{0};
}
constexpr ORX_DATATYPE OrxMakeTypeError(ORX_ERROR error) {
    return static_cast<ORX_DATATYPE>(static_cast<uint16_t>(error)) << 16 | 15;
}

// Values in script memory

using ORX_BSTR = char*;        // counted text, from OrxAllocString; null is the empty text
using ORX_DATE = double;       // days since 30 December 1899, time of day in the fraction
using ORX_CURRENCY = int64_t;  // ten-thousandths

#pragma pack(push, 1)

struct ORX_DESCR {  // a String, an array or a dialog record
    uint16_t flags;
    uint16_t length;  // characters, or elements of an array
    orxRef<char> data;
};

enum ORX_VARTYPE : uint16_t {
    ORX_VT_EMPTY,
    ORX_VT_NULL,
    ORX_VT_INTEGER,
    ORX_VT_LONG,
    ORX_VT_SINGLE,
    ORX_VT_DOUBLE,
    ORX_VT_CURRENCY,
    ORX_VT_DATE,
    ORX_VT_STRING,
    ORX_VT_OBJECT,
    ORX_VT_ERROR,
    ORX_VT_BOOLEAN,  // for automation objects alone; macros have the Integers -1 and 0
    ORX_VT_VARIANT,
    ORX_VT_BYREF = 0x4000,  // flag: the value is the address of the storage
};

struct ORX_VARIANT {
    uint16_t type;  // ORX_VARTYPE
    uint16_t reserved[2];
    uint16_t classHandle;  // of an object: the high word of its class's type
    union {
        int16_t asInteger;
        int32_t asLong;
        float asSingle;
        double asDouble;
        ORX_CURRENCY asCurrency;
        ORX_DATE asDate;
        orxRef<char> asString;  // ORX_BSTR
        orxRef<void> asObject;
        orxRef<void> asReference;
    };
};

struct ORX_BOUNDS {  // of one dimension
    int16_t lower;
    int16_t upper;
};

// Records that the engine fills; a size argument is compared with sizeof

struct ORX_THREAD_INFO {
    ORX_MODULE module;
    uint16_t procedure;
    uint16_t line;
    uint16_t state;  // ORX_THREAD_STATE
    uint16_t callDepth;
    orxRef<orxThread> dialogOwner;     // the thread that shows the dialog this thread serves
    orxRef<orxThread> dialogFunction;  // the thread that serves the dialog this thread shows
    ORX_WINDOW dialog;                 // the dialog this thread shows
    ORX_WINDOW servedDialog;           // the dialog this thread serves
};

struct ORX_ERROR_INFO {
    ORX_MODULE module;
    uint16_t procedure;
    uint16_t line;
    ORX_ERROR error;
    orxRef<char> text;  // valid until the thread goes on
};

struct ORX_VAR_INFO {
    char module[144];
    char procedure[144];
    char name[144];
    orxRef<void> value;
    ORX_DATATYPE type;
    ORX_MODULE moduleHandle;
    uint16_t procedureIndex;
    uint16_t scope;  // ORX_SCOPE
    uint16_t marks;
    uint16_t level;
};

struct ORX_CALLFRAME_INFO {
    char module[142];
    char procedure[142];
    ORX_MODULE moduleHandle;
    uint16_t procedureIndex;
    uint16_t line;
    uint16_t level;  // 1 is the outermost
    orxRef<void> object;
};

struct ORX_TYPE_INFO {
    char name[141];
    ORX_MODULE module;
    uint16_t index;
    uint16_t memberCount;
    uint16_t scope;
    uint16_t flags;
};

struct ORX_TYPE_MEMBER {
    char name[141];
    ORX_DATATYPE type;
    uint16_t offset;  // in the record
};

struct ORX_ARRAY_INFO {
    uint16_t dimensions;
    uint16_t elementType;
    uint16_t elementSize;
    orxRef<void> elements;
};

struct ORX_PROC_INFO {
    ORX_MODULE module;
    uint16_t index;
    uint16_t flags;  // bit 0: Private
    char name[141];
    uint16_t firstLine;
    uint16_t lastLine;
};

struct ORX_MODULE_INFO {
    char name[142];
    uint16_t dataPending;  // 1: the module's variables live in its objects
    ORX_MODULE module;
};

struct ORX_BREAKPOINT {
    ORX_MODULE module;
    uint16_t line;
    uint16_t hostWord;  // kept for the host
};

#pragma pack(pop)

static_assert(sizeof(ORX_DESCR) == 8 && sizeof(ORX_VARIANT) == 16 && sizeof(ORX_BOUNDS) == 4);
static_assert(sizeof(ORX_THREAD_INFO) == 28 && sizeof(ORX_ERROR_INFO) == 14);
static_assert(sizeof(ORX_VAR_INFO) == 452 && sizeof(ORX_CALLFRAME_INFO) == 298);
static_assert(sizeof(ORX_TYPE_INFO) == 153 && sizeof(ORX_TYPE_MEMBER) == 147);
static_assert(sizeof(ORX_ARRAY_INFO) == 10 && sizeof(ORX_PROC_INFO) == 153);
static_assert(sizeof(ORX_MODULE_INFO) == 148 && sizeof(ORX_BREAKPOINT) == 8);

enum ORX_THREAD_STATE : uint16_t {
    ORX_THREAD_IDLE,
    ORX_THREAD_RUNNING,
    ORX_THREAD_STOPPED,    // by an error, a breakpoint or STOP
    ORX_THREAD_SUSPENDED,  // by a callback or a routine
};

enum ORX_RESUME_MODE : int16_t {
    ORX_RESUME_CONTINUE = 1,        // at the current statement, so at a breakpoint it stops again
    ORX_RESUME_NEXT_STATEMENT = 2,  // skip the rest of the statement first, as behind an error
    ORX_RESUME_SILENT = 3,  // as 1, but that statement makes no callback, so it goes on from a breakpoint
};

enum ORX_SCOPE : uint16_t {
    ORX_SCOPE_LOCAL = 1,
    ORX_SCOPE_MODULE = 4,
    ORX_SCOPE_GLOBAL = 8,
    ORX_SCOPE_PARAMETER = 16,  // also a Function's result
    ORX_SCOPE_CONSTANT = 0x100,
    ORX_SCOPE_DECLARED_GLOBAL = 512,
};

// Records that a host fills with its own pointers

struct ORX_PARAM {
    const char* name;  // null: unnamed
    ORX_DATATYPE type;
};

struct ORX_DLL_INFO {
    const char* library;
    const char* entry;  // null: the procedure's name, or the ordinal
    int32_t ordinal;    // -1: none
};

enum ORX_INVOKE_KIND : int32_t {
    ORXINVOKE_FUNC = 1,
    ORXINVOKE_PROPERTYGET = 2,
    ORXINVOKE_PROPERTYSET = 4,
    ORXINVOKE_PROPERTYPUTREF = 8,
};

enum ORX_BINDING : int32_t {
    ORXFUNC_VIRTUAL = 0,   // a member function, through its adapter
    ORXFUNC_PLAIN = 2,     // a function, through its adapter
    ORXFUNC_DISPATCH = 4,  // an automation member
    ORXFUNC_DLL = 255,     // a function of a shared library
};

constexpr int32_t ORX_RMCC = 26;  // calling convention of reserved methods (26 to 29)
constexpr int32_t ORX_CONVENTION_METHOD = 20;
constexpr int32_t ORX_CONVENTION_FUNCTION = 1;

// One call of a method or function by a macro. The adapter of the routine takes the arguments from the
// macro's stack, calls, and leaves the result here; orx_class.h makes it from the routine's signature.
struct ORX_CALL {
    const uint8_t* stack;  // the first argument ends here, the others lie below it
    union {
        int16_t asInteger;
        int32_t asLong;
        float asSingle;
        double asDouble;
        ORX_CURRENCY asCurrency;
        ORX_DESCR asString;
        ORX_VARIANT asVariant;
        void* asObject;
    };
};
using ORX_ADAPTER = void (*)(ORX_CALL* call);

// Reserved methods have no adapter: the engine calls them as these functions. `caller` is the running thread,
// or the instance when none runs.
using ORX_NEW_METHOD = void* (*)(orxContext* context);
using ORX_COUNT_METHOD = int32_t (*)(void* object, orxContext* context);  // _addRef, _decRef
using ORX_GETDATA_METHOD = void* (*)(void* caller, void* object, orxContext* context);
using ORX_PUTDATA_METHOD = void (*)(void* caller, void* object, void* data, orxContext* context);
using ORX_TYPEOF_METHOD = void (*)(void* object, ORX_DATATYPE* type, const char** className,
                                   orxContext* context);
using ORX_CVTYPE_METHOD = void* (*)(void* object, void* classData, ORX_DATATYPE targetType,
                                    void* targetClassData, orxContext* context);
// member null: the default member. The last argument of the source comes first, so named ones do; in a
// property set the value stands before them all. Result: ORX_INVOKE_RESULT.
using ORX_DYNAMICINVOKE_METHOD = int32_t (*)(void* object, uint16_t classHandle, const char* member,
                                             int16_t argumentCount, ORX_VARIANT* arguments,
                                             int16_t namedCount, const char* const* names,
                                             uint16_t invokeKinds, ORX_VARIANT* result, int16_t callFlag,
                                             orxContext* context);

enum ORX_INVOKE_RESULT : int32_t {
    ORX_INVOKE_FAILED = 0,
    ORX_INVOKE_DONE = 1,
    ORX_INVOKE_UNKNOWN = 4,  // no such member: the default member may have it
    ORX_INVOKE_STOP = 8,     // failed, and the default member must not be tried
};

constexpr int16_t ORX_NEXT_ID = -1;  // the engine numbers the member behind those that the class has

struct ORX_METHOD {
    const char* name;  // rows of one name are forms of one member
    const ORX_PARAM* parameters;
    int16_t id;  // by which modules find the member function: another one for each, and always the same
    int32_t callingConvention;
    uint16_t parameterCount;
    uint16_t optionalCount;  // parameters at the end that may be left out
    int32_t invokeKind;      // ORX_INVOKE_KIND
    uint16_t flags;          // ORX_METHOD_FLAGS
    ORX_DATATYPE result;
    int32_t binding;  // ORX_BINDING
    const ORX_DLL_INFO* dll;
    ORX_ENTRY entry;  // an ORX_ADAPTER, or the function of a reserved method
    void* extra;      // what a flag says, or an automation member's id when 16 bits don't hold it
};

enum ORX_METHOD_FLAGS : uint16_t {
    ORX_METHOD_DEFAULT = 0x4,     // the member that stands for the object
    ORX_METHOD_TEMPORARY = 0x40,  // forgotten at the end of the compile
    ORX_METHOD_KEYWORD = 0x1000,  // `extra` is the keyword id that can switch the method off
};

enum ORX_CLASS_FLAGS : uint16_t {
    ORX_CLASS_PERMANENT = 0x1,
    ORX_CLASS_LATE_BOUND = 0x4,        // unknown members are bound at run time
    ORX_CLASS_UNNAMED = 0x8,           // not found as a type by its name
    ORX_CLASS_CREATABLE = 0x10,        // objects can be made with New
    ORX_CLASS_NOSUBCLASSES = 0x20,     // can't be a parent
    ORX_CLASS_AUTOMATION = 0x40,       // methods use the automation calling conventions
    ORX_CLASS_CHECKED = 0x80,          // conversions between unrelated classes are checked at run time
    ORX_CLASS_NO_DEFAULT = 0x100,      // no implicit default member; operators are allowed
    ORX_CLASS_AUTOCREATE = 0x200,      // objects are made with their variable
    ORX_CLASS_BY_COPY = 0x400,         // objects are passed through a new temporary
    ORX_CLASS_NO_SET = 0x800,          // Set is refused
    ORX_CLASS_NEW_ARGUMENTS = 0x1000,  // New takes arguments; Dim As New is refused
};

struct ORX_CONVENTION_PAIR {
    int32_t from;
    int32_t to;
};

struct ORX_INTERNATIONAL {
    uint32_t flags;  // bit 0: 24-hour clock, bit 1: leading zero in times
    const char* shortDate;
    const char* longDate;
    const char* am;
    const char* pm;
    char timeSeparator;
    char currencySymbol;
    char thousandsSeparator;
    char decimalSeparator;
    char dateSeparator;
    uint8_t currencyFormat;
    uint8_t negativeCurrencyFormat;
};

struct ORX_CONTEXT_ERROR {  // of ORX_CONTEXT_SETERRORINFO
    ORX_ERROR code;
    const char* text;  // null: the standard text
    int16_t priority;  // replaces stored errors up to this priority
    uint32_t extra;    // bit 0: wait until the running error handler has ended
};

struct ORX_INCLUDED_STATEMENT {
    const char* file;  // its full path, valid until the next compile
    uint32_t line;
    uint16_t procedure;
    uint16_t offset;  // in the p-code of the procedure
};

// Puts the full path of a file into `result`, or gives 53. flags 1: look in the current directory, 2: in
// `directories`, separated by semicolons. A name without extension is tried with each of `extensions`.
using ORX_SEARCHPATH_HOOK = ORX_ERROR (*)(int16_t flags, const char* directories, const char* name,
                                          uint16_t extensionCount, const char* const* extensions,
                                          char* result, uint16_t resultSize);
using ORX_SEARCHPATH_HOOK_EX = ORX_ERROR (*)(orxInstance* instance, int16_t flags, const char* directories,
                                             const char* name, uint16_t extensionCount,
                                             const char* const* extensions, char* result,
                                             uint16_t resultSize);

// Through these hooks the engine reads macros and modules, and writes modules: so a host can keep them in its
// own file. What macros Open doesn't pass here.
struct ORX_FILE_SYSTEM {  // only dateTime may be null
    ORX_SEARCHPATH_HOOK searchPath;
    ORX_FILE (*open)(const char* name, uint16_t mode);  // 0: read, 1: write, 2: both; ORX_NO_FILE: failed
    ORX_FILE (*create)(const char* name, uint16_t attribute, void* argument);
    int32_t (*close)(ORX_FILE file);  // -1: failed
    // origin 0: the start, 1: the position, 2: the end. Returns the new position; -1: failed.
    int32_t (*seek)(ORX_FILE file, int32_t offset, uint16_t origin);
    uint16_t (*read)(ORX_FILE file, void* buffer, uint16_t count);         // 0xffff: failed
    uint16_t (*write)(ORX_FILE file, const void* buffer, uint16_t count);  // 0xffff: failed
    uint32_t (*dateTime)(const char* name);  // DOS date and time; 0: no such file
};

struct ORX_FILE_SYSTEM_EX {  // the same hooks, told which instance asks
    ORX_SEARCHPATH_HOOK_EX searchPath;
    ORX_FILE (*open)(orxInstance* instance, const char* name, uint16_t mode);
    ORX_FILE (*create)(orxInstance* instance, const char* name, uint16_t attribute, void* argument);
    int32_t (*close)(orxInstance* instance, ORX_FILE file);
    int32_t (*seek)(orxInstance* instance, ORX_FILE file, int32_t offset, uint16_t origin);
    uint16_t (*read)(orxInstance* instance, ORX_FILE file, void* buffer, uint16_t count);
    uint16_t (*write)(orxInstance* instance, ORX_FILE file, const void* buffer, uint16_t count);
    uint32_t (*dateTime)(orxInstance* instance, const char* name);
};

// What macros ask of the windows around them. A null hook does nothing. The object Clipboard asks only when
// the instance has an owner window.
struct ORX_DESKTOP {
    int16_t (*dispatch)(orxInstance* instance);  // handles the events that wait; 0: none did
    int16_t (*activate)(orxInstance* instance, const char* title);  // 0: no window has this title
    void (*beep)(orxInstance* instance);
    int16_t (*clearClipboard)(orxInstance* instance);
    int16_t (*hasClipboardFormat)(orxInstance* instance, int16_t format);  // 1: text, 2: picture

    uint16_t (*getClipboardText)(orxInstance* instance, char* buffer, uint16_t size);  // returns the length
    void (*setClipboardText)(orxInstance* instance, const char* text);
};

// How macros show windows: orx_windows.h
struct ORX_WINDOWS;
struct ORX_DIALOG;

// Callbacks
// Where two forms exist, the second also gets the caller's context.

// Called at statements. Reason 0: an ordinary statement; else the error that would end the run. Result 0: go
// on, after an error behind its statement; ORX_INTERRUPTED: leave the run call, to be resumed; other: end
// with this error. A callback that doesn't handle errors returns its reason.
using ORX_STATEMENT_CALLBACK = ORX_ERROR (*)(ORX_ERROR reason);
using ORX_STATEMENT_CALLBACK_EX = ORX_ERROR (*)(ORX_ERROR reason, orxContext* context);

// Shows a line of Print. For Input, `reply` is not null and receives the answer.
using ORX_USERIO_CALLBACK = ORX_ERROR (*)(const ORX_DESCR* text, ORX_DESCR* reply);
using ORX_USERIO_CALLBACK_EX = ORX_ERROR (*)(const ORX_DESCR* text, ORX_DESCR* reply, orxContext* context);

using ORX_EMIT_CALLBACK = void (*)(orxContext* context, const ORX_DESCR* text, uint16_t flags);

// Gives the text of an error number that the engine does not know; returns its length.
using ORX_ERRORTEXT_CALLBACK = uint16_t (*)(ORX_ERROR code, char* buffer, uint16_t size);
using ORX_ERRORTEXT_CALLBACK_EX = uint16_t (*)(orxContext* context, ORX_ERROR code, char* buffer,
                                               uint16_t size);

using ORX_ERRORHANDLER_CALLBACK = void (*)();  // a macro's error handler starts

// Gives every text in place of the engine, also those that it leaves as OrxResourceTexts lists them; returns
// the length. Where that is 0, the compiler says that the text wasn't found, and errors of macros have none.
using ORX_RESOURCE_ROUTINE = uint16_t (*)(orxInstance* instance, uint16_t index, char* buffer, uint16_t size);

struct ORX_RESOURCE_TEXT {
    uint16_t index;    // what the routine is asked for
    int16_t number;    // of the error, or of a text of the user interface
    const char* text;  // the engine's own; empty for an error that only macros raise
};

using ORX_LOADLIBRARY_HOOK = ORX_LIBRARY (*)(orxContext* context, const char* name);
// Null: there is none. A function without a name is asked for by its number, as "@5".
using ORX_GETPROC_HOOK = ORX_ENTRY (*)(orxContext* context, ORX_LIBRARY library, const char* name);
using ORX_FREELIBRARY_HOOK = void (*)(orxContext* context, ORX_LIBRARY library);

// kind: 1 a routine stored an error in the context, 2 the thread was suspended, 3 it was told to halt.
using ORX_THREADSTATE_CALLBACK = ORX_ERROR (*)(int16_t kind, orxContext* context, void* data);
using ORX_SUSPEND_RELEASE = ORX_ERROR (*)(orxContext* context, void* data);

// kind: 20 warning, 30 error. A result other than 0 ends the compile with that result.
using ORX_COMPILE_CALLBACK = ORX_ERROR (*)(int16_t kind, ORX_ERROR code, int32_t line, const char* file,
                                           const char* text);
using ORX_COMPILE_CALLBACK_EX = ORX_ERROR (*)(orxContext* context, int16_t kind, ORX_ERROR code, int32_t line,
                                              const char* file, const char* text);
// Result 10: the name is a module to run, 20: the same with a warning, other: an error.
using ORX_UNKNOWNFUNCTION_CALLBACK = int16_t (*)(const char* name);
using ORX_UNKNOWNFUNCTION_CALLBACK_EX = int16_t (*)(orxContext* context, const char* name);
// Registrations made here hold for this compile only.
using ORX_PRECOMPILE_CALLBACK = void (*)();
using ORX_PRECOMPILE_CALLBACK_EX = void (*)(orxContext* context);

// Asked for a member that is not registered (null: the default member). Result 1: registered it now.
using ORX_MISSINGMEMBER_CALLBACK = int16_t (*)(ORX_DATATYPE type, void* classData, const char* member,
                                               orxContext* context);
// Asked when a module that uses the class is loaded, with the value it was compiled with. 0: refuse. The
// module knows member functions by their ids alone: those that it calls have to be registered by now.
using ORX_CLASSLOAD_CALLBACK = int16_t (*)(const char* name, void* classData, ORX_DATATYPE type,
                                           int32_t loadCheck, orxContext* context);
// Told of what an unregistration takes along: a whole type, or one member or other entry.
using ORX_UNREGISTER_CALLBACK = void (*)(orxInstance* instance, int16_t wholeType, const char* name,
                                         const char* member);

// When the functions are called that OrxRegisterCallbacks takes.
enum ORX_CALLBACK_KIND : int32_t {
    ORX_CALLBACK_NAME = 0,
    ORX_CALLBACK_ARGUMENTS = 1,
    ORX_CALLBACK_THREAD_CREATED = 2,
    ORX_CALLBACK_MODULE_LOADED = 3,
    ORX_CALLBACK_MODULE_UNLOADING = 4,
    ORX_CALLBACK_NATIVE_EXCEPTION = 7,
    ORX_CALLBACK_TYPE = 8,
};

// `name` (256 bytes) may be rewritten. what: 1 a type, 2 another name. Result 1: defined, 2: not.
using ORX_NAME_CALLBACK = int16_t (*)(char* name, int16_t what, orxContext* context);
// `arguments` holds null where the host can't look; hidden Integer arguments may be changed.
using ORX_ARGUMENTS_CALLBACK = int16_t (*)(const uint32_t call[2], uint16_t count, ORX_VARIANT** arguments,
                                           orxContext* context);
using ORX_EVENT_CALLBACK = int16_t (*)(int32_t kind, orxContext* context);
using ORX_EXCEPTION_CALLBACK = void (*)(orxContext* context, void* thrown);
using ORX_TYPE_CALLBACK = ORX_DATATYPE (*)(const char* name, orxContext* context);  // 0: unknown

struct ORX_CALLBACK {
    int32_t kind;  // ORX_CALLBACK_KIND
    ORX_ENTRY function;

    ORX_CALLBACK(ORX_NAME_CALLBACK f) : ORX_CALLBACK(ORX_CALLBACK_NAME, f) {}
    ORX_CALLBACK(ORX_ARGUMENTS_CALLBACK f) : ORX_CALLBACK(ORX_CALLBACK_ARGUMENTS, f) {}
    ORX_CALLBACK(ORX_CALLBACK_KIND event, ORX_EVENT_CALLBACK f) : ORX_CALLBACK(int32_t{event}, f) {}
    ORX_CALLBACK(ORX_EXCEPTION_CALLBACK f) : ORX_CALLBACK(ORX_CALLBACK_NATIVE_EXCEPTION, f) {}
    ORX_CALLBACK(ORX_TYPE_CALLBACK f) : ORX_CALLBACK(ORX_CALLBACK_TYPE, f) {}

private:
    template <typename R, typename... P>
    ORX_CALLBACK(int32_t when, R (*f)(P...)) : kind(when), function(reinterpret_cast<ORX_ENTRY>(f)) {}
};

// Opens a dialog in place of windows->open, which it may call with another description.
using ORX_DIALOGCREATE_CALLBACK = ORX_ERROR (*)(const ORX_WINDOWS* windows, const ORX_DIALOG* dialog,
                                                ORX_WINDOW* window);
// Gets the events of every dialog in place of the macro's dialog function. *result not 0: keep it open.
using ORX_DIALOGFUNC_CALLBACK = ORX_ERROR (*)(orxContext* context, const char* control, int16_t action,
                                              int32_t value, int16_t* result, ORX_MODULE module,
                                              uint16_t procedure, void* object);

// Gives the interface of an automation object that belongs to a host value.
using ORX_OLEAPPL_ROUTINE = void* (*)(orxContext* context, ORX_LONG hostValue, void* object);

// Results that a host acts on

constexpr ORX_ERROR ORX_NOT_HANDLED = -1003;  // a run-time error ended the run: OrxGetErrorInfo
constexpr ORX_ERROR ORX_NO_SUCH_PROCEDURE = -1017;
constexpr ORX_ERROR ORX_HALTED = -1005;
constexpr ORX_ERROR ORX_ENUM_END = -1072;
constexpr ORX_ERROR ORX_INTERRUPTED = -1083;    // OrxResumeThread with ORX_RESUME_SILENT goes on
constexpr ORX_ERROR ORX_AT_BREAKPOINT = -1100;  // likewise
constexpr ORX_ERROR ORX_ACTIVE_THREAD = -1104;

enum ORX_CONTEXT_REQUEST : int16_t {   // the argument points to:
    ORX_CONTEXT_INSTANCE = 0,          // orxInstance*, out
    ORX_CONTEXT_THREAD = 1,            // orxThread*, out
    ORX_CONTEXT_SETERROR = 2,          // ORX_ERROR; the standard text
    ORX_CONTEXT_SETTEXT = 3,           // the text of the stored error
    ORX_CONTEXT_SETERRORKEEPTEXT = 4,  // ORX_ERROR
    ORX_CONTEXT_MODULE = 5,            // ORX_MODULE, out
    ORX_CONTEXT_CLASS = 6,             // ORX_DATATYPE, out: the class of Me
    ORX_CONTEXT_CLASSNAME = 7,         // const char*, out
    ORX_CONTEXT_GETERROR = 8,          // ORX_ERROR, out
    ORX_CONTEXT_GETSTATEMENT = 9,      // uint16_t, out: offset of the statement
    ORX_CONTEXT_SETSTATEMENT = 10,     // uint16_t
    ORX_CONTEXT_OBJECTDATA = 11,       // void*, out
    ORX_CONTEXT_SETERRORINFO = 12,     // ORX_CONTEXT_ERROR
};

extern "C" {

// Memory

ORX_API orxHeap* OrxCreateHeapEx(uint16_t flags, uint32_t firstSegment, const char* name);
ORX_API orxHeap* OrxCreateHeap(uint16_t flags);
ORX_API ORX_ERROR OrxDestroyHeap(orxHeap* heap);
ORX_API void* OrxAllocMem(orxHeap* heap, uint32_t size);  // zero-filled, in script memory; null: none left
ORX_API ORX_ERROR OrxFreeMem(void* block);
ORX_API void* OrxReallocMem(void* block, uint32_t size);
ORX_API uint32_t OrxMemSize(void* block);
ORX_API int16_t OrxQueryHeap(void* block, orxHeap** heap);
ORX_API uint32_t OrxHeapSize();
ORX_API void MMMalStat();
ORX_API void MMMalHeap();

// Strings, Variants, dates

// Null for a text of more than 65000 characters; a macro that waits for it gets error 14. Macros take Strings
// of up to 32767.
ORX_API ORX_BSTR OrxAllocString(const char* text);
ORX_API ORX_BSTR OrxAllocStringLen(const char* text, uint32_t length);  // null text: zeros
// Throws error 14, or 7 when memory is what the text lacks.
[[noreturn]] ORX_API void OrxRefuseText(std::size_t length);
ORX_API void OrxFreeString(ORX_BSTR string);
ORX_API uint32_t OrxStringLen(const char* string);
ORX_API orxHeap* OrxGetBstrHeap();

ORX_API ORX_VARIANT* OrxVariantInit(ORX_VARIANT* variant);
ORX_API ORX_ERROR OrxVariantClear(ORX_VARIANT* variant);
ORX_API ORX_ERROR OrxVariantCopy(ORX_VARIANT* to, const ORX_VARIANT* from);
ORX_API ORX_ERROR OrxVariantChangeType(ORX_VARIANT* to, const ORX_VARIANT* from, uint16_t flags,
                                       uint16_t type);
ORX_API ORX_ERROR OrxVariantClearEx(orxInstance* instance, ORX_VARIANT* variant);
ORX_API ORX_ERROR OrxVariantCopyEx(orxInstance* instance, ORX_VARIANT* to, const ORX_VARIANT* from);
ORX_API ORX_ERROR OrxVariantChangeTypeEx(orxInstance* instance, ORX_VARIANT* to, const ORX_VARIANT* from,
                                         uint16_t flags, uint16_t type);

ORX_API int16_t OrxBuildDate(int16_t year, int16_t month, int16_t day, int16_t hour, int16_t minute,
                             int16_t second, ORX_DATE* date);  // 1: no such date
ORX_API int16_t OrxBuildDateEx(orxInstance* instance, int16_t year, int16_t month, int16_t day, int16_t hour,
                               int16_t minute, int16_t second, ORX_DATE* date);
ORX_API void OrxDissectDate(ORX_DATE date, int16_t* year, int16_t* month, int16_t* day, int16_t* weekday,
                            int16_t* dayOfYear, int16_t* weekOfYear, int16_t* hour, int16_t* minute,
                            int16_t* second);
ORX_API ORX_ERROR OrxFormat(orxInstance* instance, const ORX_VARIANT* value, const ORX_VARIANT* format,
                            ORX_VARIANT* result);

// Descriptors and arrays

ORX_API ORX_DESCR OrxCreateStringDescr(orxThread* thread, const char* text, uint32_t length);
ORX_API ORX_DESCR OrxCreateSzDescr(orxThread* thread, const char* text);
ORX_API ORX_ERROR OrxSetStringDescr(orxThread* thread, ORX_DESCR* descr, const char* text, uint32_t length);
ORX_API ORX_DESCR* OrxFreeDescr(ORX_DESCR* descr);
ORX_API ORX_ERROR OrxInitArrayDescr(orxInstance* instance, ORX_MODULE module, uint16_t dimensions,
                                    const ORX_BOUNDS* bounds, ORX_DATATYPE elementType, ORX_DESCR* descr);
ORX_API ORX_ERROR OrxClearArrayDescr(orxInstance* instance, ORX_DESCR* descr);
ORX_API ORX_ERROR OrxRedim(orxInstance* instance, ORX_DESCR* descr, const ORX_BOUNDS* bounds,
                           uint16_t dimensions, uint16_t preserve);
ORX_API ORX_ERROR OrxGetArrayInfo(const ORX_DESCR* descr, ORX_ARRAY_INFO* info, uint16_t size);
ORX_API ORX_ERROR OrxGetArrayBounds(const ORX_DESCR* descr, ORX_BOUNDS* bounds, uint16_t count);
ORX_API ORX_ERROR OrxGetArrayElement(const ORX_DESCR* descr, const int16_t* indexes, uint16_t count,
                                     void** element);

// Instances
// They share the script memory of their process, 1 GB, and the current folder, so customers who must not see
// each other's data need a process each.

ORX_API ORX_ERROR OrxInitiate(orxInstance** instance, ORX_WINDOW owner);  // without host longs
ORX_API ORX_ERROR OrxInitiateEx(orxInstance** instance, ORX_WINDOW owner, int16_t hostLongs);
// ORX_ACTIVE_THREAD while macros run, which are all told to halt, or while it compiles: call it again when
// they have ended. Null: there is nothing to end.
ORX_API ORX_ERROR OrxTerminate(orxInstance* instance);
ORX_API ORX_ERROR OrxReset(orxInstance* instance);  // closes the files that macros have open
ORX_API ORX_ERROR OrxGetCurrentInstance(orxInstance** instance);
ORX_API orxHeap* OrxGetInstanceHeap(orxInstance* instance);
ORX_API ORX_ERROR OrxGetInstanceContext(orxInstance* instance, orxContext** context);
ORX_API ORX_ERROR OrxGetInstanceInfo(orxInstance* instance, void* buffer, uint16_t size);
ORX_API int16_t OrxVersion();

// Values that the engine keeps for the host; `object` is an instance or a thread.
ORX_API ORX_ERROR OrxSetObjLong(void* object, int16_t index, ORX_LONG value);
ORX_API ORX_ERROR OrxGetObjLong(void* object, int16_t index, ORX_LONG* value);
ORX_API ORX_ERROR OrxSetObjLongCount(void* object, int16_t count);
ORX_API int16_t OrxGetObjLongCount(void* object);
ORX_API ORX_ERROR OrxSetInstanceLong(orxInstance* instance, int16_t index, ORX_LONG value);
ORX_API ORX_ERROR OrxGetInstanceLong(orxInstance* instance, int16_t index, ORX_LONG* value);
ORX_API ORX_ERROR OrxSetClientInstanceData(orxInstance* instance, ORX_LONG value);
ORX_API ORX_ERROR OrxGetClientInstanceData(orxInstance* instance, ORX_LONG* value);

// Settings
// While macros run, any thread may change the callbacks for statements, the console and error texts; a macro
// that was just about to call one still does. Everything else is to be set while none runs.

enum ORX_INSTANCE_FLAGS : uint32_t {
    ORX_INSTANCE_EMPTY_TEXT = 0x1,       // an empty String goes to libraries as "", not as null
    ORX_INSTANCE_TEMPORARY_NAMES = 0x2,  // what name callbacks register holds for the compile only
    // A dialog suspends its thread: OrxRun gives ORX_INTERRUPTED, and so does each OrxResumeThread until the
    // user has answered. The host goes on with its own loop, and resumes from a timer. That loop handles the
    // dialog's events where the host has a QApplication; else they are handled by themselves.
    ORX_INSTANCE_SUSPEND_DIALOGS = 0x4,
    ORX_INSTANCE_TIMED_IN_DIALOGS = 0x8,   // timed statement callbacks also inside dialog functions
    ORX_INSTANCE_WORD_UNITS = 0x10,        // dialog units of Word 6
    ORX_INSTANCE_CHECK_OBJECTS = 0x40,     // unreadable object pointers count as Nothing
    ORX_INSTANCE_LINE_ENDS = 0x80,         // output lines keep their line end
    ORX_INSTANCE_DOT_AFTER_BREAK = 0x100,  // blanks and a continuation may stand before a member's dot
    ORX_INSTANCE_RAISE_AT_ONCE = 0x200,    // OrxThreadError does not return
    ORX_INSTANCE_COUNT_OK = 0x800,         // OK buttons count as push buttons
    ORX_INSTANCE_COPY_VARIANTS = 0x4000,   // Strings of Variants are copied when used
    ORX_INSTANCE_GET_CREATES = 0x8000,     // GetObject without a file makes a new object
    ORX_INSTANCE_NO_DEFAULTS = 0x10000,    // objects in Variants aren't replaced by their default member
    ORX_INSTANCE_ROWS_FIRST = 0x20000,     // SQL results: the first index is the row
    ORX_INSTANCE_CASE = 0x40000,           // names differ by case, and OrxRun looks for `Sub MAIN`
    ORX_INSTANCE_PARENTHESES = 0x80000,    // a first argument in parentheses stays apart
    ORX_INSTANCE_YEARS_1900 = 0x100000,    // two-digit years are all 19xx
    ORX_INSTANCE_RESET_SQL = 0x200000,     // OrxReset closes databases, too
};

ORX_API uint32_t OrxGetInstanceFlags(orxInstance* instance);
ORX_API ORX_ERROR OrxSetInstanceFlags(orxInstance* instance, uint32_t flags);
ORX_API ORX_WINDOW OrxGetOwnerWnd(orxInstance* instance);
ORX_API int16_t OrxGetVarNameLength(orxInstance* instance);  // names are cut to it in messages
ORX_API ORX_ERROR OrxSetVarNameLength(orxInstance* instance, int16_t length);
ORX_API ORX_ERROR OrxSetSourcePath(orxInstance* instance, const char* directories);
ORX_API ORX_ERROR OrxGetSourcePath(orxInstance* instance, char* buffer, uint16_t size);
ORX_API ORX_ERROR OrxSetBinaryPath(orxInstance* instance, const char* directories);
ORX_API ORX_ERROR OrxGetBinaryPath(orxInstance* instance, char* buffer, uint16_t size);
ORX_API ORX_ERROR OrxEnvironChange(orxInstance* instance, int16_t what);  // 0: read the settings again
ORX_API ORX_ERROR OrxSetInternational(orxInstance* instance, const ORX_INTERNATIONAL* settings,
                                      uint16_t size);
ORX_API ORX_ERROR OrxGetInternational(orxInstance* instance, ORX_INTERNATIONAL* settings, uint16_t size);
ORX_API ORX_ERROR OrxCallingConventionMap(orxInstance* instance, uint16_t count,
                                          const ORX_CONVENTION_PAIR* pairs, int16_t* failing);

// Statement callback: for debuggers, time limits and whatever else stops a macro. count 0: for errors and
// breakpoints alone; 1: also at every statement, -n: every n statements, n: every n ms.
// Functions with a `form`: bit 0 says that the callback takes the context.
ORX_API ORX_ERROR OrxSetCallBack(orxInstance* instance, ORX_STATEMENT_CALLBACK callback, int16_t count);
ORX_API ORX_ERROR OrxGetCallBack(orxInstance* instance, ORX_STATEMENT_CALLBACK* callback, int16_t* count);
ORX_API ORX_ERROR OrxSetCallBackEx(orxInstance* instance, ORX_STATEMENT_CALLBACK_EX callback, int16_t count,
                                   int16_t form);
ORX_API ORX_ERROR OrxGetCallBackEx(orxInstance* instance, ORX_STATEMENT_CALLBACK_EX* callback, int16_t* count,
                                   int16_t* form);
ORX_API ORX_ERROR OrxSetUserIOCallBack(orxInstance* instance, ORX_USERIO_CALLBACK callback);
ORX_API ORX_ERROR OrxGetUserIOCallBack(orxInstance* instance, ORX_USERIO_CALLBACK* callback);
ORX_API ORX_ERROR OrxSetUserIOCallBackEx(orxInstance* instance, ORX_USERIO_CALLBACK_EX callback,
                                         int16_t form);
ORX_API ORX_ERROR OrxGetUserIOCallBackEx(orxInstance* instance, ORX_USERIO_CALLBACK_EX* callback,
                                         int16_t* form);
ORX_API ORX_ERROR OrxSetEmitCallBack(orxInstance* instance, ORX_EMIT_CALLBACK callback);
ORX_API ORX_ERROR OrxGetEmitCallBack(orxInstance* instance, ORX_EMIT_CALLBACK* callback);
ORX_API ORX_ERROR OrxSetErrorTextCallBack(orxInstance* instance, ORX_ERRORTEXT_CALLBACK callback);
ORX_API ORX_ERROR OrxGetErrorTextCallBack(orxInstance* instance, ORX_ERRORTEXT_CALLBACK* callback);
ORX_API ORX_ERROR OrxSetErrorTextCallBackEx(orxInstance* instance, ORX_ERRORTEXT_CALLBACK_EX callback);
ORX_API ORX_ERROR OrxGetErrorTextCallBackEx(orxInstance* instance, ORX_ERRORTEXT_CALLBACK_EX* callback,
                                            int16_t* form);
ORX_API ORX_ERROR OrxSetErrorHandlerCallBack(orxInstance* instance, ORX_ERRORHANDLER_CALLBACK callback);
ORX_API ORX_ERROR OrxGetErrorHandlerCallBack(orxInstance* instance, ORX_ERRORHANDLER_CALLBACK* callback);
ORX_API ORX_ERROR OrxSetResourceRoutine(orxInstance* instance, ORX_RESOURCE_ROUTINE routine);
ORX_API ORX_RESOURCE_ROUTINE OrxGetResourceRoutine(orxInstance* instance);
// By index. A row whose text is null ends them.
ORX_API const ORX_RESOURCE_TEXT* OrxResourceTexts();
ORX_API void OrxSetDLLFuncs(orxInstance* instance, ORX_LOADLIBRARY_HOOK load, ORX_GETPROC_HOOK getProc,
                            ORX_FREELIBRARY_HOOK free);
ORX_API void OrxGetDLLFuncs(orxInstance* instance, ORX_LOADLIBRARY_HOOK* load, ORX_GETPROC_HOOK* getProc,
                            ORX_FREELIBRARY_HOOK* free);
ORX_API ORX_ERROR OrxRegisterCallbacks(orxInstance* instance, uint16_t count, const ORX_CALLBACK* callbacks);

// Null: there are no windows.
ORX_API ORX_ERROR OrxSetDesktop(orxInstance* instance, const ORX_DESKTOP* hooks, uint16_t size);
// Null: macros can't show any. The table must last as long as the instance.
ORX_API ORX_ERROR OrxSetWindows(orxInstance* instance, const ORX_WINDOWS* hooks, uint16_t size);
// Macros may have windows: liborxwindows.so is loaded from this library's folder when one first needs it.
// Where that or a display is missing, the macro gets error 51 with a text that says so. Sets the desktop too.
// A host with a QApplication lets its loop run while macros on other threads have windows.
ORX_API ORX_ERROR OrxAllowWindows(orxInstance* instance);

// Texts

// Converts UTF-8 to the engine's texts and back; a character that code page 1252 lacks becomes "?". The
// buffer gets what fits with its NUL. Both return the length of the whole text, also without a buffer.
ORX_API uint32_t OrxTextFromUtf8(const char* text, char* buffer, uint32_t size);
ORX_API uint32_t OrxTextToUtf8(const char* text, char* buffer, uint32_t size);

// Errors and contexts

ORX_API ORX_ERROR OrxContext(orxContext* context, int16_t request, void* argument);  // ORX_CONTEXT_REQUEST
ORX_API uint16_t OrxGetPlainErrorText(ORX_ERROR code, char* buffer, uint16_t size);  // returns the length
// *code 0: the last error that the instance keeps; 0 comes back when there is none. Returns the length of the
// text, which says what it is about, where OrxGetPlainErrorText has "%.???s".
ORX_API uint16_t OrxGetInstanceError(orxInstance* instance, ORX_ERROR* code, char* buffer, uint16_t size);
ORX_API uint16_t OrxGetErrorText(ORX_ERROR code, char* buffer, uint16_t size);
ORX_API uint32_t OrxHelpContext(const char* keyword);  // topic of the language help; 0: none
// The locks of the running statement. command 1: take, 2: release.
ORX_API ORX_ERROR OrxLockParam(orxContext* context, int16_t command);
ORX_API ORX_ERROR OrxLockVariable();

// Registration

// Functions of shared libraries. The type of the result stands before those of the parameters. flags 1: a C
// function.
ORX_API ORX_ERROR OrxRegisterDLLProc(orxInstance* instance, const char* name, uint16_t parameterCount,
                                     const ORX_DATATYPE* types, const char* library, int32_t ordinal);
ORX_API ORX_ERROR OrxRegisterDLLProcEx(orxInstance* instance, uint32_t flags, const char* name,
                                       uint16_t parameterCount, const ORX_DATATYPE* types,
                                       const char* library, int32_t ordinal);
ORX_API ORX_ERROR OrxRegisterDLLProcEx2(orxInstance* instance, uint32_t flags, const char* name,
                                        uint16_t parameterCount, const ORX_DATATYPE* types,
                                        const char* library, int32_t ordinal, const char* entry);
ORX_API ORX_ERROR OrxRegisterAppDialogBox();
// Scope of constants and variables: 1 global, 2 module. `value` is the address of the value, which is an
// ORX_DESCR for a String. The type of an array has ORX_DATATYPE_ARRAY, or DYNAMIC with no dimensions.
ORX_API ORX_ERROR OrxRegisterConst(orxInstance* instance, const char* name, ORX_DATATYPE type, int16_t scope,
                                   const void* value);
ORX_API ORX_ERROR OrxRegisterVar(orxInstance* instance, const char* name, ORX_DATATYPE type, int16_t scope);
ORX_API ORX_ERROR OrxRegisterVarArray(orxInstance* instance, const char* name, ORX_DATATYPE type,
                                      int16_t scope, uint16_t dimensions, const ORX_BOUNDS* bounds);
ORX_API ORX_DATATYPE OrxRegisterType(orxInstance* instance, const char* name, uint16_t memberCount,
                                     const ORX_TYPE_MEMBER* members);
ORX_API ORX_DATATYPE OrxRegisterTypeEx(orxInstance* instance, const char* name, uint16_t memberCount,
                                       const ORX_TYPE_MEMBER* members, uint16_t alignment, uint16_t flags);
ORX_API ORX_DATATYPE OrxRegisterClass(orxInstance* instance, const char* name, int32_t loadCheck,
                                      void* classData, uint16_t parentCount, const ORX_DATATYPE* parents,
                                      uint16_t rowCount, const ORX_METHOD* rows,
                                      ORX_MISSINGMEMBER_CALLBACK missingMember,
                                      ORX_CLASSLOAD_CALLBACK classLoad, uint16_t flags, int16_t* failingRow,
                                      ORX_ERROR* rowError);
ORX_API ORX_ERROR OrxRegisterMethod(orxInstance* instance, ORX_DATATYPE type, uint16_t rowCount,
                                    const ORX_METHOD* rows, int16_t* failingRow);
// A `_dynamicInvoke` that finds the members which are registered for the class, and converts their arguments.
ORX_API int32_t OrxInvokeRegistered(void* object, uint16_t classHandle, const char* member,
                                    int16_t argumentCount, ORX_VARIANT* arguments, int16_t namedCount,
                                    const char* const* names, uint16_t invokeKinds, ORX_VARIANT* result,
                                    int16_t callFlag, orxContext* context);
ORX_API ORX_ERROR OrxSetClassParent(orxInstance* instance, ORX_DATATYPE type, int32_t unused,
                                    ORX_DATATYPE parent);
ORX_API ORX_ERROR OrxGetClassAppl(orxInstance* instance, ORX_DATATYPE type, void** classData);
ORX_API ORX_DATATYPE OrxGetClass(orxInstance* instance, const char* name);
ORX_API ORX_DATATYPE OrxGetClassEx(orxInstance* instance, const char* name,
                                   uint16_t flags);  // 1: without asking the host
ORX_API int16_t OrxLocateType(orxInstance* instance, const char* name, ORX_DATATYPE* type);
ORX_API ORX_ERROR OrxSetDefaultVariable(orxInstance* instance, const char* name);
ORX_API ORX_ERROR OrxUnregisterVarFunc(orxInstance* instance, const char* name);  // built-in functions stay
ORX_API ORX_ERROR OrxUnregisterType(orxInstance* instance, const char* name);
ORX_API ORX_ERROR OrxUnregisterMethod(orxInstance* instance, ORX_DATATYPE type, const char* method);
ORX_API ORX_ERROR OrxUnregisterClean(orxInstance* instance, ORX_UNREGISTER_CALLBACK callback);

// Variables that all modules share. OrxRegisterVar gives macros the name, and this a copy of the value: of a
// number, a String, a Variant, which may hold a Date, or an object. `value` is the address of the value: for
// a String, of an ORX_DESCR; for an object, of the pointer to it. Records and arrays are filled where
// OrxGetGlobal finds them, once a module that uses them was loaded. A constant is for modules that declare it
// with `Global Const` and the same value; OrxRegisterConst is for all.
ORX_API ORX_ERROR OrxCreateGlobal(orxInstance* instance, const char* name, ORX_DATATYPE type, void* value,
                                  int16_t constant);
ORX_API ORX_ERROR OrxCreateGlobalEx(orxInstance* instance, const char* name, ORX_DATATYPE type, void* value,
                                    uint16_t flags);  // 1: constant, 2: given by the host
ORX_API ORX_ERROR OrxGetGlobal(orxInstance* instance, const char* name, ORX_VAR_INFO* info, uint16_t size);
// 1: a loaded module uses it.
ORX_API ORX_ERROR OrxFreeGlobal(orxInstance* instance, const char* name);
ORX_API ORX_ERROR OrxFreeAllGlobals(orxInstance* instance);  // also the host's, and the object Clipboard
// Frees the Globals that macros have made and no loaded module uses, so that the next run begins with new
// ones.
ORX_API ORX_ERROR OrxFreeMacroGlobals(orxInstance* instance);

// Classes, constants and functions of an automation library. `wide`: its texts are UTF-16.
ORX_API ORX_ERROR __OrxRegisterTypeInfo(orxInstance* instance, orxTypeInfo* description, uint16_t flags,
                                        ORX_DATATYPE* type, uint16_t wide);
ORX_API ORX_ERROR OrxRegisterEnum(orxInstance* instance, orxTypeInfo* description, uint16_t flags,
                                  uint16_t wide);
ORX_API ORX_ERROR OrxRegisterModule(orxInstance* instance, orxTypeInfo* description, uint16_t flags,
                                    uint16_t wide);
ORX_API ORX_ERROR OrxCreateOleApplHandle(orxInstance* instance, ORX_OLEAPPL_ROUTINE routine,
                                         ORX_LONG hostValue, orxOleApplHandle** handle);
ORX_API ORX_ERROR OrxDestroyOleApplHandle(orxOleApplHandle* handle);
ORX_API ORX_ERROR OrxConvertHandleFromApplHandle(orxOleApplHandle* handle, ORX_LONG* hostValue);

// Compiling
// Result: the number of errors, or the error that ended the compile. Module null: only check.
// Options are a text such as "-w1 -X": -w1 also warns of variables without Dim, -X wants each variable
// declared, -O optimizes.

ORX_API int16_t OrxCompile(orxInstance* instance, const char* source, const char* module,
                           ORX_COMPILE_CALLBACK errors, ORX_UNKNOWNFUNCTION_CALLBACK unknown,
                           const char* options, ORX_PRECOMPILE_CALLBACK before);
ORX_API int16_t OrxCompileEx(orxInstance* instance, const char* source, const char* module,
                             ORX_COMPILE_CALLBACK_EX errors, ORX_UNKNOWNFUNCTION_CALLBACK_EX unknown,
                             const char* options, ORX_PRECOMPILE_CALLBACK_EX before, uint16_t flags);
ORX_API int16_t OrxCompileClass(orxInstance* instance, const char* source, const char* module,
                                ORX_COMPILE_CALLBACK errors, ORX_UNKNOWNFUNCTION_CALLBACK unknown,
                                const char* options, ORX_PRECOMPILE_CALLBACK before, ORX_DATATYPE type);
ORX_API int16_t OrxCompileClassEx(orxInstance* instance, const char* source, const char* module,
                                  ORX_COMPILE_CALLBACK_EX errors, ORX_UNKNOWNFUNCTION_CALLBACK_EX unknown,
                                  const char* options, ORX_PRECOMPILE_CALLBACK_EX before, ORX_DATATYPE type,
                                  uint16_t flags);  // bit 0: the callbacks take the context

// Where the statements stand that the last compile found in included files: modules know the line alone that
// includes them. From number 0, until the answer is -1072.
ORX_API ORX_ERROR OrxGetIncludedStatement(orxInstance* instance, uint32_t number,
                                          ORX_INCLUDED_STATEMENT* statement);

// Takes a word of the language from all macros of the instance, whoever compiled them: a statement such as
// "Kill", "Open" or "Declare", a function such as "Shell" or "CreateObject", the object "Clipboard", or
// "$Include", by which a macro reads other files while it is compiled. "Date_St" and "Time_St" are the
// assignments that set the machine's clock, without the functions. Called before macros are compiled or
// loaded. -2002: there is no such word, or macros can't do without it; OrxUnregisterVarFunc takes the host's
// own functions. Without "Declare", modules keep the library functions that the host has registered before
// they are loaded, but not those that a callback would.
ORX_API ORX_ERROR OrxForbid(orxInstance* instance, const char* word);
// The same for a list of numbers that 211 ends, and for what is compiled from now on alone. value 1: allowed
// again.
ORX_API ORX_ERROR OrxCommandSet(orxContext* context, int16_t value, int16_t mode, const int32_t* keywords);
ORX_API int16_t OrxCommandValid(orxContext* context, int16_t keyword);
ORX_API int16_t OrxIsKeyword(orxInstance* instance, const char* word);

// Modules and procedures

ORX_API ORX_ERROR OrxLoad(orxInstance* instance, const char* file, ORX_MODULE* module);
// Runs Main of a module and unloads it, also one that was loaded before. A thread makes one call at a time,
// so a routine that calls macros back needs another one; after an error it waits for OrxThreadHalt or
// OrxResumeThread. `object` is the address of its OrxObject.
ORX_API ORX_ERROR OrxRun(orxThread* thread, const char* file, const char* commandLine);
ORX_API ORX_ERROR OrxRunObject(orxThread* thread, const char* file, const char* commandLine, void* object);
ORX_API ORX_ERROR OrxUnload(orxInstance* instance, ORX_MODULE module);
ORX_API ORX_ERROR OrxUnloadByName(orxInstance* instance, const char* file);
ORX_API ORX_ERROR OrxFindModule(orxInstance* instance, const char* name, ORX_MODULE* module);
ORX_API ORX_ERROR OrxGetModuleName(orxInstance* instance, ORX_MODULE module, char name[141]);
ORX_API ORX_ERROR OrxFreeObjectVars(orxInstance* instance, ORX_MODULE module, void* object);
ORX_API ORX_ERROR OrxDumpModule(orxInstance* instance, const char* file);  // writes a listing beside it

ORX_API ORX_ERROR OrxBeginEnumModule(orxInstance* instance, orxModuleEnumerator** enumerator);
ORX_API ORX_ERROR OrxGetNextModule(orxModuleEnumerator* enumerator, ORX_MODULE_INFO* info, uint16_t size);
ORX_API ORX_ERROR OrxEndEnumModule(orxModuleEnumerator* enumerator);

ORX_API ORX_ERROR OrxFindProc(orxInstance* instance, ORX_MODULE module, const char* name,
                              uint16_t* procedure);
ORX_API ORX_ERROR OrxGetProcName(orxInstance* instance, ORX_MODULE module, uint16_t procedure,
                                 char name[141]);
ORX_API ORX_ERROR OrxGetProcLine(orxInstance* instance, ORX_MODULE module, uint16_t procedure,
                                 uint16_t* line);
ORX_API ORX_ERROR OrxGetProcInfo(orxInstance* instance, ORX_MODULE module, uint16_t procedure,
                                 ORX_PROC_INFO* info, uint16_t size);
// Each name with its NUL, then one more NUL.
ORX_API ORX_ERROR OrxGetParameterNames(orxInstance* instance, ORX_MODULE module, uint16_t procedure,
                                       char* buffer, uint16_t size);
// The type of the result, then those of the parameters. Returns the number of parameters.
ORX_API int16_t OrxGetProcPrototype(orxInstance* instance, ORX_MODULE module, uint16_t procedure,
                                    ORX_DATATYPE* types, uint16_t count);
ORX_API ORX_ERROR OrxBeginEnumProc(orxInstance* instance, ORX_MODULE module, orxProcEnumerator** enumerator);
ORX_API ORX_ERROR OrxGetNextProc(orxProcEnumerator* enumerator, ORX_PROC_INFO* info, uint16_t size);
ORX_API ORX_ERROR OrxEndEnumProc(orxProcEnumerator* enumerator);

// Threads
// One costs as much as a hundred calls: a host keeps a thread for its events.

ORX_API ORX_ERROR OrxCreateThread(orxInstance* instance, orxThread** thread);
ORX_API ORX_ERROR OrxCreateThreadEx(orxInstance* instance, orxThread** thread, int32_t hostLongs);
ORX_API ORX_ERROR OrxKillThread(orxThread* thread);
ORX_API ORX_ERROR OrxGetCurrentThread(orxThread** thread);
// arguments[0] points to the result's storage, the others to the arguments; for an object to a pointer to it.
ORX_API ORX_ERROR OrxCallProc(orxThread* thread, ORX_MODULE module, uint16_t procedure, void** arguments);
ORX_API ORX_ERROR OrxCallProcObject(orxThread* thread, ORX_MODULE module, uint16_t procedure,
                                    void** arguments, void* object);
ORX_API ORX_ERROR OrxResumeThread(orxThread* thread, int16_t mode);  // ORX_RESUME_MODE
// From any thread. It ends whatever the engine waits for; routines and callbacks of the host return by
// themselves.
ORX_API ORX_ERROR OrxThreadHalt(orxThread* thread);
// Where a macro is that works on another thread can't be seen: it is told where it last was known to be, and
// has no calls to enumerate.
ORX_API ORX_ERROR OrxGetThreadInfo(orxThread* thread, ORX_THREAD_INFO* info, uint16_t size);
ORX_API ORX_ERROR OrxGetErrorInfo(orxThread* thread, ORX_ERROR_INFO* info, uint16_t size);
ORX_API ORX_ERROR OrxGetThreadContext(orxThread* thread, orxContext** context);
ORX_API ORX_ERROR OrxSetCommandLine(orxThread* thread, const char* text);
ORX_API ORX_ERROR OrxGetCommandLine(orxThread* thread, char* buffer, uint16_t size);
ORX_API ORX_ERROR OrxSetHwndParent(orxThread* thread, ORX_WINDOW window);
ORX_API ORX_ERROR OrxGetHwndParent(orxThread* thread, ORX_WINDOW* window);
ORX_API ORX_ERROR OrxSetThreadLong(orxThread* thread, int16_t index, ORX_LONG value);
ORX_API ORX_ERROR OrxGetThreadLong(orxThread* thread, int16_t index, ORX_LONG* value);
ORX_API ORX_ERROR OrxSetClientThreadData(orxThread* thread, ORX_LONG value);
ORX_API ORX_ERROR OrxGetClientThreadData(orxThread* thread, ORX_LONG* value);

// For routines that a macro called.
ORX_API ORX_ERROR OrxThreadError(orxThread* thread, ORX_ERROR code);
ORX_API void* OrxThreadAllocMem(orxThread* thread, uint16_t size);
ORX_API void OrxFloatSignalHandler(int signal, int code);

// A routine that gives control back in the middle is called again, with the same arguments, on resume.
ORX_API ORX_ERROR OrxThreadSuspend(orxThread* thread);
ORX_API ORX_ERROR OrxGetSuspend(orxContext* context, uint16_t* state);  // bit 0: resuming, bit 1: suspended
ORX_API ORX_ERROR OrxClrResuming(orxContext* context);
ORX_API ORX_ERROR OrxPushSuspendData(orxContext* context, void* data, ORX_SUSPEND_RELEASE release);
ORX_API ORX_ERROR OrxPopSuspendData(orxContext* context, void** data);
ORX_API ORX_ERROR OrxSetThreadStateCallBack(orxThread* thread, ORX_THREADSTATE_CALLBACK callback, void* data,
                                            ORX_ERROR* stored);
ORX_API ORX_ERROR OrxGetThreadStateCallBack(orxThread* thread, ORX_THREADSTATE_CALLBACK* callback,
                                            void** data);

// Debugging
// Level 0 is the running procedure, 1 the outermost. Addresses hold until the thread goes on.

enum ORX_VAR_FLAGS : uint16_t {
    ORX_VARS_LOCALS = 0x1,
    ORX_VARS_CALLERS_LOCALS = 0x2,
    ORX_VARS_MODULE = 0x4,
    ORX_VARS_GLOBALS = 0x8,
    ORX_VARS_PARAMETERS = 0x10,
    ORX_VARS_CALLERS_PARAMETERS = 0x20,
    ORX_VARS_CONSTANTS = 0x100,
    ORX_VARS_DECLARED_GLOBALS = 0x200,
};

ORX_API ORX_ERROR OrxBeginEnumVar(orxThread* thread, ORX_MODULE module, uint16_t flags, int16_t level,
                                  orxVarEnumerator** enumerator);
ORX_API ORX_ERROR OrxBeginEnumVarObject(orxThread* thread, ORX_MODULE module, uint16_t flags, int16_t level,
                                        orxVarEnumerator** enumerator, void* object);
ORX_API ORX_ERROR OrxGetNextVar(orxVarEnumerator* enumerator, ORX_VAR_INFO* info, uint16_t size);
ORX_API ORX_ERROR OrxEndEnumVar(orxVarEnumerator* enumerator);
ORX_API ORX_ERROR OrxGetVarInfo(orxThread* thread, ORX_MODULE module, const char* name, uint16_t flags,
                                int16_t level, ORX_VAR_INFO* info, uint16_t size);
ORX_API ORX_ERROR OrxGetVarInfoObject(orxThread* thread, ORX_MODULE module, const char* name, uint16_t flags,
                                      int16_t level, ORX_VAR_INFO* info, uint16_t size, void* object);
ORX_API ORX_ERROR OrxBeginEnumCallFrame(orxThread* thread, orxCallFrameEnumerator** enumerator);
ORX_API ORX_ERROR OrxGetNextCallFrame(orxCallFrameEnumerator* enumerator, ORX_CALLFRAME_INFO* info,
                                      uint16_t size);
ORX_API ORX_ERROR OrxEndEnumCallFrame(orxCallFrameEnumerator* enumerator);
// Of the statement at which a call stands, in the p-code of its procedure.
ORX_API ORX_ERROR OrxGetStatementOffset(orxThread* thread, int16_t level, uint16_t* offset);

// Record types; scope 4: of the module, 8: of the instance.
ORX_API ORX_ERROR OrxBeginEnumType(orxInstance* instance, ORX_MODULE module, uint16_t scope,
                                   orxTypeEnumerator** enumerator);
ORX_API ORX_ERROR OrxGetNextType(orxTypeEnumerator* enumerator, ORX_TYPE_INFO* info, uint16_t size);
ORX_API ORX_ERROR OrxEndEnumType(orxTypeEnumerator* enumerator);
ORX_API ORX_ERROR OrxFindType(orxInstance* instance, ORX_MODULE module, uint16_t scope, const char* name,
                              int16_t* index);
ORX_API ORX_ERROR OrxGetTypeInfo(orxInstance* instance, ORX_MODULE module, uint16_t scope, int16_t index,
                                 ORX_TYPE_INFO* info, uint16_t size);
ORX_API ORX_ERROR OrxGetTypeMembers(orxInstance* instance, ORX_MODULE module, uint16_t scope, int16_t index,
                                    ORX_TYPE_MEMBER* members, uint16_t size);
ORX_API int16_t OrxFindMember();

// They go with their module, which OrxRun unloads: set them in one that OrxLoad gave, and call its
// procedures.
ORX_API ORX_ERROR OrxSetBreakPoint(orxInstance* instance, int16_t number, const ORX_BREAKPOINT* breakpoint,
                                   uint16_t size, uint16_t flags);  // 1: clear, 2: move to the next statement
ORX_API ORX_ERROR OrxGetBreakPoint(orxInstance* instance, int16_t number, ORX_BREAKPOINT* breakpoint,
                                   uint16_t size);

// Files
// Hooks through which the engine reads and writes its files, and buffered files on top of them.

ORX_API ORX_ERROR OrxSetFileSystem(orxInstance* instance, const ORX_FILE_SYSTEM* hooks, uint16_t size);
ORX_API ORX_ERROR OrxGetFileSystem(orxInstance* instance, ORX_FILE_SYSTEM* hooks, uint16_t size);
ORX_API ORX_ERROR OrxSetFileSystemEx(orxInstance* instance, const ORX_FILE_SYSTEM_EX* hooks, uint16_t size);
ORX_API ORX_ERROR OrxGetFileSystemEx(orxInstance* instance, ORX_FILE_SYSTEM_EX* hooks, uint16_t size);

ORX_API orxFsFile* OrxFSOpenFile(orxInstance* instance, const char* name, uint16_t mode);
ORX_API orxFsFile* OrxFSCreatFile(orxInstance* instance, const char* name, uint16_t attribute,
                                  void* argument);
ORX_API ORX_ERROR OrxFSCloseFile(orxFsFile* file);
ORX_API int32_t OrxFSLseekFile(orxFsFile* file, int32_t offset, int16_t origin);
ORX_API uint16_t OrxFSReadFile(orxFsFile* file, void* buffer, uint16_t count);
ORX_API uint16_t OrxFSWriteFile(orxFsFile* file, const void* buffer, uint16_t count);
ORX_API uint32_t OrxFSFileDateTime(orxInstance* instance, const char* name);
ORX_API ORX_ERROR OrxFSSearchPath(orxInstance* instance, int16_t flags, const char* directories,
                                  const char* name, uint16_t extensionCount, const char* const* extensions,
                                  char* result, uint16_t resultSize);

// The hooks of an instance whose host installed none.
ORX_API ORX_ERROR OrxSearchPath(int16_t flags, const char* directories, const char* name,
                                uint16_t extensionCount, const char* const* extensions, char* result,
                                uint16_t resultSize);
ORX_API ORX_FILE OrxOpenFile(const char* name, uint16_t mode);
ORX_API ORX_FILE OrxCreatFile(const char* name, uint16_t attribute, void* argument);
ORX_API int32_t OrxCloseFile(ORX_FILE file);
ORX_API int32_t OrxLseekFile(ORX_FILE file, int32_t offset, uint16_t origin);
ORX_API uint16_t OrxReadFile(ORX_FILE file, void* buffer, uint16_t count);
ORX_API uint16_t OrxWriteFile(ORX_FILE file, const void* buffer, uint16_t count);
ORX_API uint32_t OrxFileDateTime(const char* name);
ORX_API ORX_ERROR OrxSearchPathEx(orxInstance* instance, int16_t flags, const char* directories,
                                  const char* name, uint16_t extensionCount, const char* const* extensions,
                                  char* result, uint16_t resultSize);
ORX_API ORX_FILE OrxOpenFileEx(orxInstance* instance, const char* name, uint16_t mode);
ORX_API ORX_FILE OrxCreatFileEx(orxInstance* instance, const char* name, uint16_t attribute, void* argument);
ORX_API int32_t OrxCloseFileEx(orxInstance* instance, ORX_FILE file);
ORX_API int32_t OrxLseekFileEx(orxInstance* instance, ORX_FILE file, int32_t offset, uint16_t origin);
ORX_API uint16_t OrxReadFileEx(orxInstance* instance, ORX_FILE file, void* buffer, uint16_t count);
ORX_API uint16_t OrxWriteFileEx(orxInstance* instance, ORX_FILE file, const void* buffer, uint16_t count);
ORX_API uint32_t OrxFileDateTimeEx(orxInstance* instance, const char* name);

// Dialogs

// Any text or position may be null. flags 1: the input is hidden. The result is freed with OrxFreeDescr.
ORX_API ORX_DESCR OrxInputBox(orxInstance* instance, const ORX_DESCR* prompt, const ORX_DESCR* title,
                              const ORX_DESCR* preset, const int16_t* x, const int16_t* y, uint16_t flags);
ORX_API ORX_ERROR OrxInputBoxB(orxInstance* instance, ORX_DESCR* result, const ORX_DESCR* prompt,
                               const ORX_DESCR* title, const ORX_DESCR* preset, const int16_t* x,
                               const int16_t* y, uint16_t flags);
ORX_API ORX_DESCR OrxInputBoxCtx(orxContext* context, const ORX_DESCR* prompt, const ORX_DESCR* title,
                                 const ORX_DESCR* preset, const int16_t* x, const int16_t* y, uint16_t flags);

ORX_API ORX_ERROR OrxSetDlgIndirectCallBack(orxInstance* instance, ORX_DIALOGCREATE_CALLBACK callback);
ORX_API ORX_ERROR OrxGetDlgIndirectCallBack(orxInstance* instance, ORX_DIALOGCREATE_CALLBACK* callback);
ORX_API ORX_ERROR OrxSetDlgFuncCallBack(orxInstance* instance, ORX_DIALOGFUNC_CALLBACK callback);
ORX_API ORX_ERROR OrxGetDlgFuncCallBack(orxInstance* instance, ORX_DIALOGFUNC_CALLBACK* callback);
// Lets a thread run the dialog function of the dialog that the context's thread shows.
ORX_API ORX_ERROR OrxIniDlgFuncThread(orxContext* context, orxThread* thread);
ORX_API ORX_ERROR OrxFinDlgFuncThread(orxThread* thread);
ORX_API ORX_ERROR OrxSetDialogLong(ORX_WINDOW dialog, ORX_LONG value);
ORX_API ORX_ERROR OrxGetDialogLong(ORX_WINDOW dialog, ORX_LONG* value);
ORX_API ORX_ERROR OrxGetDlgContext(ORX_WINDOW dialog, orxContext** context);
ORX_API int16_t OrxDlgGetControlId(void* reserved, ORX_WINDOW dialog, const char* name, int32_t* id);
ORX_API ORX_ERROR OrxGetDialogFont(orxInstance* instance, int16_t* points, char* name, int16_t size);

// Automation objects
// The object belongs to the caller; null: the error stands in the context.

ORX_API int16_t OrxOleIsEnabled(orxInstance* instance);
ORX_API void* OrxOleCreateObject(const char* className, orxContext* context);
ORX_API void* OrxOleGetObject2p(const char* path, const char* className, orxContext* context);

// DDE and SQL
// The functions that macros call under the same names.

ORX_API int16_t DDEAppReturnCode(orxContext* context);
ORX_API int32_t DDEExecute(orxContext* context, int16_t channel, const char* command);
ORX_API int16_t DDEInitiate(orxContext* context, const char* application, const char* topic);
ORX_API void DDEPoke(orxContext* context, int16_t channel, const char* item, const char* data);
ORX_API ORX_DESCR DDERequest(orxContext* context, int16_t channel, const char* item);
ORX_API void DDETerminate(orxContext* context, int16_t channel);

ORX_API ORX_VARIANT SQLClose(int32_t connection, orxContext* context);
ORX_API void SQLErrors(ORX_DESCR* destination, orxContext* context);  // SQLError in macros
ORX_API ORX_VARIANT SQLExecQuery(int32_t connection, ORX_DESCR* query, orxContext* context);
ORX_API ORX_VARIANT SQLGetSchema(int32_t connection, int16_t action, ORX_DESCR* qualifier, ORX_DESCR* result,
                                 orxContext* context);
ORX_API ORX_VARIANT SQLOpen(ORX_DESCR* connectionText, ORX_DESCR* completedText, int16_t prompt,
                            orxContext* context);
ORX_API ORX_VARIANT SQLRequest(ORX_DESCR* connectionText, ORX_DESCR* query, ORX_DESCR* completedText,
                               int16_t prompt, int16_t columnNames, ORX_DESCR* result, orxContext* context);
ORX_API ORX_VARIANT SQLRetrieve(int32_t connection, ORX_DESCR* destination, int16_t maxColumns,
                                int16_t maxRows, int16_t columnNames, int16_t rowNumbers, int16_t fetchFirst,
                                orxContext* context);
ORX_API ORX_VARIANT SQLRetrieveToFile(int32_t connection, ORX_DESCR* fileName, int16_t columnNames,
                                      ORX_VARIANT* columnDelimiter, orxContext* context);

}  // extern "C"

// A text in script memory, where the text of a String or by-reference Variant that a host fills must lie. One
// that is too long throws error 14, which macros get.
class OrxText {
public:
    OrxText() = default;
    explicit OrxText(const char* text) : string(OrxAllocString(text)) {
        if (text && !string) OrxRefuseText(std::strlen(text));
    }
    OrxText(const char* text, std::size_t length)
        : string(length > UINT32_MAX ? nullptr : OrxAllocStringLen(text, static_cast<uint32_t>(length))) {
        if (!string) OrxRefuseText(length);
    }
    OrxText(OrxText&& other) noexcept : string(other.string) { other.string = nullptr; }
    OrxText& operator=(OrxText&& other) noexcept {
        ORX_BSTR old = string;
        string = other.string;
        other.string = old;
        return *this;
    }
    ~OrxText() { OrxFreeString(string); }

    ORX_BSTR Get() const { return string; }
    // Lends the text: valid as long as this object.
    ORX_DESCR Descr() const { return {0, static_cast<uint16_t>(OrxStringLen(string)), string}; }
    // A String that the macro takes over, as a routine's result or in a variable that was freed.
    ORX_DESCR Copy() const {
        ORX_DESCR lent = Descr();
        void* block = lent.length ? OrxAllocMem(OrxGetBstrHeap(), lent.length + 1u) : nullptr;
        if (lent.length && !block) OrxRefuseText(lent.length);
        if (!block) return {0, 0, nullptr};
        return {0, lent.length, static_cast<char*>(std::memcpy(block, string, lent.length))};
    }

private:
    ORX_BSTR string = nullptr;
};

// What OrxVersion gives: the major number in the upper byte, the minor one in the lower.
#define ORX_VERSION 0x0500
