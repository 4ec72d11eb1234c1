#pragma once

#include <string>

#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"
#include "core/values/operators.h"

// Code of the operators and conversion functions; operators of constants are computed here and now.
class OperatorCode : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    void BinaryOperator(const Operator& operation, Operand& result, Operand& left, Operand& right);
    void UnaryOperator(const Operator& operation, Operand& result, Operand& operand);
    void ToVariant(Operand& result, Operand& operand);
    void Concatenate(Operand& result, Operand& left, Operand& right);
    void AddOperator(Operand& result, Operand& left, Operand& right);
    // Select Case: the right side is brought to the type of the left.
    void CompareOperator(const Operator& operation, Operand& result, Operand& left, Operand& right);
    void LikeOperator(Operand& result, Operand& left, Operand& right);

    // Of a value that is no constant; false when there is no such conversion.
    bool EmitConversion(Operand& operand, ORX_VARTYPE from, ORX_VARTYPE to);

private:
    bool IsClassOperand(const Operand& operand);
    bool RefuseArrays(Operand& result, const Operand& left, const Operand& right);
    void CallMember(const char* member, Operand& result, Operand& object, Operand& argument);
    void CompleteNames(Operand& left, Operand& right);
    bool MayChange(const Operand& left, const Operand& right);
    int16_t GenBinary(const Operator& operation, Operand& result, Operand& left, Operand& right);
    int16_t GenUnary(const Operator& operation, Operand& result, Operand& operand);
    int16_t Fold(const Operator& operation, Operand& result, const Operand& left, const Operand* right);
    void EmitOperatorRow(const OperatorRow& row, Operand& result);
    void Report(int16_t error, const Operator& operation, Operand& result);
};
