/*
 * Declares the compiler part that emits code for record input and output, for Erase, and for
 * checking the mode word of Open. Put and Get take the same operands, and the private steps
 * receive an Opcodes set as a parameter.
 */
#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

class TypeDescriptor;

// The mode word of Open: a mode, the access and the locks.
enum OpenMode : uint16_t {
    // The modes 1 to 5 exclude one another, while the two access bits can be added: 0x34 is
    // openBinary with reads and writes. The locks are numbers, not flags: 0x300 contains the bits
    // of both 0x100 and 0x200.
    openInput = 1,
    openOutput = 2,
    openAppend = 3,
    openBinary = 4,
    openRandom = 5,
    openReads = 0x10,
    openWrites = 0x20,
    openShared = 0x100,
    openLocksReading = 0x200,
    openLocksWriting = 0x300,
    openLocksAll = 0x400,
};

// Put # and Get #, Erase, and the mode word of Open.
class RecordIoCode : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    void EmitPut(Operand& fileNumber, SavedOperand* recordNumber, Operand& value);
    void EmitGet(Operand& fileNumber, SavedOperand* recordNumber, Operand& target);
    void EmitErase(Operand& array);
    uint16_t CheckOpenMode(uint16_t mode);

private:
    struct Opcodes;
    void EmitRecordIo(const Opcodes& opcodes, Operand& fileNumber, SavedOperand* recordNumber, Operand& item);
    bool BindGetTarget(Operand& target);
    void GetThroughTemporary(const Opcodes& opcodes, Operand& target);
    void EmitSeek(SavedOperand* recordNumber);
    bool CanTransfer(const TypeDescriptor& record);
    void EmitTransfer(const Opcodes& opcodes, ORX_DATATYPE type, Operand& item);
    void TransferRecord(const Opcodes& opcodes, Operand& item);
};
