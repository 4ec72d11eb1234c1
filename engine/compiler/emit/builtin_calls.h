#pragma once

#include <initializer_list>

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "core/codes/builtins.h"

// Calls of built-in routines that the compiler makes for statements and for functions with a syntax of their
// own.
class BuiltinCalls : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    // As a statement: a result is dropped. The arguments stand in source order.
    void CallBuiltinById(BuiltinId row, std::initializer_list<SavedOperand*> arguments = {});
    void CallBuiltinById(BuiltinId row, std::initializer_list<SavedOperand*> arguments, Operand& result);
    // As a macro would call it; the suffix chooses the String form.
    void CallBuiltinByName(const char* name, bool stringSuffix, Operand& result, ArgumentList* arguments);
    void EmitBuiltin(uint16_t row);

    void LenOperand(Operand& result, Operand& argument);
    void LenBOperand(Operand& result, Operand& argument);
    void AbsOperand(Operand& result, ArgumentList* arguments);
    void ArrayBoundCall(BuiltinId row, Operand& array, Operand& result, SavedOperand* dimension);

    // A statement that names an unknown procedure: the host decides whether it is another module's MAIN.
    void ImplicitModuleCall(const char* name, ArgumentList* arguments);

private:
    void LengthOperand(Operand& result, Operand& argument, const char* ofString, const char* ofVariant);
    Operand RowCall(BuiltinId row, std::initializer_list<SavedOperand*> arguments);
    bool PushImplicitArgument(const char* name, ArgumentList* arguments);
};
