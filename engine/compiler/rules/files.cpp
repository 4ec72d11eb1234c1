#include "compiler/rules/rule_actions.h"

// Open, Close, Seek, Lock, Width and Get.

void joinOpenMode(Parser& parser, const Operand& mode, const Operand& access, const Operand& locks) {
    uint16_t word = parser.recordIo.CheckOpenMode(uint16_t(mode.number | access.number | locks.number));
    parser.result.item = parser.operands.MakeIntegerArgument(int16_t(word));
}

void openFile(Parser& parser, const Operand& name, const Operand& mode, const Operand& file,
              const Operand& recordLength) {
    parser.builtins.CallBuiltinById(
        BuiltinId::Open, {name.Argument(), mode.Argument(), file.Argument(), recordLength.Argument()});
}

void closeNumber(Parser& parser, const Operand& file) {
    parser.builtins.CallBuiltinById(BuiltinId::Close, {parser.operands.MakeArgument(file)});
}

void seekFile(Parser& parser, const Operand& file, Operand& position) {
    parser.operands.MaterializeOperand(position);
    parser.builtins.CallBuiltinById(BuiltinId::SetSeek,
                                    {file.Argument(), parser.operands.MakeArgument(position)});
}

// The flags say whether to lock or unlock, and which ends of the range are given.
void lockFile(Parser& parser, const Operand& locks, const Operand& file, const Operand& first,
              const Operand& last) {
    constexpr int noStart = 1, noEnd = 2, lock = 4;
    SavedOperand *start = first.Argument(), *end = last.Argument();
    int flags = (locks.number ? lock : 0) | (start ? 0 : noStart) | (end ? 0 : noEnd);
    if (!start) start = parser.operands.MakeLongArgument(0);
    if (!end) end = parser.operands.MakeLongArgument(0);
    parser.builtins.CallBuiltinById(BuiltinId::FileLock, {parser.operands.MakeIntegerArgument(int16_t(flags)),
                                                          end, start, file.Argument()});
}

void setWidth(Parser& parser, const Operand& file, const Operand& width) {
    parser.builtins.CallBuiltinById(BuiltinId::Width, {width.Argument(), parser.operands.MakeArgument(file)});
}

// A constant's code is written already, but its value is still there.
void saveRecordNumber(Parser& parser, const Operand& value) {
    const ORX_VARIANT& number = value.constant;
    if (number.type == ORX_VT_LONG && number.asLong <= 0) parser.errors.RaiseError(Message::BadRecordNumber);
    parser.result.item = parser.operands.MakeArgument(value);
}
