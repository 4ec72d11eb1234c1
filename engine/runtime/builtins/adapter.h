#pragma once

#include <initializer_list>
#include <string_view>
#include <type_traits>
#include <utility>

#include "core/codes/builtins.h"
#include "core/memory/cells.h"
#include "core/memory/layout.h"
#include "core/values/descriptor.h"
#include "runtime/builtins/arguments.h"

// Built-in routines are ordinary functions: `Result name(orxContext&, arguments...)`. The templates here make
// the code that takes their arguments from the evaluation stack and stores their result. Each file enters its
// own:
//
//     int32_t len(orxContext&, const ORX_DESCR& text) { return text.length; }
//
//     const BuiltinHandlers handlers{
//         builtinHandler<BuiltinId::Len, len>,
//     };
//
// int16_t, int32_t, float, double and ORX_CURRENCY stand for numbers, NumberTarget<T> for a number variable
// that the routine writes to, ORX_DESCR& for Strings, arrays and dialog records, ORX_VARIANT& for Variants,
// void* for Any. A text that is returned becomes a String or a Variant, whichever the routine returns.

// A number variable of the macro. It can stand at any address.
template <typename T>
class NumberTarget {
public:
    explicit NumberTarget(void* address) : address(address) {}
    void Store(T value) { writeAt<T>(address, value); }

private:
    void* address;
};

template <typename T>
struct BuiltinArgument;

template <typename T, ORX_DATATYPE type>
struct NumberArgument {
    static constexpr int width = roundToCells(sizeof(T));
    static constexpr bool Fits(ORX_DATATYPE parameter) { return parameter == (type | ORX_DATATYPE_BYVAL); }
    static T Read(const uint8_t* cell) { return readAt<T>(cell); }
};
template <typename T, ORX_DATATYPE type>
struct TargetArgument {
    static constexpr int width = cellSize;
    static constexpr bool Fits(ORX_DATATYPE parameter) { return parameter == type; }
    static NumberTarget<T> Read(const uint8_t* cell) { return NumberTarget<T>(readAddress(cell)); }
};
template <typename T>
struct ReferenceArgument {
    static constexpr int width = cellSize;
    static T& Read(const uint8_t* cell) { return *readAddress<T>(cell); }
};

template <>
struct BuiltinArgument<int16_t> : NumberArgument<int16_t, ORX_DATATYPE_INTEGER> {};
template <>
struct BuiltinArgument<int32_t> : NumberArgument<int32_t, ORX_DATATYPE_LONG> {};
template <>
struct BuiltinArgument<float> : NumberArgument<float, ORX_DATATYPE_SINGLE> {};
template <>
struct BuiltinArgument<double> : NumberArgument<double, ORX_DATATYPE_DOUBLE> {};
template <>
struct BuiltinArgument<ORX_CURRENCY> : NumberArgument<ORX_CURRENCY, ORX_DATATYPE_CURRENCY> {};

template <>
struct BuiltinArgument<NumberTarget<int16_t>> : TargetArgument<int16_t, ORX_DATATYPE_INTEGER> {};
template <>
struct BuiltinArgument<NumberTarget<int32_t>> : TargetArgument<int32_t, ORX_DATATYPE_LONG> {};
template <>
struct BuiltinArgument<NumberTarget<float>> : TargetArgument<float, ORX_DATATYPE_SINGLE> {};
template <>
struct BuiltinArgument<NumberTarget<double>> : TargetArgument<double, ORX_DATATYPE_DOUBLE> {};
template <>
struct BuiltinArgument<NumberTarget<ORX_CURRENCY>> : TargetArgument<ORX_CURRENCY, ORX_DATATYPE_CURRENCY> {};

template <>
struct BuiltinArgument<ORX_DESCR&> : ReferenceArgument<ORX_DESCR> {
    static constexpr bool Fits(ORX_DATATYPE parameter) {
        return parameter == ORX_DATATYPE_STRING || parameter == builtinParameter::Dialog ||
               parameter & ORX_DATATYPE_ARRAY;
    }
};
template <>
struct BuiltinArgument<const ORX_DESCR&> : BuiltinArgument<ORX_DESCR&> {};

template <>
struct BuiltinArgument<ORX_VARIANT&> : ReferenceArgument<ORX_VARIANT> {
    static constexpr bool Fits(ORX_DATATYPE parameter) { return parameter == ORX_DATATYPE_VARIANT; }
};
template <>
struct BuiltinArgument<const ORX_VARIANT&> : BuiltinArgument<ORX_VARIANT&> {};

