#pragma once

// Classes and functions of a host, registered from their C++ signatures:
//
//     class Account : public OrxObject {
//     public:
//         static constexpr const char* className = "Account";
//         void Deposit(double amount);
//         double Balance();
//         OrxText Owner() { return OrxText("Ann"); }
//     };
//
//     OrxRegisterObjects<Account>(instance);
//     OrxRegisterMembers<Account>(instance, {OrxMethod<&Account::Deposit>("Deposit", {"amount"}),
//                                            OrxPropertyGet<&Account::Balance>("Balance"),
//                                            OrxPropertyGet<&Account::Owner>("Owner")});
//     OrxShareObject(instance, "Savings", new Account);
//
// Classes whose members name each other are all registered before the members.
//
// Parameters: int16_t, int32_t, float, double, ORX_CURRENCY, OrxDate and pointers to them for variables that
// the routine changes; const char* for a String, ORX_DESCR* for a String variable; ORX_VARIANT, ORX_VARIANT*;
// pointers to registered objects, null for Nothing; orxContext*, which macros don't see. Results: the same
// values, OrxText for a String, and objects. The macro takes over what a result owns: the reference to an
// object, the text of a Variant or of an ORX_DESCR.

#include <ext/atomicity.h>

#include <cstring>
#include <initializer_list>
#include <map>
#include <mutex>
#include <new>
#include <string>
#include <tuple>
#include <type_traits>
#include <typeindex>
#include <unordered_map>
#include <utility>
#include <vector>

#include "orx.h"

// Base of the objects that macros hold. They live in script memory, so they are made with `new`.
class OrxObject {
public:
    OrxObject(const OrxObject&) = delete;
    OrxObject& operator=(const OrxObject&) = delete;
    virtual ~OrxObject() = default;

    static void* operator new(std::size_t size) {
        static orxHeap* const heap = OrxCreateHeapEx(0, 0, "OrxObject");
        void* block = heap ? OrxAllocMem(heap, static_cast<uint32_t>(size)) : nullptr;
        if (!block) throw std::bad_alloc();
        return block;
    }
    static void operator delete(void* block) { OrxFreeMem(block); }

    // Instances on several threads may hold an object: this is atomic once the process has a second one.
    int32_t AddReference() { return __gnu_cxx::__exchange_and_add_dispatch(&references, 1) + 1; }
    int32_t DropReference() {
        int32_t left = __gnu_cxx::__exchange_and_add_dispatch(&references, -1) - 1;
        if (left == 0) delete this;
        return left;
    }

protected:
    explicit OrxObject(int32_t firstReferences = 1) : references(firstReferences) {}

private:
    int32_t references;
};

// Base of objects that are `Me` in modules of OrxCompileClass, and that have variables of their own there.
// OrxFreeObjectVars gives these back, before the object or the instance ends.
class OrxObjectWithVariables : public OrxObject {
public:
    // The variables of the module that the context names.
    void*& MacroVariables(orxContext* context) {
        orxInstance* instance = nullptr;
        ORX_MODULE module = ORX_NO_MODULE;
        char name[141] = "";
        OrxContext(context, ORX_CONTEXT_INSTANCE, &instance);
        OrxContext(context, ORX_CONTEXT_MODULE, &module);
        OrxGetModuleName(instance, module, name);
        std::lock_guard guard(mutex);
        return variables[{instance, name}];
    }

protected:
    using OrxObject::OrxObject;

private:
    std::mutex mutex;
    std::map<std::pair<orxInstance*, std::string>, void*> variables;
};

struct OrxDate {  // a parameter or result of type Date
    ORX_DATE value;
};

