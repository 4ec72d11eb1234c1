#pragma once

#include <optional>

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

// How one argument gets onto the stack: by value, by reference, through a temporary.
// Results are 0 or an error number that the call reports with the parameter's number.
class orxArgumentCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    int16_t PassArgument(orxSavedOperand& argument);
    int16_t PassExtraArgument(orxSavedOperand& argument);

    // The steps of both, for a value whose code is written.
    int16_t CheckByVal(orxSavedOperand& argument);
    int16_t PassByValue(orxSavedOperand& argument);
    int16_t PassByReference(orxSavedOperand& argument);
    std::optional<uint16_t> ReferenceToTemporary(orxOperand& operand);  // the temporary's slot
    void KeepText(orxOperand& operand);
    int16_t KeepArgumentCopy(orxSavedOperand& argument);
    static uint8_t ReferenceSlotCode(ORX_DATATYPE type);

private:
    int16_t ReplaceMissing(orxSavedOperand& argument);
    int16_t PassExpression(orxSavedOperand& argument);
    int16_t PassVariantReference(orxSavedOperand& argument);
    bool CanConvert(ORX_DATATYPE given, ORX_DATATYPE wanted) const;
    uint8_t ValueSlotCode(ORX_DATATYPE type);
};
