/* The macro engine for hosts in plain C: the functions of orx.h that they need most, with the same names.
   That header tells what each does. A function that is missing here is declared by the host itself, as it
   stands there.

   Addresses in the records of macros have 4 bytes: OrxAddress makes pointers of them. */
#ifndef ORX_C_H
#define ORX_C_H

#ifdef __cplusplus
#include "orx.h" /* whose types these declarations must fit */
#else

#include <stddef.h>
#include <stdint.h>
#include <string.h>

typedef struct orxInstance orxInstance;
typedef struct orxThread orxThread;
typedef struct orxContext orxContext;
typedef struct orxHeap orxHeap;

typedef int16_t ORX_ERROR;
typedef int32_t ORX_MODULE;
typedef uint32_t ORX_WINDOW;
typedef void (*ORX_ENTRY)(void);
typedef int64_t ORX_CURRENCY;
typedef uint32_t ORX_DATATYPE;
typedef char* ORX_BSTR;

#define ORX_DATATYPE_STRING 4u
#define ORX_DATATYPE_VOID 5u
#define ORX_DATATYPE_VARIANT 7u
#define ORX_DATATYPE_CONTEXT 9u
#define ORX_DATATYPE_INTEGER 128u
#define ORX_DATATYPE_LONG 129u
#define ORX_DATATYPE_SINGLE 130u
#define ORX_DATATYPE_DOUBLE 131u
#define ORX_DATATYPE_CURRENCY 132u
#define ORX_DATATYPE_DATE 133u
#define ORX_DATATYPE_BYVAL 0x100u
#define ORX_DATATYPE_RHS 0x800u /* the value that a property set assigns */
#define ORX_DATATYPE_OPTIONAL 0x8000u
#define ORX_DT_CLASSSELF 0xffff2008u
#define ORX_DT_NOT_A_CLASS 0xfffe2008u

enum {
    ORX_NOT_HANDLED = -1003,
    ORX_HALTED = -1005,
    ORX_INTERRUPTED = -1083,
    ORX_AT_BREAKPOINT = -1100,
    ORX_ACTIVE_THREAD = -1104
};
enum { ORX_RESUME_CONTINUE = 1, ORX_RESUME_NEXT_STATEMENT = 2, ORX_RESUME_SILENT = 3 };
enum { ORX_INSTANCE_SUSPEND_DIALOGS = 0x4 };
enum { ORXINVOKE_FUNC = 1, ORXINVOKE_PROPERTYGET = 2, ORXINVOKE_PROPERTYSET = 4 };
enum { ORX_CLASS_LATE_BOUND = 0x4, ORX_CLASS_CREATABLE = 0x10 };
enum { ORX_METHOD_DEFAULT = 0x4 };

#pragma pack(push, 1)
typedef struct {
    uint16_t flags, length;
    uint32_t data;
} ORX_DESCR;
typedef struct {
    uint16_t type, reserved[2], classHandle;
    union {
        int16_t asInteger;
        int32_t asLong;
        float asSingle;
        double asDouble; /* a Date, too */
        ORX_CURRENCY asCurrency;
        uint32_t asAddress;
    } value;
} ORX_VARIANT;
typedef struct {
    ORX_MODULE module;
    uint16_t procedure, line;
    ORX_ERROR error;
    uint32_t text;
} ORX_ERROR_INFO;
#pragma pack(pop)

typedef struct {
    const char* name;
    ORX_DATATYPE type;
} ORX_PARAM;
typedef struct ORX_DLL_INFO ORX_DLL_INFO;
typedef struct {
    const uint8_t* stack;
    union {
        int16_t asInteger;
        int32_t asLong;
        float asSingle;
        double asDouble;
        ORX_CURRENCY asCurrency;
        ORX_DESCR asString;
        ORX_VARIANT asVariant;
        void* asObject;
    } result;
} ORX_CALL;
typedef void (*ORX_ADAPTER)(ORX_CALL* call);
typedef struct {
    const char* name;
    const ORX_PARAM* parameters;
    int16_t id;
    int32_t callingConvention;
    uint16_t parameterCount, optionalCount;
    int32_t invokeKind;
    uint16_t flags;
    ORX_DATATYPE result;
    int32_t binding;
    const ORX_DLL_INFO* dll;
    ORX_ENTRY entry;
    void* extra;
} ORX_METHOD;

