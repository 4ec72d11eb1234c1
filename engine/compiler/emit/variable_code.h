#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"
#include "core/symbols/record_member_symbol.h"
#include "core/symbols/symbol.h"

class orxVariableSymbol;

// Loads, addresses and stores of variables and parameters, with the locks of shared ones.
class orxVariableCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    // `member` is the offset of a record member inside the variable; {0, 0} for the variable itself.
    uint16_t EmitLoad(orxStorageKind storage, ORX_DATATYPE type, uint16_t offset, bool notNothing = false,
                      orxOffsetPair member = {});
    uint16_t EmitAddress(orxStorageKind storage, ORX_DATATYPE type, uint16_t offset,
                         bool temporaryObject = false, orxOffsetPair member = {});
    void EmitPop(ORX_DATATYPE type);
    void EmitStore(ORX_DATATYPE type);
    uint16_t EmitDeref(ORX_DATATYPE type, bool notNothing, orxOperand& operand);

    void SymbolOperand(orxOperand& result, orxSymbol& symbol);
    uint16_t EmitParamAccess(ORX_DATATYPE type, uint16_t frameOffset, uint32_t extraOffset,
                             orxOperand& operand);
    void PushSymbolAddress(const orxVariableSymbol& symbol, orxOffsetPair member = {});
    bool EmitByRefArgument(const orxVariableSymbol& symbol, ORX_DATATYPE wanted, orxOffsetPair member,
                           bool notNothing, orxOperand& operand);  // false when nothing was written
    void PushLocalAddress(ORX_DATATYPE type, uint16_t frameOffset);
    void PushLocalArgument(ORX_DATATYPE type, uint16_t frameOffset);
    void ReadFixedString(orxOperand& operand);  // becomes a String

    bool EmitLock(orxOperand& operand, uint8_t level);  // true: write UNLOCK behind the access
    bool EmitLockPair(orxOperand& first, orxOperand& second, uint8_t level);
    void EmitUnlock(bool locked);
    static uint8_t LockLevelOf(ORX_DATATYPE type);
    static uint8_t LockIdOf(const orxVariableSymbol& symbol);

private:
    void EmitVariableArgument(const orxVariableSymbol& symbol, ORX_DATATYPE type, orxOffsetPair member,
                              bool notNothing);
    void EmitParamArgument(const orxVariableSymbol& symbol, ORX_DATATYPE type, orxOffsetPair member,
                           bool notNothing, orxOperand& operand);
};
