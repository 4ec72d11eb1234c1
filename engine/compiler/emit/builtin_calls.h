#pragma once

#include <initializer_list>

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "core/codes/builtins.h"

// Calls of built-in routines that the compiler makes for statements and for functions with a syntax of their
// own.
class orxBuiltinCalls : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    // As a statement: a result is dropped. The arguments stand in source order.
    void CallBuiltinById(orxBuiltinId row, std::initializer_list<orxSavedOperand*> arguments = {});
    void CallBuiltinById(orxBuiltinId row, std::initializer_list<orxSavedOperand*> arguments,
                         orxOperand& result);
    // As a macro would call it; the suffix chooses the String form.
    void CallBuiltinByName(const char* name, bool stringSuffix, orxOperand& result,
                           orxArgumentList* arguments);
    void EmitBuiltin(uint16_t row);

    void LenOperand(orxOperand& result, orxOperand& argument);
    void LenBOperand(orxOperand& result, orxOperand& argument);
    void AbsOperand(orxOperand& result, orxArgumentList* arguments);
    void ArrayBoundCall(orxBuiltinId row, orxOperand& array, orxOperand& result, orxSavedOperand* dimension);

    // A statement that names an unknown procedure: the host decides whether it is another module's MAIN.
    void ImplicitModuleCall(const char* name, orxArgumentList* arguments);

private:
    void LengthOperand(orxOperand& result, orxOperand& argument, const char* ofString, const char* ofVariant);
    orxOperand RowCall(orxBuiltinId row, std::initializer_list<orxSavedOperand*> arguments);
    bool PushImplicitArgument(const char* name, orxArgumentList* arguments);
};
