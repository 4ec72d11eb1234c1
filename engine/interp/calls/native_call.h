#pragma once

#include <vector>

#include "core/codes/calls.h"
#include "core/orx.h"
#include "interp/code/instruction.h"

class Interpreter;
class Module;
struct ProcDescriptor;

// A call of a routine outside of BASIC, resolved when the procedure is prepared.
struct NativeCall {
    ReferenceKind kind{};
    ORX_ENTRY entry = nullptr;                  // the adapter, or the library's function
    const ProcDescriptor* prototype = nullptr;  // null for a library's function
    ORX_DATATYPE resultType = 0;                // with the instance's class handle
    bool takesObject = false;                   // it is the first argument
    bool takesVariants = false;                 // by value
    bool returnsError = false;                  // a result other than 0
    uint16_t resultCell = 0;  // distance from the stack top to the argument that receives the result; 0: none
    int32_t convention = 0;
    uint16_t argumentBytes = 0;
    std::vector<uint8_t> slotCodes;          // the first argument first
    const uint8_t* lockSelectors = nullptr;  // of the variables that arguments refer to
};

// `item` is the call's entry in the module's size vectors, or null without arguments. Throws if the routine
// can't be called.
NativeCall findNativeCall(orxInstance& instance, const Module& module, uint16_t reference,
                          const uint8_t* item, uint32_t itemSize);

// They return the next instruction.
const Instruction* callNative(Interpreter& interpreter, const NativeCall& call, uint8_t* stackTop,
                              const Instruction* instruction);
// A built-in routine with references to variables that threads may share.
const Instruction* callLockedBuiltin(Interpreter& interpreter, uint8_t* stackTop,
                                     const Instruction* instruction);