typedef ORX_ERROR (*ORX_STATEMENT_CALLBACK)(ORX_ERROR reason);
typedef ORX_ERROR (*ORX_USERIO_CALLBACK)(const ORX_DESCR* text, ORX_DESCR* reply);
typedef ORX_ERROR (*ORX_COMPILE_CALLBACK)(int16_t kind, ORX_ERROR code, int32_t line, const char* file,
                                          const char* text);
typedef int16_t (*ORX_UNKNOWNFUNCTION_CALLBACK)(const char* name);
typedef void (*ORX_PRECOMPILE_CALLBACK)(void);
typedef int16_t (*ORX_MISSINGMEMBER_CALLBACK)(ORX_DATATYPE type, void* classData, const char* member,
                                              orxContext* context);
typedef int16_t (*ORX_CLASSLOAD_CALLBACK)(const char* name, void* classData, ORX_DATATYPE type,
                                          int32_t loadCheck, orxContext* context);
#endif

#ifdef __cplusplus
extern "C" {
#endif

ORX_ERROR OrxInitiate(orxInstance** instance, ORX_WINDOW owner);
ORX_ERROR OrxTerminate(orxInstance* instance);
ORX_ERROR OrxSetInstanceFlags(orxInstance* instance, uint32_t flags);
ORX_ERROR OrxAllowWindows(orxInstance* instance);
ORX_ERROR OrxForbid(orxInstance* instance, const char* word);
ORX_ERROR OrxSetCallBack(orxInstance* instance, ORX_STATEMENT_CALLBACK callback, int16_t count);
ORX_ERROR OrxSetUserIOCallBack(orxInstance* instance, ORX_USERIO_CALLBACK callback);
uint16_t OrxGetInstanceError(orxInstance* instance, ORX_ERROR* code, char* buffer, uint16_t size);

int16_t OrxCompile(orxInstance* instance, const char* source, const char* module, ORX_COMPILE_CALLBACK errors,
                   ORX_UNKNOWNFUNCTION_CALLBACK unknown, const char* options, ORX_PRECOMPILE_CALLBACK before);
ORX_ERROR OrxLoad(orxInstance* instance, const char* file, ORX_MODULE* module);
ORX_ERROR OrxUnload(orxInstance* instance, ORX_MODULE module);
ORX_ERROR OrxFindProc(orxInstance* instance, ORX_MODULE module, const char* name, uint16_t* procedure);

ORX_ERROR OrxCreateThread(orxInstance* instance, orxThread** thread);
ORX_ERROR OrxKillThread(orxThread* thread);
ORX_ERROR OrxRun(orxThread* thread, const char* file, const char* commandLine);
ORX_ERROR OrxCallProc(orxThread* thread, ORX_MODULE module, uint16_t procedure, void** arguments);
ORX_ERROR OrxResumeThread(orxThread* thread, int16_t mode);
ORX_ERROR OrxThreadHalt(orxThread* thread);
ORX_ERROR OrxGetErrorInfo(orxThread* thread, ORX_ERROR_INFO* info, uint16_t size);
ORX_ERROR OrxContext(orxContext* context, int16_t request, void* argument);

uint32_t OrxTextFromUtf8(const char* text, char* buffer, uint32_t size);
uint32_t OrxTextToUtf8(const char* text, char* buffer, uint32_t size);
ORX_DESCR OrxCreateStringDescr(orxThread* thread, const char* text, uint32_t length);
ORX_ERROR OrxSetStringDescr(orxThread* thread, ORX_DESCR* descr, const char* text, uint32_t length);
ORX_DESCR* OrxFreeDescr(ORX_DESCR* descr);

orxHeap* OrxGetInstanceHeap(orxInstance* instance);
void* OrxAllocMem(orxHeap* heap, uint32_t size);
ORX_ERROR OrxFreeMem(void* block);

ORX_DATATYPE OrxRegisterClass(orxInstance* instance, const char* name, int32_t loadCheck, void* classData,
                              uint16_t parentCount, const ORX_DATATYPE* parents, uint16_t rowCount,
                              const ORX_METHOD* rows, ORX_MISSINGMEMBER_CALLBACK missingMember,
                              ORX_CLASSLOAD_CALLBACK classLoad, uint16_t flags, int16_t* failingRow,
                              ORX_ERROR* rowError);
ORX_ERROR OrxRegisterMethod(orxInstance* instance, ORX_DATATYPE type, uint16_t rowCount,
                            const ORX_METHOD* rows, int16_t* failingRow);
ORX_ERROR OrxRegisterVar(orxInstance* instance, const char* name, ORX_DATATYPE type, int16_t scope);
ORX_ERROR OrxCreateGlobal(orxInstance* instance, const char* name, ORX_DATATYPE type, void* value,
                          int16_t constant);

#ifdef __cplusplus
}
#else

