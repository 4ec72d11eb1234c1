#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

class orxTypeDescriptor;

// The mode word of Open: a mode, the access and the locks.
enum orxOpenMode : uint16_t {
    orxOpenInput = 1,
    orxOpenOutput = 2,
    orxOpenAppend = 3,
    orxOpenBinary = 4,
    orxOpenRandom = 5,
    orxOpenReads = 0x10,
    orxOpenWrites = 0x20,
    orxOpenShared = 0x100,
    orxOpenLocksReading = 0x200,
    orxOpenLocksWriting = 0x300,
    orxOpenLocksAll = 0x400,
};

// Put # and Get #, Erase, and the mode word of Open.
class orxRecordIoCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    void EmitPut(orxOperand& fileNumber, orxSavedOperand* recordNumber, orxOperand& value);
    void EmitGet(orxOperand& fileNumber, orxSavedOperand* recordNumber, orxOperand& target);
    void EmitErase(orxOperand& array);
    uint16_t CheckOpenMode(uint16_t mode);

private:
    struct Opcodes;
    void EmitRecordIo(const Opcodes& opcodes, orxOperand& fileNumber, orxSavedOperand* recordNumber,
                      orxOperand& item);
    bool BindGetTarget(orxOperand& target);
    void GetThroughTemporary(const Opcodes& opcodes, orxOperand& target);
    void EmitSeek(orxSavedOperand* recordNumber);
    bool CanTransfer(const orxTypeDescriptor& record);
    void EmitTransfer(const Opcodes& opcodes, ORX_DATATYPE type, orxOperand& item);
    void TransferRecord(const Opcodes& opcodes, orxOperand& item);
};