template <>
struct BuiltinArgument<void*> {
    static constexpr int width = cellSize;
    static constexpr bool Fits(ORX_DATATYPE parameter) { return parameter == ORX_DATATYPE_ANY; }
    static void* Read(const uint8_t* cell) { return readAddress(cell); }
};

// The result's cells hold a number itself, or the address of any other result.
template <typename Result>
void storeBuiltinResult(uint8_t* placeEnd, const Result& result) {
    writeAt<Result>(placeEnd - roundToCells(sizeof result), result);
}
inline void storeBuiltinResult(uint8_t* placeEnd, const ORX_DESCR& result) {
    *readAddress<ORX_DESCR>(placeEnd - cellSize) = result;
}
inline void storeBuiltinResult(uint8_t* placeEnd, const ORX_VARIANT& result) {
    *readAddress<ORX_VARIANT>(placeEnd - cellSize) = result;
}

template <typename Result>
constexpr bool isText = std::is_convertible_v<const Result&, std::string_view>;

template <typename Result>
constexpr bool isBuiltinResult(ORX_DATATYPE type) {
    if constexpr (std::is_void_v<Result>)
        return type == ORX_DATATYPE_VOID;
    else if constexpr (isText<Result>)
        return type == ORX_DATATYPE_STRING || type == ORX_DATATYPE_VARIANT;
    else if constexpr (std::is_same_v<Result, ORX_DESCR>)
        return type == ORX_DATATYPE_STRING;
    else if constexpr (std::is_same_v<Result, ORX_VARIANT>)
        return type == ORX_DATATYPE_VARIANT;
    else
        return BuiltinArgument<Result>::Fits(type | ORX_DATATYPE_BYVAL);
}

template <auto handler, ORX_DATATYPE resultType>
struct BuiltinAdapter;

template <typename Result, typename... Arguments, Result (*handler)(orxContext&, Arguments...),
          ORX_DATATYPE resultType>
struct BuiltinAdapter<handler, resultType> {
    // How far below the stack's top each argument begins; the first one lies just below the context.
    static constexpr std::array<int, sizeof...(Arguments) + 1> depths = [] {
        std::array<int, sizeof...(Arguments) + 1> depths{cellSize};
        int index = 0;
        ((depths[index + 1] = depths[index] + BuiltinArgument<Arguments>::width, index++), ...);
        return depths;
    }();

    static constexpr bool Fits(const Builtin& row) {
        if (row.parameterCount != depths.size() || row.argumentBytes != depths.back()) return false;
        int index = 0;
        return isBuiltinResult<Result>(resultType) &&
               (... && BuiltinArgument<Arguments>::Fits(row.parameters[++index] & ~ORX_DATATYPE_OPTIONAL));
    }

    static void Call(orxContext& context, uint8_t* stackTop) {
        auto call = [&]<size_t... index>(std::index_sequence<index...>) {
            return handler(context, BuiltinArgument<Arguments>::Read(stackTop - depths[index + 1])...);
        };
        constexpr std::index_sequence_for<Arguments...> all;
        uint8_t* const placeEnd = stackTop - depths.back();
        if constexpr (std::is_void_v<Result>)
            call(all);
        else if constexpr (!isText<Result>)
            storeBuiltinResult(placeEnd, call(all));
        else if constexpr (resultType == ORX_DATATYPE_STRING)
            storeBuiltinResult(placeEnd, newStringDescr(context, call(all)));
        else
            storeBuiltinResult(placeEnd, stringVariant(call(all)));
    }
};

struct BuiltinHandler {
    BuiltinId id;
    void (*call)(orxContext& context, uint8_t* stackTop);
};

template <BuiltinId id, auto handler>
inline constexpr BuiltinHandler builtinHandler = [] {
    using Adapter = BuiltinAdapter<handler, builtinRow(id).resultType>;
    static_assert(Adapter::Fits(builtinRow(id)),
                  "the function's arguments or result differ from the routine's row in builtin_rows.inc");
    return BuiltinHandler{id, Adapter::Call};
}();

// Enters routines in the table when the library loads.
class BuiltinHandlers {
public:
    BuiltinHandlers(std::initializer_list<BuiltinHandler> handlers) {
        for (const BuiltinHandler& handler : handlers)
            builtinEntries[uint16_t(handler.id)].call = handler.call;
    }
};
