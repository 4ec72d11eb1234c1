#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"

struct orxOperator;  // core/values/operators.h

// Code of the operators and conversion functions; operators of constants are computed here and now.
class orxOperatorCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    void BinaryOperator(const orxOperator& row, orxOperand& result, orxOperand& left, orxOperand& right);
    void UnaryOperator(const orxOperator& row, orxOperand& result, orxOperand& operand);
    void ToVariant(orxOperand& result, orxOperand& operand);
    void Concatenate(orxOperand& result, orxOperand& left, orxOperand& right);
    void AddOperator(orxOperand& result, orxOperand& left, orxOperand& right);
    // Select Case: the right side is brought to the type of the left.
    void CompareOperator(const orxOperator& row, orxOperand& result, orxOperand& left, orxOperand& right);
    void LikeOperator(orxOperand& result, orxOperand& left, orxOperand& right);
};