namespace orxSignature {

template <typename T>
inline constexpr bool isObject =
    std::conjunction_v<std::is_pointer<T>, std::is_convertible<T, const OrxObject*>>;

template <typename T>
constexpr ORX_DATATYPE NumberType() {
    if (std::is_same_v<T, int16_t>) return ORX_DATATYPE_INTEGER;
    if (std::is_same_v<T, int32_t>) return ORX_DATATYPE_LONG;
    if (std::is_same_v<T, float>) return ORX_DATATYPE_SINGLE;
    if (std::is_same_v<T, double>) return ORX_DATATYPE_DOUBLE;
    if (std::is_same_v<T, ORX_CURRENCY>) return ORX_DATATYPE_CURRENCY;
    if (std::is_same_v<T, OrxDate>) return ORX_DATATYPE_DATE;
    return ORX_DATATYPE_NONE;
}

template <typename T>
constexpr ORX_DATATYPE ParameterType() {
    using Value = std::remove_const_t<std::remove_pointer_t<T>>;
    constexpr ORX_DATATYPE passing = std::is_pointer_v<T> ? ORX_DATATYPE_NONE : ORX_DATATYPE_BYVAL;
    if (std::is_same_v<T, orxContext*>) return ORX_DATATYPE_CONTEXT | ORX_DATATYPE_BYVAL;
    if (std::is_same_v<T, const char*>) return ORX_DATATYPE_STRING | ORX_DATATYPE_BYVAL;
    if (isObject<T>) return ORX_DATATYPE_CLASS | ORX_DATATYPE_BYVAL;
    if (std::is_pointer_v<T> && std::is_same_v<Value, ORX_DESCR>) return ORX_DATATYPE_STRING;
    if (std::is_same_v<Value, ORX_VARIANT>) return ORX_DATATYPE_VARIANT | passing;
    return NumberType<Value>() ? NumberType<Value>() | passing : ORX_DATATYPE_NONE;
}

template <typename T>
constexpr ORX_DATATYPE ResultType() {
    if (std::is_void_v<T>) return ORX_DATATYPE_VOID;
    if (std::is_same_v<T, OrxText> || std::is_same_v<T, ORX_DESCR>) return ORX_DATATYPE_STRING;
    if (std::is_same_v<T, ORX_VARIANT>) return ORX_DATATYPE_VARIANT;
    return isObject<T> ? ORX_DATATYPE_CLASS : NumberType<T>();
}

template <typename T>
constexpr const char* ClassOf() {
    if constexpr (isObject<T>)
        return std::remove_pointer_t<T>::className;
    else
        return nullptr;
}

// Takes the next argument from the macro's stack, which is read downwards.
template <typename T>
T Take(const uint8_t*& stack) {
    if constexpr (std::is_pointer_v<T>) {
        void* address = reinterpret_cast<void*>(uintptr_t{Take<uint32_t>(stack)});
        if constexpr (isObject<T>)
            return static_cast<T>(static_cast<OrxObject*>(address));
        else if constexpr (std::is_same_v<T, const char*>)
            return address ? static_cast<T>(address) : "";
        else
            return static_cast<T>(address);
    } else {
        T value;
        stack -= (sizeof value + 3) / 4 * 4;
        std::memcpy(&value, stack, sizeof value);
        return value;
    }
}

template <typename T>
void Store(ORX_CALL* call, T result) {
    if constexpr (std::is_same_v<T, int16_t>)
        call->asInteger = result;
    else if constexpr (std::is_same_v<T, int32_t>)
        call->asLong = result;
    else if constexpr (std::is_same_v<T, float>)
        call->asSingle = result;
    else if constexpr (std::is_same_v<T, double>)
        call->asDouble = result;
    else if constexpr (std::is_same_v<T, OrxDate>)
        call->asDouble = result.value;
    else if constexpr (std::is_same_v<T, ORX_CURRENCY>)
        call->asCurrency = result;
    else if constexpr (std::is_same_v<T, OrxText>)
        call->asString = result.Copy();
    else if constexpr (std::is_same_v<T, ORX_DESCR>)
        call->asString = result;
    else if constexpr (std::is_same_v<T, ORX_VARIANT>)
        call->asVariant = result;
    else if constexpr (isObject<T>)
        call->asObject = static_cast<OrxObject*>(result);
    else
        call->asObject = result;
}

// The names under which C++ classes were registered, so that an object can tell its own.
class ClassNames {
public:
    static void Add(const std::type_info& type, const char* name) {
        std::lock_guard guard(all.mutex);
        all.names.try_emplace(type, name);
    }
    static const char* Of(const std::type_info& type, const char* otherwise) {
        std::lock_guard guard(all.mutex);
        auto found = all.names.find(type);
        return found == all.names.end() ? otherwise : found->second;
    }

private:
    static ClassNames all;

