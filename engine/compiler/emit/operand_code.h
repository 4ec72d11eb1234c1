#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "core/codes/opcodes.h"
#include "core/codes/types.h"

// Makes operands, writes their code and converts them.
class OperandCode : public CompilerPart {
public:
    using CompilerPart::CompilerPart;
    ~OperandCode() { ReleaseConstants(); }

    void MakeNullOperand(Operand& operand);
    void MakeNothingOperand(Operand& operand);
    void MakeIntegerOperand(Operand& operand, int16_t value);
    void MakeLongOperand(Operand& operand, int32_t value);
    void MakeStringOperand(Operand& operand, std::string_view text);
    void MakeErrorOperand(Operand& operand);  // the Long constant 0, left by whatever failed
    void ErrorOperand(Operand& operand);      // a pushed Integer 1 in place of an unknown name

    // Strings of constants live until the procedure ends; operands don't own them.
    void HoldConstant(const ORX_VARIANT& constant);
    void ReleaseConstants();

    void MaterializeOperand(Operand& operand);  // writes the code of a constant or a name
    uint16_t EmitInteger(int16_t value);
    uint16_t EmitStringConstant(std::string_view text);

    // Takes an operand's code out of the buffer; nothing for a constant or a name.
    CodeFragment CutCode(const Operand& operand);
    void PasteCode(const CodeFragment& fragment, Operand& operand);
    void EmitSaved(SavedOperand& saved);
    void EmitSaved(SavedOperand& saved, ORX_DATATYPE type);  // a constant is converted before it's written
    SavedOperand* MakeArgument(const Operand& operand);      // cuts its code out
    SavedOperand* MakeIntegerArgument(int16_t value);
    SavedOperand* MakeLongArgument(int32_t value);
    SavedOperand* MissingArgument();
    ArgumentList* NewArgumentCell(SavedOperand* argument, ArgumentList* next);

    int16_t ConvertOperand(Operand& operand, ORX_VARTYPE target);  // 0 or the error, not reported
    void Coerce(Operand& operand, ORX_DATATYPE target, bool condition = false);
    bool ConstantInteger(Operand& operand, int16_t error,
                         int16_t& value);  // false after reporting `error`

    std::string TypeNameText(ORX_DATATYPE type);           // for messages
    ORX_DATATYPE ValueType(const Operand& operand) const;  // of a constant, the type of its value

private:
    void EmitConstant(const ORX_VARIANT& value);
    int16_t ConvertConstant(Operand& operand, ORX_VARTYPE target);
    void EmitLocked(Operand& operand, Opcode opcode);
    bool CoerceToCondition(Operand& operand, TypeCode source);
    bool CompareWithZero(Operand& operand);
    int16_t CoerceToObject(Operand& operand, ORX_DATATYPE source, ORX_DATATYPE target);

    std::vector<ORX_BSTR> heldStrings;
};
