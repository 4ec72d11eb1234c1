#pragma once

#include <initializer_list>

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

// Calls of built-in routines that the compiler makes for statements and for functions with a syntax of their
// own.
class orxBuiltinCalls : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    // By row of the built-in table; the arguments in source order, up to the first null.
    void CallBuiltinById(uint16_t row, bool discardResult,
                         std::initializer_list<orxSavedOperand*> arguments = {});
    // As a macro would call it; the suffix chooses the String form.
    void CallBuiltinByName(const char* name, bool stringSuffix, orxOperand& result,
                           orxArgumentList* arguments);
    void EmitBuiltin(uint16_t row);

    void LenOperand(orxOperand& result, orxOperand& argument);
    void LenBOperand(orxOperand& result, orxOperand& argument);
    void AbsOperand(orxOperand& result, orxArgumentList* arguments);
    void ArrayBoundCall(uint16_t row, orxNamePart* array, orxOperand& result, orxSavedOperand* dimension);

    // A statement that names an unknown procedure: the host decides whether it is another module's MAIN.
    void ImplicitModuleCall(const char* name, orxArgumentList* arguments);
};
