#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/base_types.h"
#include "compiler/emit/operand.h"
#include "core/symbols/record_member_symbol.h"
#include "core/symbols/variable_symbol.h"

// Loads, addresses and stores of variables and parameters, with the locks of shared ones.
class VariableCode : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    // Marks the variable used and gives it its storage, which it has not before its first use.
    void UseVariable(VariableSymbol& symbol);

    // `member` is the offset of a record member inside the variable; {0, 0} for the variable itself.
    uint16_t EmitLoad(StorageKind storage, ORX_DATATYPE type, uint16_t offset, bool notNothing = false,
                      OffsetPair member = {});
    uint16_t EmitAddress(StorageKind storage, ORX_DATATYPE type, uint16_t offset,
                         bool temporaryObject = false, OffsetPair member = {});
    void EmitPop(ORX_DATATYPE type);
    void EmitStore(ORX_DATATYPE type);
    uint16_t EmitDeref(ORX_DATATYPE type, bool notNothing, Operand& operand);

    void SymbolOperand(Operand& result, Symbol& symbol);
    // The value of a variable, parameter or result, or of a member of a record in it.
    void EmitSymbolValue(const VariableSymbol& symbol, ORX_DATATYPE type, bool notNothing, Operand& operand,
                         OffsetPair member = {});
    void PushSymbolAddress(const VariableSymbol& symbol, OffsetPair member = {});
    void PushLocalAddress(ORX_DATATYPE type, uint16_t frameOffset);
    void PushLocalArgument(ORX_DATATYPE type, uint16_t frameOffset);
    void ReadFixedString(Operand& operand);  // becomes a String

    bool EmitLock(Operand& operand, uint8_t level);  // true: write UNLOCK behind the access
    bool EmitLockPair(Operand& first, Operand& second, uint8_t level);
    void EmitUnlock(bool locked);
    static uint8_t LockLevelOf(ORX_DATATYPE type);
    static uint8_t LockIdOf(const VariableSymbol& symbol);

private:
    uint16_t EmitAccess(const AccessOpcodes& opcodes, StorageKind storage, uint16_t offset,
                        OffsetPair member);
    void EmitParameterValue(const VariableSymbol& symbol, ORX_DATATYPE type, bool notNothing,
                            Operand& operand, OffsetPair member);
};
