#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/access_chain.h"

enum class orxAssignmentMode { Plain, Keyword, RecordLSet };

// Statements that store into a name, or call it.
class orxAssignments : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    void CompileAssignment(orxOperand& target, orxSavedOperand* value, orxArgumentList* further,
                           orxAssignmentMode mode);
    bool BindTarget(orxOperand& target, ORX_DATATYPE valueType);  // false after a reported error
    int16_t EmitAssignment(orxOperand& target, orxSavedOperand& value, bool isSet,
                           orxAssignmentMode mode = orxAssignmentMode::Plain);

    int16_t CompileCallStatement(orxOperand& operand);
    // f (a), b: the parenthesis is the first argument. False when the call can't be compiled.
    bool AttachParenthesisedArgument(orxOperand& operand, orxArgumentList* further);

private:
    bool CompileAssignmentOperator(orxOperand& target, orxSavedOperand& value);
    void CompileComparisonCall(orxOperand& target, orxSavedOperand& value, orxArgumentList* further);
    bool CheckRecordLSet(const orxOperand& target, const orxSavedOperand& value);
    ORX_DATATYPE SmallerRecord(ORX_DATATYPE one, ORX_DATATYPE other) const;
    bool CheckStore(const orxAccessChain& chain, bool isSet);
    int16_t StoreInto(orxAccessChain& chain, orxOperand& target, orxSavedOperand& value, bool isSet);
    void CallConstructor(orxNamePart* target, orxArgumentList* arguments);
    int16_t EmitCallStatement(orxOperand& operand, ORX_DATATYPE& resultType);
    orxSavedOperand* ParenthesisedValue(orxSavedOperand& argument);
};
