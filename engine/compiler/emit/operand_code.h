#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "core/codes/opcodes.h"
#include "core/codes/types.h"

// Makes operands, writes their code and converts them.
class orxOperandCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;
    ~orxOperandCode() { ReleaseConstants(); }

    void MakeNullOperand(orxOperand& operand);
    void MakeNothingOperand(orxOperand& operand);
    void MakeIntegerOperand(orxOperand& operand, int16_t value);
    void MakeLongOperand(orxOperand& operand, int32_t value);
    void MakeStringOperand(orxOperand& operand, std::string_view text);
    void MakeErrorOperand(orxOperand& operand);  // the Long constant 0, left by whatever failed
    void ErrorOperand(orxOperand& operand);      // a pushed Integer 1 in place of an unknown name

    // Strings of constants live until the procedure ends; operands don't own them.
    void HoldConstant(const ORX_VARIANT& constant);
    void ReleaseConstants();

    void MaterializeOperand(orxOperand& operand);  // writes the code of a constant or a name
    uint16_t EmitInteger(int16_t value);
    uint16_t EmitStringConstant(std::string_view text);

    // Takes an operand's code out of the buffer; nothing for a constant or a name.
    orxCodeFragment CutCode(const orxOperand& operand);
    void PasteCode(const orxCodeFragment& fragment, orxOperand& operand);
    void EmitSaved(orxSavedOperand& saved);
    void EmitSaved(orxSavedOperand& saved, ORX_DATATYPE type);  // a constant is converted before it's written
    orxSavedOperand* MakeArgument(const orxOperand& operand);   // cuts its code out
    orxSavedOperand* MakeIntegerArgument(int16_t value);
    orxSavedOperand* MakeLongArgument(int32_t value);
    orxSavedOperand* MissingArgument();
    orxArgumentList* NewArgumentCell(orxSavedOperand* argument, orxArgumentList* next);

    int16_t ConvertOperand(orxOperand& operand, ORX_VARTYPE target);  // 0 or the error, not reported
    void Coerce(orxOperand& operand, ORX_DATATYPE target, bool condition = false);
    bool ConstantInteger(orxOperand& operand, int16_t error,
                         int16_t& value);  // false after reporting `error`

    std::string TypeNameText(ORX_DATATYPE type);              // for messages
    ORX_DATATYPE ValueType(const orxOperand& operand) const;  // of a constant, the type of its value

private:
    void EmitConstant(const ORX_VARIANT& value);
    int16_t ConvertConstant(orxOperand& operand, ORX_VARTYPE target);
    void EmitLocked(orxOperand& operand, orxOpcode opcode);
    bool CoerceToCondition(orxOperand& operand, orxTypeCode source);
    bool CompareWithZero(orxOperand& operand);
    int16_t CoerceToObject(orxOperand& operand, ORX_DATATYPE source, ORX_DATATYPE target);

    std::vector<ORX_BSTR> heldStrings;
};