    std::mutex mutex;
    std::unordered_map<std::type_index, const char*> names;
};
inline ClassNames ClassNames::all;

struct Type {
    ORX_DATATYPE word;
    const char* className;  // of an object
};

// Keeps an object as long as its member function runs, whatever that does to the variable that holds it.
class Kept {
public:
    explicit Kept(OrxObject* keptObject) : object(keptObject) { object->AddReference(); }
    ~Kept() { object->DropReference(); }
    Kept(const Kept&) = delete;
    Kept& operator=(const Kept&) = delete;

private:
    OrxObject* object;
};

template <typename R, typename... Arguments>
struct Caller {
    template <auto routine>
    static void Call(ORX_CALL* call) {
        [[maybe_unused]] const uint8_t* stack = call->stack;
        std::tuple<Arguments...> arguments{Take<Arguments>(stack)...};  // braces: from left to right
        if constexpr (std::is_void_v<R>)
            std::apply(routine, arguments);
        else
            Store<R>(call, std::apply(routine, arguments));
    }
};

template <typename R, typename... Parameters>
struct Types {
    static_assert((ParameterType<Parameters>() && ...), "a parameter has a type that macros don't know");
    static_assert(ResultType<R>() != ORX_DATATYPE_NONE, "the result has a type that macros don't know");

    static Type Result() { return {ResultType<R>(), ClassOf<R>()}; }
    static std::vector<Type> All() { return {Type{ParameterType<Parameters>(), ClassOf<Parameters>()}...}; }
};

template <typename Routine>
struct Signature;

template <typename R, typename... P, bool quiet>
struct Signature<R (*)(P...) noexcept(quiet)> : Caller<R, P...> {
    static constexpr bool isMember = false;
    using Declared = Types<R, P...>;
};

template <typename R, typename Class, typename... P, bool quiet>
struct Signature<R (Class::*)(P...) noexcept(quiet)> : Caller<R, Class*, P...> {
    static constexpr bool isMember = true;
    using Declared = Types<R, P...>;

    template <auto routine>
    static void Call(ORX_CALL* call) {
        const uint8_t* stack = call->stack;
        Kept object(Take<Class*>(stack));
        Caller<R, Class*, P...>::template Call<routine>(call);
    }
};

template <typename R, typename Class, typename... P, bool quiet>
struct Signature<R (Class::*)(P...) const noexcept(quiet)> : Signature<R (Class::*)(P...)> {};

}  // namespace orxSignature

// The adapter of a function or member function.
template <auto routine>
inline constexpr ORX_ADAPTER OrxAdapter = &orxSignature::Signature<decltype(routine)>::template Call<routine>;

// A member or function to register. Its classes are looked up when it is registered.
struct OrxRow {
    ORX_METHOD method{};
    std::vector<ORX_PARAM> parameters;
    std::vector<const char*> classNames;  // of the parameters, then of the result; null for other types

    OrxRow Default() && {
        method.flags |= ORX_METHOD_DEFAULT;
        return std::move(*this);
    }
    OrxRow Optional(uint16_t lastParameters) && {
        method.optionalCount = lastParameters;
        return std::move(*this);
    }
    OrxRow Keyword(uint16_t id) && {  // OrxCommandSet can switch it off
        method.flags |= ORX_METHOD_KEYWORD;
        method.extra = reinterpret_cast<void*>(uintptr_t{id});
        return std::move(*this);
    }
};

