#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

// Targets of Input, Input # and Line Input.
class orxInputCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    int16_t CompileInputTarget(orxOperand& target, bool wholeLine);

private:
    void EmitInputItem(ORX_DATATYPE type, bool wholeLine);
    uint16_t InputTemporary(ORX_DATATYPE type);
};
