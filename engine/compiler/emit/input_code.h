#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

// Targets of Input, Input # and Line Input.
class orxInputCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    void CompileInputTarget(orxOperand& target, bool wholeLine);

private:
    bool EmitInputItem(ORX_DATATYPE type, bool wholeLine);
    void ReadThroughTemporary(orxOperand& target, ORX_DATATYPE type, bool wholeLine);
};
