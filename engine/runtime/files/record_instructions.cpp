#include "core/codes/types.h"
#include "core/threads/thread.h"
#include "interp/interpreter.h"
#include "interp/modules/data_types.h"
#include "interp/ops/routines.h"
#include "runtime/files/record_io.h"

// The instructions of Put # and Get #. Each takes the file number, the value's address, and the size of bytes
// or the flags of a String.

static orxContext& contextOf(orxStack& stack) {
    return stack.interpreter.thread;
}

template <auto transfer>
static void transferBytes(orxStack& stack) {
    auto size = stack.Pop<uint16_t>();
    void* value = stack.PopAddress();
    transfer(contextOf(stack), size, value, stack.Pop<int16_t>());
}

template <auto transfer>
static void transferString(orxStack& stack) {
    auto flags = stack.Pop<uint16_t>();
    auto& string = *stack.PopAddress<ORX_DESCR>();
    transfer(contextOf(stack), flags, string, stack.Pop<int16_t>());
}

template <auto transfer>
static void transferVariant(orxStack& stack) {
    auto& variant = *stack.PopAddress<ORX_VARIANT>();
    transfer(contextOf(stack), variant, stack.Pop<int16_t>());
}

template <typename Stream>
static void transferRecord(orxStack& stack) {
    void* record = stack.PopAddress();
    Stream stream(contextOf(stack), stack.Pop<int16_t>());
    orxDataTypes types = orxTypesOf(stack.interpreter.activation->code->module);
    const orxModuleRecord& type = types.Record(orxMakeType(orxTypeCode::Record, stack.Word()));
    orxTransferRecord(types, type, record, stream);
}

template <auto end>
static void endTransfer(orxStack& stack) {
    end(contextOf(stack), stack.Pop<int16_t>());
}

static const orxRoutines family{
    {orxOpcode::PUT_BYTES, 3, 0, transferBytes<orxPutBytes>},
    {orxOpcode::PUT_STRING, 3, 0, transferString<orxPutString>},
    {orxOpcode::PUT_VARIANT, 2, 0, transferVariant<orxPutVariant>},
    {orxOpcode::PUT_RECORD, 2, 0, transferRecord<orxRecordWriter>},
    {orxOpcode::PUT_TERM, 1, 0, endTransfer<orxPutTerm>},
    {orxOpcode::GET_BYTES, 3, 0, transferBytes<orxGetBytes>},
    {orxOpcode::GET_STRING, 3, 0, transferString<orxGetString>},
    {orxOpcode::GET_VARIANT, 2, 0, transferVariant<orxGetVariant>},
    {orxOpcode::GET_RECORD, 2, 0, transferRecord<orxRecordReader>},
    {orxOpcode::GET_TERM, 1, 0, endTransfer<orxGetTerm>},
};
