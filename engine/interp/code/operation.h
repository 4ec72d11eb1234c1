#pragma once

#include <cstdint>

// What an instruction of prepared code does; operation_table.inc tells each one's operands.
enum class Operation : uint16_t {
#define ORX_NAME(name) name,
#include "interp/code/operation_table.inc"
};

// What stands in an instruction for its operation.
int32_t handlerOf(Operation operation);
// What stands in a statement's instruction that has the operation behind it.
int32_t statementHandlerOf(Operation next);
