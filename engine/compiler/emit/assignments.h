#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/access_chain.h"

enum class AssignmentMode { Plain, Keyword, RecordLSet };

// Statements that store into a name, or call it.
class Assignments : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    void CompileAssignment(Operand& target, SavedOperand* value, ArgumentList* further, AssignmentMode mode);
    bool BindTarget(Operand& target, ORX_DATATYPE valueType);  // false after a reported error
    int16_t EmitAssignment(Operand& target, SavedOperand& value, bool isSet,
                           AssignmentMode mode = AssignmentMode::Plain);

    int16_t CompileCallStatement(Operand& operand);
    // f (a), b: the parenthesis is the first argument. False when the call can't be compiled.
    bool AttachParenthesisedArgument(Operand& operand, ArgumentList* further);

private:
    bool CompileAssignmentOperator(Operand& target, SavedOperand& value);
    void CompileComparisonCall(Operand& target, SavedOperand& value, ArgumentList* further);
    bool CheckRecordLSet(const Operand& target, const SavedOperand& value);
    ORX_DATATYPE SmallerRecord(ORX_DATATYPE one, ORX_DATATYPE other) const;
    bool CheckStore(const AccessChain& chain, bool isSet);
    int16_t StoreInto(AccessChain& chain, Operand& target, SavedOperand& value, bool isSet);
    void CallConstructor(NamePart* target, ArgumentList* arguments);
    int16_t EmitCallStatement(Operand& operand, ORX_DATATYPE& resultType);
    SavedOperand* ParenthesisedValue(SavedOperand& argument);
};
