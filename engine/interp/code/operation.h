#pragma once

#include <cstdint>

// The operations of prepared code. operation_table.inc describes their operands.
enum class Operation : uint16_t {
#define ORX_NAME(name) name,
#include "interp/code/operation_table.inc"
};

// For an instruction with further data of the previous one.
inline constexpr Operation noOperation{0xffff};

// What stands in an instruction for its operation.
int32_t handlerOf(Operation operation);
// What stands in a statement's instruction that has the operation behind it.
int32_t statementHandlerOf(Operation next);
