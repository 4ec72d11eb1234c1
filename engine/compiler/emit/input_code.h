#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

// Targets of Input, Input # and Line Input.
class InputCode : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    void CompileInputTarget(Operand& target, bool wholeLine);

private:
    bool EmitInputItem(ORX_DATATYPE type, bool wholeLine);
    void ReadThroughTemporary(Operand& target, ORX_DATATYPE type, bool wholeLine);
};
