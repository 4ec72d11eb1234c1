#pragma once

#include <optional>

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

// How one argument gets onto the stack: by value, by reference, through a temporary.
// Results are 0 or an error number that the call reports with the parameter's number.
class ArgumentCode : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    int16_t PassArgument(SavedOperand& argument);
    int16_t PassExtraArgument(SavedOperand& argument);

    // The steps of both, for a value whose code is written.
    int16_t CheckByVal(SavedOperand& argument);
    int16_t PassByValue(SavedOperand& argument);
    int16_t PassByReference(SavedOperand& argument);
    std::optional<uint16_t> ReferenceToTemporary(Operand& operand);  // the temporary's slot
    void KeepText(Operand& operand);
    int16_t KeepArgumentCopy(SavedOperand& argument);
    static uint8_t ReferenceSlotCode(ORX_DATATYPE type);

private:
    int16_t ReplaceMissing(SavedOperand& argument);
    int16_t PassExpression(SavedOperand& argument);
    int16_t PassVariantReference(SavedOperand& argument);
    bool CanConvert(ORX_DATATYPE given, ORX_DATATYPE wanted) const;
    uint8_t ValueSlotCode(ORX_DATATYPE type);
};
