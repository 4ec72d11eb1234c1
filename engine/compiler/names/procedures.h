#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"

class orxProcedureSymbol;
class orxVariableSymbol;

struct orxParameter {
    const char* name;
    ORX_DATATYPE type;
};
using orxParameterList = orxListCell<orxParameter>;  // in source order

// Where a declared procedure is to be found; 0 and above is the ordinal in its library.
enum orxLibraryCode : int32_t { orxOwnModule = -3, orxOtherModule = -2, orxLibraryByName = -1 };

// Sub, Function and Declare headers, and the end of procedure and module.
class orxProcedures : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    orxProcedureSymbol* ProcedureSymbol(const char* name, bool isFunction, ORX_DATATYPE type,
                                        bool isDeclaration);
    orxParameter* MakeParameter(const char* name, ORX_DATATYPE type, uint32_t flags);
    // Gives the number of parameters. The library's and the alias's name are null when there is none.
    uint16_t ProcedureHeader(orxProcedureSymbol& procedure, int32_t libraryCode, orxParameterList* parameters,
                             bool isDeclaration, ORX_DATATYPE returnType, const char* library = nullptr,
                             const char* alias = nullptr);
    orxVariableSymbol* ReturnVariable(orxProcedureSymbol& procedure);
    void PlaceReturnVariable(orxProcedureSymbol& procedure, orxVariableSymbol* result);
    const char* NewProcedureName();
    void NewPrologue(orxProcedureSymbol& procedure, orxArgumentList* arguments, ORX_DATATYPE baseClass);
    void AbandonHeader(orxProcedureSymbol& procedure);
    void EndProcedure(orxProcedureSymbol* procedure);
    void EndModule();  // every procedure that was announced has to be there

    int currentIndex = -1;  // of the procedure being compiled in the module

private:
    int newProcedures = 0;
};
