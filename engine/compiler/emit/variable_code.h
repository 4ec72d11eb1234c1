#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/base_types.h"
#include "compiler/emit/operand.h"
#include "core/symbols/record_member_symbol.h"
#include "core/symbols/variable_symbol.h"

// Loads, addresses and stores of variables and parameters, with the locks of shared ones.
class orxVariableCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    // Marks the variable used and gives it its storage, which it has not before its first use.
    void UseVariable(orxVariableSymbol& symbol);

    // `member` is the offset of a record member inside the variable; {0, 0} for the variable itself.
    uint16_t EmitLoad(orxStorageKind storage, ORX_DATATYPE type, uint16_t offset, bool notNothing = false,
                      orxOffsetPair member = {});
    uint16_t EmitAddress(orxStorageKind storage, ORX_DATATYPE type, uint16_t offset,
                         bool temporaryObject = false, orxOffsetPair member = {});
    void EmitPop(ORX_DATATYPE type);
    void EmitStore(ORX_DATATYPE type);
    uint16_t EmitDeref(ORX_DATATYPE type, bool notNothing, orxOperand& operand);

    void SymbolOperand(orxOperand& result, orxSymbol& symbol);
    // The value of a variable, parameter or result, or of a member of a record in it.
    void EmitSymbolValue(const orxVariableSymbol& symbol, ORX_DATATYPE type, bool notNothing,
                         orxOperand& operand, orxOffsetPair member = {});
    void PushSymbolAddress(const orxVariableSymbol& symbol, orxOffsetPair member = {});
    void PushLocalAddress(ORX_DATATYPE type, uint16_t frameOffset);
    void PushLocalArgument(ORX_DATATYPE type, uint16_t frameOffset);
    void ReadFixedString(orxOperand& operand);  // becomes a String

    bool EmitLock(orxOperand& operand, uint8_t level);  // true: write UNLOCK behind the access
    bool EmitLockPair(orxOperand& first, orxOperand& second, uint8_t level);
    void EmitUnlock(bool locked);
    static uint8_t LockLevelOf(ORX_DATATYPE type);
    static uint8_t LockIdOf(const orxVariableSymbol& symbol);

private:
    uint16_t EmitAccess(const orxAccessOpcodes& opcodes, orxStorageKind storage, uint16_t offset,
                        orxOffsetPair member);
    void EmitParameterValue(const orxVariableSymbol& symbol, ORX_DATATYPE type, bool notNothing,
                            orxOperand& operand, orxOffsetPair member);
};
