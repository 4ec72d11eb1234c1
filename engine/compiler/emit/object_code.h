#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"

// New, TypeOf and Is.
class ObjectCode : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    void NewObjectOperand(Operand& result, const char* className);
    void ApplyNewArguments(Operand& result, const Operand& newOperand, ArgumentList* arguments);
    void TypeOfTest(Operand& result, Operand& operand, const char* className);
    void ObjectIsTest(Operand& result, Operand& left, Operand& right);

private:
    void FoldTest(Operand& result, Operand& operand, bool outcome);
    void PushObject(Operand& right, Operand& left);
};
