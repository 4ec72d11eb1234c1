#pragma once

#include <algorithm>
#include <array>
#include <initializer_list>
#include <string_view>

#include "core/codes/calls.h"
#include "core/codes/keyword_ids.h"
#include "core/codes/types.h"
#include "core/orx.h"

enum class BuiltinId : uint16_t {
#define ORX_BUILTIN(id, identifier, ...) identifier = id,
#include "core/codes/builtin_rows.inc"
};

// Parameter types as the rows name them. Targets are variables that the routine writes to.
namespace builtinParameter {
inline constexpr ORX_DATATYPE Integer = ORX_DATATYPE_INTEGER | ORX_DATATYPE_BYVAL;
inline constexpr ORX_DATATYPE Long = ORX_DATATYPE_LONG | ORX_DATATYPE_BYVAL;
inline constexpr ORX_DATATYPE Single = ORX_DATATYPE_SINGLE | ORX_DATATYPE_BYVAL;
inline constexpr ORX_DATATYPE Double = ORX_DATATYPE_DOUBLE | ORX_DATATYPE_BYVAL;
inline constexpr ORX_DATATYPE Currency = ORX_DATATYPE_CURRENCY | ORX_DATATYPE_BYVAL;
inline constexpr ORX_DATATYPE IntegerTarget = ORX_DATATYPE_INTEGER;
inline constexpr ORX_DATATYPE LongTarget = ORX_DATATYPE_LONG;
inline constexpr ORX_DATATYPE SingleTarget = ORX_DATATYPE_SINGLE;
inline constexpr ORX_DATATYPE DoubleTarget = ORX_DATATYPE_DOUBLE;
inline constexpr ORX_DATATYPE CurrencyTarget = ORX_DATATYPE_CURRENCY;
inline constexpr ORX_DATATYPE String = ORX_DATATYPE_STRING;
inline constexpr ORX_DATATYPE Variant = ORX_DATATYPE_VARIANT;
inline constexpr ORX_DATATYPE Any = ORX_DATATYPE_ANY;
inline constexpr ORX_DATATYPE Dialog = ORX_DATATYPE(TypeCode::DialogDescriptor);
inline constexpr ORX_DATATYPE AnyArray = ORX_DATATYPE_ARRAY;
inline constexpr ORX_DATATYPE StringArray = ORX_DATATYPE_ARRAY | ORX_DATATYPE_STRING;
inline constexpr ORX_DATATYPE DoubleArray = ORX_DATATYPE_ARRAY | ORX_DATATYPE_DOUBLE;
inline constexpr ORX_DATATYPE OptionalInteger = ORX_DATATYPE_OPTIONAL | Integer;
inline constexpr ORX_DATATYPE OptionalDouble = ORX_DATATYPE_OPTIONAL | Double;
inline constexpr ORX_DATATYPE OptionalString = ORX_DATATYPE_OPTIONAL | String;
inline constexpr ORX_DATATYPE OptionalVariant = ORX_DATATYPE_OPTIONAL | Variant;
}  // namespace builtinParameter

// How a built-in routine's argument lies on the evaluation stack.
constexpr SlotCode builtinSlotCode(ORX_DATATYPE parameter) {
    switch (parameter & ~ORX_DATATYPE_OPTIONAL) {
        case builtinParameter::Integer: return SlotCode::Word;
        case builtinParameter::Single: return SlotCode::Single;
        case builtinParameter::Double: return SlotCode::Double;
        case builtinParameter::Currency: return SlotCode::Currency;
        case builtinParameter::Variant: return SlotCode::VariantByReference;
        case builtinParameter::DoubleTarget: return SlotCode::DoubleByReference;
        case builtinParameter::CurrencyTarget: return SlotCode::CurrencyByReference;
        default: return SlotCode::Cell;
    }
}

// builtin_rows.inc explains the columns.
enum class BuiltinWork : uint8_t { Reads, Computes, MayWait };

struct Builtin {
    static constexpr int mostParameters = 10;

    uint16_t id;
    const char* name;
    ORX_DATATYPE resultType;
    uint16_t keywordId;
    BuiltinWork work;
    const char* parameterNames;  // with blanks between them, without the context; empty when unnamed
    uint16_t parameterCount = 1;
    ORX_DATATYPE parameters[mostParameters] = {ORX_DATATYPE_CONTEXT};
    uint16_t argumentBytes = slotWidth(SlotCode::Cell);

    constexpr Builtin(uint16_t id, const char* name, TypeCode result, uint16_t keywordId, BuiltinWork work,
                      const char* parameterNames, std::initializer_list<ORX_DATATYPE> visibleParameters)
        : id(id),
          name(name),
          resultType(ORX_DATATYPE(result)),
          keywordId(keywordId),
          work(work),
          parameterNames(parameterNames) {
        for (ORX_DATATYPE parameter : visibleParameters) {
            parameters[parameterCount++] = parameter;
            argumentBytes += uint16_t(slotWidth(builtinSlotCode(parameter)));
        }
        std::string_view names = parameterNames;
        if (!names.empty() && std::ranges::count(names, ' ') + 2 != parameterCount)
            throw "the routine has to name all its parameters or none";  // the compiler shows this
    }
};

inline constexpr auto builtinTable = [] {
    using namespace builtinParameter;
    using namespace keywordId;
    return std::to_array<Builtin>({
#define ORX_BUILTIN(id, identifier, name, result, keywordId, work, parameterNames, ...) \
    {id, name, TypeCode::result, keywordId, BuiltinWork::work, parameterNames, {__VA_ARGS__}},
#include "core/codes/builtin_rows.inc"
    });
}();

inline constexpr uint16_t builtinCount = builtinTable.size();

static_assert(
    [] {
        for (uint16_t id = 0; id < builtinCount; id++)
            if (builtinTable[id].id != id) return false;
        return true;
    }(),
    "the ids in builtin_rows.inc count up from 0: a new routine stands last and takes the next one");

constexpr const Builtin& builtinRow(BuiltinId id) {
    return builtinTable[uint16_t(id)];
}
static_assert(builtinRow(BuiltinId::FV).argumentBytes == 44);

constexpr const char* builtinName(uint32_t id) {
    return id < builtinCount ? builtinTable[id].name : "Illegal Builtin";
}

// What the interpreter calls for a row. The arguments lie below `stackTop`, the context's cell highest, and
// the result's place below them. A String or Variant goes where the address in that place points, over
// whatever is there: compiled code clears it before the call. The caller removes the arguments and keeps a
// Variant result as a temporary of the statement.
struct BuiltinEntry {
    void (*call)(orxContext& context, uint8_t* stackTop);
    uint16_t argumentBytes;
    ORX_DATATYPE resultType;
};

constexpr uint32_t noBuiltin = UINT32_MAX;

// Indexed by id. Routines enter themselves when the library loads.
extern std::array<BuiltinEntry, builtinCount> builtinEntries;
