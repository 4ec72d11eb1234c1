#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

// How one argument gets onto the stack: by value, by reference, through a temporary.
// Results are 0 or an error number that the call reports with the parameter's number.
class orxArgumentCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    int16_t PassArgument(orxSavedOperand& argument, bool mayBeLoaded);
    int16_t PassExtraArgument(orxSavedOperand& argument);
    int16_t PassByReference(orxSavedOperand& argument, bool loaded);
    uint16_t ReferenceToTemporary(orxOperand& operand);  // the temporary's slot
    void KeepArgumentCopy(orxSavedOperand& argument);

private:
    int16_t CheckByVal(orxSavedOperand& argument);
    int16_t PassByValue(orxSavedOperand& argument);
    int16_t PassVariantReference(orxSavedOperand& argument);
};
