#pragma once

#include <initializer_list>
#include <utility>

#include "core/codes/builtins.h"
#include "core/memory/cells.h"
#include "core/memory/layout.h"

// Built-in routines are ordinary functions: `Result Name(orxContext&, arguments...)`. The templates here make
// the code that takes their arguments from the evaluation stack and stores their result. Each file enters its
// own:
//
//     int32_t Len(orxContext&, const ORX_DESCR& text) { return text.length; }
//
//     const orxBuiltinHandlers handlers{
//         orxHandler<orxBuiltinId::Len, Len>,
//     };
//
// int16_t, int32_t, float, double and ORX_CURRENCY stand for numbers, orxTarget<T> for a number variable that
// the routine writes to, ORX_DESCR& for Strings, arrays and dialog records, ORX_VARIANT& for Variants, void*
// for Any.

// A number variable of the macro. It can stand at any address.
template <typename T>
class orxTarget {
public:
    explicit orxTarget(void* address) : address(address) {}
    void Store(T value) { orxWrite<T>(address, value); }

private:
    void* address;
};

template <typename T>
struct orxBuiltinArgument;

template <typename T, ORX_DATATYPE type>
struct orxNumberArgument {
    static constexpr int width = orxRoundToCells(sizeof(T));
    static constexpr bool Fits(ORX_DATATYPE parameter) { return parameter == (type | ORX_DATATYPE_BYVAL); }
    static T Read(const uint8_t* cell) { return orxRead<T>(cell); }
};
template <typename T, ORX_DATATYPE type>
struct orxTargetArgument {
    static constexpr int width = orxCellSize;
    static constexpr bool Fits(ORX_DATATYPE parameter) { return parameter == type; }
    static orxTarget<T> Read(const uint8_t* cell) { return orxTarget<T>(orxReadAddress(cell)); }
};
template <typename T>
struct orxReferenceArgument {
    static constexpr int width = orxCellSize;
    static T& Read(const uint8_t* cell) { return *orxReadAddress<T>(cell); }
};

template <>
struct orxBuiltinArgument<int16_t> : orxNumberArgument<int16_t, ORX_DATATYPE_INTEGER> {};
template <>
struct orxBuiltinArgument<int32_t> : orxNumberArgument<int32_t, ORX_DATATYPE_LONG> {};
template <>
struct orxBuiltinArgument<float> : orxNumberArgument<float, ORX_DATATYPE_SINGLE> {};
template <>
struct orxBuiltinArgument<double> : orxNumberArgument<double, ORX_DATATYPE_DOUBLE> {};
template <>
struct orxBuiltinArgument<ORX_CURRENCY> : orxNumberArgument<ORX_CURRENCY, ORX_DATATYPE_CURRENCY> {};

template <>
struct orxBuiltinArgument<orxTarget<int16_t>> : orxTargetArgument<int16_t, ORX_DATATYPE_INTEGER> {};
template <>
struct orxBuiltinArgument<orxTarget<int32_t>> : orxTargetArgument<int32_t, ORX_DATATYPE_LONG> {};
template <>
struct orxBuiltinArgument<orxTarget<float>> : orxTargetArgument<float, ORX_DATATYPE_SINGLE> {};
template <>
struct orxBuiltinArgument<orxTarget<double>> : orxTargetArgument<double, ORX_DATATYPE_DOUBLE> {};
template <>
struct orxBuiltinArgument<orxTarget<ORX_CURRENCY>> : orxTargetArgument<ORX_CURRENCY, ORX_DATATYPE_CURRENCY> {
};

template <>
struct orxBuiltinArgument<ORX_DESCR&> : orxReferenceArgument<ORX_DESCR> {
    static constexpr bool Fits(ORX_DATATYPE parameter) {
        return parameter == ORX_DATATYPE_STRING || parameter == orxBuiltinParameter::Dialog ||
               parameter & ORX_DATATYPE_ARRAY;
    }
};
template <>
struct orxBuiltinArgument<const ORX_DESCR&> : orxBuiltinArgument<ORX_DESCR&> {};

template <>
struct orxBuiltinArgument<ORX_VARIANT&> : orxReferenceArgument<ORX_VARIANT> {
    static constexpr bool Fits(ORX_DATATYPE parameter) { return parameter == ORX_DATATYPE_VARIANT; }
};
template <>
struct orxBuiltinArgument<const ORX_VARIANT&> : orxBuiltinArgument<ORX_VARIANT&> {};

