/*
 * Finds calls that could change a variable between the reading of an operand and its use. Written
 * code is searched instruction by instruction, while names that have no code yet are searched
 * through their parts and arguments. mayChangeText applies this to Strings, and markBehindCalls to
 * argument lists.
 */
#include "compiler/emit/procedure_calls.h"

#include "core/codes/builtins.h"
#include "core/codes/opcodes.h"
#include "core/memory/cells.h"
#include "core/symbols/procedure_descriptor.h"

namespace {

bool mayWait(uint32_t builtin) {
    // A number beyond the table counts as a call, the cautious answer.
    return builtin >= builtinCount || builtinTable[builtin].work == BuiltinWork::MayWait;
}

bool isCall(const uint8_t* instruction) {
    using enum Opcode;
    switch (Opcode(readAt<uint16_t>(instruction))) {
        case CALL:
        case CALLX:
        case CALLXM:
        case INVOKE:
        case INVOKE_FS:
        case INVOKE_NOARGS:
        case INVOKE_NOARGS_FS:
        case RUN_IMPLICIT:
        case DYNBIND_GET:
        case DYNBIND_GETREF:
        case DYNBIND_GETNODEFMEM:
        case DYNBIND_CALL: return true;
        case BUILTIN: return mayWait(readAt<uint16_t>(instruction + 2));
        default: return false;
    }
}

template <class Test>
bool hasInstruction(WrittenCode code, Test&& test) {
    // Steps by whole instructions, so operand bytes aren't taken for opcodes; the code must begin
    // at an instruction.
    for (size_t at = 0; at < code.size();
         at += instructionLength(code.data() + at, uint32_t(code.size() - at)))
        if (test(code.data() + at)) return true;
    return false;
}

bool callsProcedures(const NamePart* name) {
    for (; name; name = name->next) {
        // What a late-bound part will run isn't known here, so it counts as a call.
        if (name->flags & partLateBound) return true;
        const ProcDescriptor* called = name->member;
        bool isBuiltin = called && called->convention == int32_t(CallingConvention::Builtin);
        if (called && (!isBuiltin || mayWait(uint32_t(called->memberId)))) return true;
        // A call may also hide in an argument, as in a(f(1)).
        for (const ArgumentList* cell = name->arguments; cell; cell = cell->next)
            if (cell->item && callsProcedures(*cell->item)) return true;
    }
    return false;
}

}  // namespace

bool callsProcedures(const SavedOperand& argument) {
    return hasInstruction({argument.code.bytes, argument.code.length}, isCall) ||
           (argument.operand.Is(operandName) && callsProcedures(argument.operand.path));
}

bool mayChangeText(WrittenCode string, WrittenCode behind) {
    if (!hasInstruction(behind, isCall)) return false;
    // Other procedures reach a local String only through its address.
    bool isLocal = string.size() == opcodeLength(Opcode::PUSHA_LOC_DESCR) &&
                   readAt<uint16_t>(string.data()) == uint16_t(Opcode::PUSHA_LOC_DESCR);
    // A local String is at risk only if the same push, opcode and slot alike, occurs again behind
    // it: in s & f(s) it does, in s & f(1) it doesn't.
    return !isLocal || hasInstruction(behind, [string](const uint8_t* instruction) {
        return std::equal(string.begin(), string.end(), instruction);
    });
}

bool markBehindCalls(ArgumentList* arguments) {
    if (!arguments) return false;
    // The rest of the list comes first, as it is computed first. In f(a, g(), b) neither b nor g()
    // is marked, but a is.
    bool standsBehindCall = markBehindCalls(arguments->next);
    if (!arguments->item) return standsBehindCall;
    if (standsBehindCall) arguments->item->flags |= argumentBehindCall;
    return standsBehindCall || callsProcedures(*arguments->item);
}