static inline void* OrxAddress(uint32_t address) {
    return (void*)(uintptr_t)address;
}

/* An adapter takes the arguments of its routine from the first to the last, a member its object before them:

       static void deposit(ORX_CALL* call) {
           Account* account = (Account*)OrxTakeAddress(call);
           account->balance += OrxTakeLong(call);
       }

   and leaves a result in call->result. A String parameter with ORX_DATATYPE_BYVAL is an address, too, 0 for
   an empty one; any parameter without it is the address of the macro's variable. */
static inline const uint8_t* OrxTake(ORX_CALL* call, size_t size) {
    return call->stack -= (size + 3) / 4 * 4;
}
static inline int32_t OrxTakeLong(ORX_CALL* call) { /* an Integer, too */
    int32_t value;
    memcpy(&value, OrxTake(call, sizeof value), sizeof value);
    return value;
}
static inline double OrxTakeDouble(ORX_CALL* call) { /* a Date, too */
    double value;
    memcpy(&value, OrxTake(call, sizeof value), sizeof value);
    return value;
}
static inline void* OrxTakeAddress(ORX_CALL* call) {
    return OrxAddress((uint32_t)OrxTakeLong(call));
}

/* Objects of macros begin with this, and lie in memory that OrxAllocMem gave: */
typedef struct {
    int32_t references;
    void (*end)(void* object); /* when nobody has it any more; OrxFreeMem, or what calls that */
} OrxObject;

static inline int32_t OrxAddReference(void* object, orxContext* context) {
    (void)context;
    return __atomic_add_fetch(&((OrxObject*)object)->references, 1, __ATOMIC_RELAXED);
}
static inline int32_t OrxDropReference(void* object, orxContext* context) {
    int32_t left = __atomic_sub_fetch(&((OrxObject*)object)->references, 1, __ATOMIC_ACQ_REL);
    (void)context;
    if (left == 0) ((OrxObject*)object)->end(object);
    return left;
}

/* Rows for OrxRegisterMethod: of a member, or of a function for ORX_DT_NOT_A_CLASS. Modules know them by
   their place among all of a class. */
static inline ORX_METHOD OrxMember(const char* name, int32_t kind, ORX_ADAPTER adapter, ORX_DATATYPE result,
                                   uint16_t parameterCount, const ORX_PARAM* parameters) {
    ORX_METHOD row = {name, parameters, -1, 20, parameterCount, 0, kind, 0, result, 0, NULL, NULL, NULL};
    row.entry = (ORX_ENTRY)adapter;
    return row;
}
static inline ORX_METHOD OrxFunction(const char* name, ORX_ADAPTER adapter, ORX_DATATYPE result,
                                     uint16_t parameterCount, const ORX_PARAM* parameters) {
    ORX_METHOD row = OrxMember(name, ORXINVOKE_FUNC, adapter, result, parameterCount, parameters);
    row.callingConvention = 1;
    row.binding = 2;
    return row;
}

/* The type of a class whose objects begin with an OrxObject, yet without members. An error has 15 in its low
   word, and its number in the high one. */
static inline ORX_DATATYPE OrxRegisterObjects(orxInstance* instance, const char* name) {
    ORX_METHOD rows[2] = {
        {"_addRef", NULL, 1, 26, 0, 0, ORXINVOKE_FUNC, 0, ORX_DATATYPE_LONG, 0, NULL, NULL, NULL},
        {"_decRef", NULL, 2, 26, 0, 0, ORXINVOKE_FUNC, 0, ORX_DATATYPE_LONG, 0, NULL, NULL, NULL}};
    int16_t failingRow;
    ORX_ERROR rowError;
    rows[0].entry = (ORX_ENTRY)OrxAddReference;
    rows[1].entry = (ORX_ENTRY)OrxDropReference;
    return OrxRegisterClass(instance, name, 0, NULL, 0, NULL, 2, rows, NULL, NULL, 0, &failingRow, &rowError);
}

/* Gives macros an object under a global name. The caller's reference goes over to the engine, unless this
   fails. */
static inline ORX_ERROR OrxShareObject(orxInstance* instance, const char* name, ORX_DATATYPE type,
                                       void* object) {
    ORX_ERROR error = OrxRegisterVar(instance, name, type, 1);
    return error ? error : OrxCreateGlobal(instance, name, type, &object, 0);
}
#endif

#endif
