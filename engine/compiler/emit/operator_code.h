#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"
#include "core/values/operators.h"

// Code of the operators and conversion functions; operators of constants are computed here and now.
class orxOperatorCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    void BinaryOperator(const orxOperator& operation, orxOperand& result, orxOperand& left,
                        orxOperand& right);
    void UnaryOperator(const orxOperator& operation, orxOperand& result, orxOperand& operand);
    void ToVariant(orxOperand& result, orxOperand& operand);
    void Concatenate(orxOperand& result, orxOperand& left, orxOperand& right);
    void AddOperator(orxOperand& result, orxOperand& left, orxOperand& right);
    // Select Case: the right side is brought to the type of the left.
    void CompareOperator(const orxOperator& operation, orxOperand& result, orxOperand& left,
                         orxOperand& right);
    void LikeOperator(orxOperand& result, orxOperand& left, orxOperand& right);

    // Of a value that is no constant; false when there is no such conversion.
    bool EmitConversion(orxOperand& operand, ORX_VARTYPE from, ORX_VARTYPE to);

private:
    bool IsClassOperand(const orxOperand& operand);
    bool RefuseArrays(orxOperand& result, const orxOperand& left, const orxOperand& right);
    void CallMember(const char* member, orxOperand& result, orxOperand& object, orxOperand& argument);
    void CompleteNames(orxOperand& left, orxOperand& right);
    int16_t GenBinary(const orxOperator& operation, orxOperand& result, orxOperand& left, orxOperand& right);
    int16_t GenUnary(const orxOperator& operation, orxOperand& result, orxOperand& operand);
    int16_t Fold(const orxOperator& operation, orxOperand& result, const orxOperand& left,
                 const orxOperand* right);
    void EmitOperatorRow(const orxOperatorRow& row, orxOperand& result);
    void Report(int16_t error, const orxOperator& operation, orxOperand& result);
};