template <auto routine>
OrxRow OrxMakeRow(ORX_INVOKE_KIND kind, const char* name, std::initializer_list<const char*> parameterNames) {
    using Signature = orxSignature::Signature<decltype(routine)>;
    OrxRow row;
    ORX_PARAM* lastVisible = nullptr;
    auto nextName = parameterNames.begin();
    std::vector<orxSignature::Type> types = Signature::Declared::All();
    row.parameters.reserve(types.size());
    for (orxSignature::Type type : types) {
        row.parameters.push_back({nullptr, type.word});
        row.classNames.push_back(type.className);
        if (type.word == (ORX_DATATYPE_CONTEXT | ORX_DATATYPE_BYVAL)) continue;
        lastVisible = &row.parameters.back();
        if (nextName != parameterNames.end()) lastVisible->name = *nextName++;
    }
    if (lastVisible && kind == ORXINVOKE_PROPERTYSET) {
        bool isObject = (lastVisible->type & ORX_DATATYPE_CLASS) == ORX_DATATYPE_CLASS;
        if (isObject) kind = ORXINVOKE_PROPERTYPUTREF;  // macros assign objects with Set
        lastVisible->type |= ORX_DATATYPE_RHS;
    }
    row.classNames.push_back(Signature::Declared::Result().className);
    row.method.name = name;
    row.method.callingConvention = Signature::isMember ? ORX_CONVENTION_METHOD : ORX_CONVENTION_FUNCTION;
    row.method.invokeKind = kind;
    row.method.result = Signature::Declared::Result().word;
    row.method.binding = Signature::isMember ? ORXFUNC_VIRTUAL : ORXFUNC_PLAIN;
    row.method.entry = reinterpret_cast<ORX_ENTRY>(OrxAdapter<routine>);
    return row;
}

// Methods and functions.
template <auto routine>
OrxRow OrxMethod(const char* name, std::initializer_list<const char*> parameterNames = {}) {
    return OrxMakeRow<routine>(ORXINVOKE_FUNC, name, parameterNames);
}
template <auto routine>
OrxRow OrxPropertyGet(const char* name, std::initializer_list<const char*> parameterNames = {}) {
    return OrxMakeRow<routine>(ORXINVOKE_PROPERTYGET, name, parameterNames);
}
template <auto routine>  // the last parameter receives the value
OrxRow OrxPropertySet(const char* name, std::initializer_list<const char*> parameterNames = {}) {
    return OrxMakeRow<routine>(ORXINVOKE_PROPERTYSET, name, parameterNames);
}

// Registers the rows as members of a class, or as functions with ORX_DT_NOT_A_CLASS. Compiled modules know
// members by their place in this order.
inline ORX_ERROR OrxRegisterRows(orxInstance* instance, ORX_DATATYPE owner, std::vector<OrxRow> rows,
                                 int16_t* failingRow = nullptr) {
    std::vector<ORX_METHOD> methods;
    for (OrxRow& row : rows) {
        for (std::size_t i = 0; i < row.classNames.size(); ++i) {
            if (!row.classNames[i]) continue;
            ORX_DATATYPE type = OrxGetClass(instance, row.classNames[i]);
            if (OrxIsTypeError(type)) {
                if (failingRow) *failingRow = static_cast<int16_t>(methods.size());
                return OrxTypeError(type);
            }
            (i < row.parameters.size() ? row.parameters[i].type : row.method.result) |= type;
        }
        row.method.id = ORX_NEXT_ID;
        row.method.parameters = row.parameters.data();
        row.method.parameterCount = static_cast<uint16_t>(row.parameters.size());
        methods.push_back(row.method);
    }
    int16_t failing = 0;
    return OrxRegisterMethod(instance, owner, static_cast<uint16_t>(methods.size()), methods.data(),
                             failingRow ? failingRow : &failing);
}

inline ORX_ERROR OrxRegisterFunctions(orxInstance* instance, std::vector<OrxRow> rows) {
    return OrxRegisterRows(instance, ORX_DT_NOT_A_CLASS, std::move(rows));
}

// A row for a member that the engine alone calls, such as `_dynamicInvoke`.
template <typename Function>
ORX_METHOD OrxReservedMethod(const char* name, Function* function, ORX_DATATYPE result = ORX_DATATYPE_LONG,
                             ORX_BINDING binding = ORXFUNC_PLAIN, int16_t id = 0) {
    ORX_METHOD row{};
    row.name = name;
    row.id = id;
    row.callingConvention = ORX_RMCC;
    row.invokeKind = ORXINVOKE_FUNC;
    row.result = result;
    row.binding = binding;
    row.entry = reinterpret_cast<ORX_ENTRY>(function);
    return row;
}

