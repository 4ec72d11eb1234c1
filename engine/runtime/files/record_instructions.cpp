/*
 * Takes the operands of Put # and Get # from the interpreter's stack and hands them to the
 * functions of record_io. The file number lies deepest, so each routine pops it last. One template
 * serves both directions, with the transfer function or stream class as its argument.
 */
#include "core/codes/types.h"
#include "core/threads/thread.h"
#include "interp/interpreter.h"
#include "interp/modules/data_types.h"
#include "interp/ops/routines.h"
#include "runtime/files/record_io.h"

// The instructions of Put # and Get #. Each takes the file number, the value's address, and the size of bytes
// or the flags of a String.

static orxContext& contextOf(Stack& stack) {
    return stack.interpreter.thread;
}

template <auto transfer>
static void transferBytes(Stack& stack) {
    // Size and address are popped in statements of their own, because C++ doesn't fix the order in
    // which arguments of a call are evaluated. Only one Pop may stand in the call.
    auto size = stack.Pop<uint16_t>();
    void* value = stack.PopAddress();
    transfer(contextOf(stack), size, value, stack.Pop<int16_t>());
}

template <auto transfer>
static void transferString(Stack& stack) {
    auto flags = stack.Pop<uint16_t>();
    auto& string = *stack.PopAddress<ORX_DESCR>();
    transfer(contextOf(stack), flags, string, stack.Pop<int16_t>());
}

template <auto transfer>
static void transferVariant(Stack& stack) {
    auto& variant = *stack.PopAddress<ORX_VARIANT>();
    transfer(contextOf(stack), variant, stack.Pop<int16_t>());
}

template <typename Stream>
static void getOrPutRecord(Stack& stack) {
    void* record = stack.PopAddress();
    Stream stream(contextOf(stack), stack.Pop<int16_t>());
    DataTypes types = typesOf(stack.interpreter.activation->code->module);
    // The record's type comes from Word() and not from a popped value. It is looked up among the
    // types of the module that is running, so the same word can mean another type elsewhere.
    const ModuleRecord& type = types.Record(makeType(TypeCode::Record, stack.Word()));
    transferRecord(types, type, record, stream);
}

template <auto end>
static void endTransfer(Stack& stack) {
    end(contextOf(stack), stack.Pop<int16_t>());
}

// The first number of each line equals the count of values that its routine pops.
static const Routines family{
    {Opcode::PUT_BYTES, 3, 0, transferBytes<putBytes>},
    {Opcode::PUT_STRING, 3, 0, transferString<putString>},
    {Opcode::PUT_VARIANT, 2, 0, transferVariant<putVariant>},
    {Opcode::PUT_RECORD, 2, 0, getOrPutRecord<RecordWriter>},
    {Opcode::PUT_TERM, 1, 0, endTransfer<putTerm>},
    {Opcode::GET_BYTES, 3, 0, transferBytes<getBytes>},
    {Opcode::GET_STRING, 3, 0, transferString<getString>},
    {Opcode::GET_VARIANT, 2, 0, transferVariant<getVariant>},
    {Opcode::GET_RECORD, 2, 0, getOrPutRecord<RecordReader>},
    {Opcode::GET_TERM, 1, 0, endTransfer<getTerm>},
};
