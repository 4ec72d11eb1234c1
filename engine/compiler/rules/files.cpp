#include "compiler/rules/rule_actions.h"

// Open, Close, Seek, Lock, Width and Get.

void JoinOpenMode(orxParser& parser, const orxOperand& mode, const orxOperand& access,
                  const orxOperand& locks) {
    uint16_t word = parser.recordIo.CheckOpenMode(uint16_t(mode.number | access.number | locks.number));
    parser.result.item = parser.operands.MakeIntegerArgument(int16_t(word));
}

void OpenFile(orxParser& parser, const orxOperand& name, const orxOperand& mode, const orxOperand& file,
              const orxOperand& recordLength) {
    parser.builtins.CallBuiltinById(
        orxBuiltinId::Open, {name.Argument(), mode.Argument(), file.Argument(), recordLength.Argument()});
}

void CloseNumber(orxParser& parser, const orxOperand& file) {
    parser.builtins.CallBuiltinById(orxBuiltinId::Close, {parser.operands.MakeArgument(file)});
}

void SeekFile(orxParser& parser, const orxOperand& file, orxOperand& position) {
    parser.operands.MaterializeOperand(position);
    parser.builtins.CallBuiltinById(orxBuiltinId::SetSeek,
                                    {file.Argument(), parser.operands.MakeArgument(position)});
}

// The flags say whether to lock or unlock, and which ends of the range are given.
void LockFile(orxParser& parser, const orxOperand& locks, const orxOperand& file, const orxOperand& first,
              const orxOperand& last) {
    constexpr int noStart = 1, noEnd = 2, lock = 4;
    orxSavedOperand *start = first.Argument(), *end = last.Argument();
    int flags = (locks.number ? lock : 0) | (start ? 0 : noStart) | (end ? 0 : noEnd);
    if (!start) start = parser.operands.MakeLongArgument(0);
    if (!end) end = parser.operands.MakeLongArgument(0);
    parser.builtins.CallBuiltinById(
        orxBuiltinId::FileLock,
        {parser.operands.MakeIntegerArgument(int16_t(flags)), end, start, file.Argument()});
}

void SetWidth(orxParser& parser, const orxOperand& file, const orxOperand& width) {
    parser.builtins.CallBuiltinById(orxBuiltinId::Width,
                                    {width.Argument(), parser.operands.MakeArgument(file)});
}

// A constant's code is written already, but its value is still there.
void SaveRecordNumber(orxParser& parser, const orxOperand& value) {
    const ORX_VARIANT& number = value.constant;
    if (number.type == ORX_VT_LONG && number.asLong <= 0) parser.errors.RaiseError(Message::BadRecordNumber);
    parser.result.item = parser.operands.MakeArgument(value);
}