template <>
struct orxBuiltinArgument<void*> {
    static constexpr int width = orxCellSize;
    static constexpr bool Fits(ORX_DATATYPE parameter) { return parameter == ORX_DATATYPE_ANY; }
    static void* Read(const uint8_t* cell) { return orxReadAddress(cell); }
};

// Numbers stand in the result's place itself, the others where the address in it points.
template <typename Result>
void orxStoreBuiltinResult(uint8_t* placeEnd, const Result& result) {
    orxWrite<Result>(placeEnd - orxRoundToCells(sizeof result), result);
}
inline void orxStoreBuiltinResult(uint8_t* placeEnd, const ORX_DESCR& result) {
    *orxReadAddress<ORX_DESCR>(placeEnd - orxCellSize) = result;
}
inline void orxStoreBuiltinResult(uint8_t* placeEnd, const ORX_VARIANT& result) {
    *orxReadAddress<ORX_VARIANT>(placeEnd - orxCellSize) = result;
}

template <typename Result>
constexpr bool orxIsBuiltinResult(ORX_DATATYPE type) {
    if constexpr (std::is_void_v<Result>)
        return type == ORX_DATATYPE_VOID;
    else if constexpr (std::is_same_v<Result, ORX_DESCR>)
        return type == ORX_DATATYPE_STRING;
    else if constexpr (std::is_same_v<Result, ORX_VARIANT>)
        return type == ORX_DATATYPE_VARIANT;
    else
        return orxBuiltinArgument<Result>::Fits(type | ORX_DATATYPE_BYVAL);
}

// Tells which routine an exception leaves. Costs nothing while none does.
class orxBuiltinCall {
public:
    explicit orxBuiltinCall(orxBuiltinId routine) : id(routine) {}
    ~orxBuiltinCall() {
        if (!hasEnded) [[unlikely]]
            orxNoteFailedBuiltin(uint32_t(id));
    }
    void End() { hasEnded = true; }

private:
    orxBuiltinId id;
    bool hasEnded = false;
};

template <auto handler>
struct orxBuiltinAdapter;

template <typename Result, typename... Arguments, Result (*handler)(orxContext&, Arguments...)>
struct orxBuiltinAdapter<handler> {
    // How far below the stack's top each argument begins; the first one lies just below the context.
    static constexpr std::array<int, sizeof...(Arguments) + 1> depths = [] {
        std::array<int, sizeof...(Arguments) + 1> depths{orxCellSize};
        int index = 0;
        ((depths[index + 1] = depths[index] + orxBuiltinArgument<Arguments>::width, index++), ...);
        return depths;
    }();

    static constexpr bool Fits(const orxBuiltin& row) {
        if (row.parameterCount != depths.size() || row.argumentBytes != depths.back()) return false;
        int index = 0;
        return orxIsBuiltinResult<Result>(row.resultType) &&
               (... && orxBuiltinArgument<Arguments>::Fits(row.parameters[++index] & ~ORX_DATATYPE_OPTIONAL));
    }

    template <orxBuiltinId id>
    static void Call(orxContext& context, uint8_t* stackTop) {
        orxBuiltinCall call(id);
        [&]<size_t... index>(std::index_sequence<index...>) {
            if constexpr (std::is_void_v<Result>)
                handler(context, orxBuiltinArgument<Arguments>::Read(stackTop - depths[index + 1])...);
            else
                orxStoreBuiltinResult(
                    stackTop - depths.back(),
                    handler(context, orxBuiltinArgument<Arguments>::Read(stackTop - depths[index + 1])...));
        }
        (std::index_sequence_for<Arguments...>{});
        call.End();
    }
};

struct orxBuiltinHandler {
    orxBuiltinId id;
    void (*call)(orxContext& context, uint8_t* stackTop);
};

template <orxBuiltinId id, auto handler>
inline constexpr orxBuiltinHandler orxHandler = [] {
    static_assert(orxBuiltinAdapter<handler>::Fits(orxBuiltinRow(id)),
                  "the function's arguments or result differ from the routine's row in builtin_rows.inc");
    return orxBuiltinHandler{id, orxBuiltinAdapter<handler>::template Call<id>};
}();

// Enters routines in the table when the library loads.
class orxBuiltinHandlers {
public:
    orxBuiltinHandlers(std::initializer_list<orxBuiltinHandler> handlers) {
        for (const orxBuiltinHandler& handler : handlers)
            orxBuiltinEntries[uint16_t(handler.id)].call = handler.call;
    }
};