// The class of T's objects, yet without members. With ORX_CLASS_CREATABLE macros make objects with New. A
// module is refused with -2449 when it was compiled for another version of the class.
template <typename T>
ORX_DATATYPE OrxRegisterObjects(orxInstance* instance, uint16_t flags = 0, ORX_DATATYPE parent = 0,
                                int32_t version = 0) {
    ORX_COUNT_METHOD add = [](void* object, orxContext*) {
        return static_cast<OrxObject*>(object)->AddReference();
    };
    ORX_COUNT_METHOD drop = [](void* object, orxContext*) {
        return static_cast<OrxObject*>(object)->DropReference();
    };
    ORX_TYPEOF_METHOD tellClass = [](void* object, ORX_DATATYPE*, const char** name, orxContext*) {
        *name = orxSignature::ClassNames::Of(typeid(*static_cast<OrxObject*>(object)), T::className);
    };
    ORX_CLASSLOAD_CALLBACK checkVersion = [](const char*, void* present, ORX_DATATYPE, int32_t compiledFor,
                                             orxContext*) -> int16_t {
        return compiledFor == static_cast<int32_t>(reinterpret_cast<intptr_t>(present));
    };
    orxSignature::ClassNames::Add(typeid(T), T::className);
    ORX_METHOD rows[7] = {OrxReservedMethod("_addRef", add, ORX_DATATYPE_LONG, ORXFUNC_VIRTUAL, 1),
                          OrxReservedMethod("_decRef", drop, ORX_DATATYPE_LONG, ORXFUNC_VIRTUAL, 2),
                          OrxReservedMethod("_dynamicInvoke", OrxInvokeRegistered),
                          OrxReservedMethod("_typeOf", tellClass)};
    uint16_t count = 4;
    if constexpr (std::is_default_constructible_v<T>) {
        ORX_NEW_METHOD make = [](orxContext*) -> void* { return static_cast<OrxObject*>(new T); };
        if (flags & ORX_CLASS_CREATABLE) rows[count++] = OrxReservedMethod("_new", make, ORX_DT_CLASSSELF);
    }
    if constexpr (std::is_base_of_v<OrxObjectWithVariables, T>) {
        ORX_GETDATA_METHOD get = [](void*, void* object, orxContext* context) {
            return static_cast<T*>(static_cast<OrxObject*>(object))->MacroVariables(context);
        };
        ORX_PUTDATA_METHOD put = [](void*, void* object, void* data, orxContext* context) {
            static_cast<T*>(static_cast<OrxObject*>(object))->MacroVariables(context) = data;
        };
        rows[count++] = OrxReservedMethod("_getInstanceData", get);
        rows[count++] = OrxReservedMethod("_putInstanceData", put);
    }
    int16_t failingRow = 0;
    ORX_ERROR rowError = 0;
    void* present = reinterpret_cast<void*>(static_cast<intptr_t>(version));
    ORX_DATATYPE type = OrxRegisterClass(instance, T::className, version, present, parent ? 1 : 0, &parent,
                                         count, rows, nullptr, checkVersion, flags, &failingRow, &rowError);
    return rowError && !OrxIsTypeError(type) ? OrxMakeTypeError(rowError) : type;
}

template <typename T>
ORX_ERROR OrxRegisterMembers(orxInstance* instance, std::vector<OrxRow> rows) {
    ORX_DATATYPE type = OrxGetClass(instance, T::className);
    return OrxIsTypeError(type) ? OrxTypeError(type) : OrxRegisterRows(instance, type, std::move(rows));
}

// Gives macros an object under a global name, and replaces the former one. The caller's reference goes over
// to the engine, unless this fails. The flags are those of OrxCreateGlobalEx.
template <typename T>
ORX_ERROR OrxShareObject(orxInstance* instance, const char* name, T* object, uint16_t flags = 0) {
    constexpr ORX_ERROR nameTaken = -2110;
    ORX_DATATYPE type = OrxGetClass(instance, T::className);
    if (OrxIsTypeError(type)) return OrxTypeError(type);
    ORX_VAR_INFO former;
    ORX_ERROR registered = OrxRegisterVar(instance, name, type, 1);
    bool isReplaced = registered == nameTaken && OrxGetGlobal(instance, name, &former, sizeof former) == 0;
    if (registered && !isReplaced) return registered;
    void* value = static_cast<OrxObject*>(object);
    ORX_ERROR error = OrxCreateGlobalEx(instance, name, type, &value, flags);
    if (error && !isReplaced) OrxUnregisterVarFunc(instance, name);
    return error;
}
