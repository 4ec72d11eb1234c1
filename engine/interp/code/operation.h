#pragma once

#include <cstdint>

// What an instruction of prepared code does; operation_table.inc tells each one's operands.
enum class orxOperation : uint16_t {
#define ORX_BINARY(name, function, type) name, name##_K,
#define ORX_COMPARE(name, opposite, function, type) name, name##_K, name##_JUMP, name##_JUMP_K,
#define ORX_UNARY(name, function, from, to) name,
#define ORX_LOAD(name, place, type) name,
#define ORX_STORE(name, place, type) name,
#define ORX_ELEMENT(name, place) name, name##_L,
#define ORX_LOAD_ELEMENT(name, place, type) name, name##_L,
#define ORX_STORE_ELEMENT(name, place, type) name, name##_L, name##_K, name##_L_K,
#define ORX_VARIANT(name, operation) name, name##_K, name##_TO, name##_TO_K,
#define ORX_VARIANT_COMPARE(name, operation) \
    name, name##_K, name##_TO, name##_TO_K, name##_UNLESS, name##_UNLESS_K,
#define ORX_FROM_VARIANT(name, type, variantType) name,
#define ORX_TAG(name, type) name,
#define ORX_FOR(name, type) name,
#define ORX_OPERATION(name) name,
#include "interp/code/operation_table.inc"
};

// What stands in an instruction for its operation.
int32_t orxHandlerOf(orxOperation operation);
// What stands in a statement's instruction that has the operation behind it.
int32_t orxStatementHandlerOf(orxOperation next);
