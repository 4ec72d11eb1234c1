#pragma once

#include <cstdint>

// What an instruction of prepared code does; operation_table.inc tells each one's operands.
enum class Operation : uint16_t {
#define ORX_NAME(name) name,
#include "interp/code/operation_table.inc"
};

// Of an instruction that only has data of the one before it.
inline constexpr Operation noOperation{0xffff};

// What stands in an instruction for its operation.
int32_t handlerOf(Operation operation);
// What stands in a statement's instruction that has the operation behind it.
int32_t statementHandlerOf(Operation next);
