#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

enum class orxAssignmentMode { Plain = 0, Keyword = 1, RecordLSet = 4 };

// Statements that store into a name, or call it.
class orxAssignments : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    void CompileAssignment(orxOperand& target, orxSavedOperand* value, orxArgumentList* further,
                           orxAssignmentMode mode);
    int16_t EmitAssignment(orxOperand& target, orxSavedOperand* value, bool isSet, bool isRecord);

    int16_t CompileCallStatement(orxOperand& operand);
    // f (a), b: the parenthesis is the first argument. 0 when the call can be compiled.
    int16_t AttachParenthesisedArgument(orxOperand& operand, orxArgumentList* further);

    void CompileLSetRSet(orxOperand& target, orxOperand& value, uint16_t row);
    void CompileMidAssign(bool bytes, orxOperand& target, orxSavedOperand* start, orxSavedOperand* length,
                          orxOperand& value);

private:
    int16_t EmitCallStatement(orxOperand& operand, ORX_DATATYPE& resultType);
};
