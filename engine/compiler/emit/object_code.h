#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"

// New, TypeOf and Is.
class orxObjectCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    void NewObjectOperand(orxOperand& result, const char* className);
    void ApplyNewArguments(orxOperand& result, const orxOperand& newOperand, orxArgumentList* arguments);
    void TypeOfTest(orxOperand& result, orxOperand& operand, const char* className);
    void ObjectIsTest(orxOperand& result, orxOperand& left, orxOperand& right);

private:
    void FoldTest(orxOperand& result, orxOperand& operand, bool outcome);
    void PushObject(orxOperand& right, orxOperand& left);
};
