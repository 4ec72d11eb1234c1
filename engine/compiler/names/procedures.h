#pragma once

#include <string>
#include <vector>

#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"

class orxProcedureSymbol;
class orxVariableSymbol;
struct orxProcDescriptor;

struct orxParameter {
    const char* name;
    ORX_DATATYPE type;
};
using orxParameterList = orxListCell<orxParameter>;  // in source order

// Where a declared procedure is to be found; 0 and above is the ordinal in its library.
enum orxLibraryCode : int32_t { orxOwnModule = -3, orxOtherModule = -2, orxLibraryByName = -1 };

struct orxProcedureSource {
    int32_t code = orxOwnModule;  // orxLibraryCode
    const char* library = "";     // or module
    const char* alias = "";       // empty: the procedure's own name
};

// Sub, Function and Declare headers, and the end of procedure and module.
class orxProcedures : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    orxProcedureSymbol* ProcedureSymbol(const char* name, bool isFunction, ORX_DATATYPE type,
                                        bool isDeclaration);
    orxParameter* MakeParameter(const char* name, ORX_DATATYPE type, ORX_DATATYPE flags);
    // Gives the number of parameters.
    uint16_t ProcedureHeader(orxProcedureSymbol* procedure, const orxProcedureSource& source,
                             orxParameterList* parameters, bool isDeclaration, ORX_DATATYPE returnType);
    orxVariableSymbol* ReturnVariable(orxProcedureSymbol* procedure);
    void PlaceReturnVariable(orxProcedureSymbol* procedure, orxVariableSymbol* result);
    const char* NewProcedureName();
    void NewPrologue(orxArgumentList* arguments, ORX_DATATYPE baseClass);

    void BeginProcedureCode();
    void AbandonHeader(orxProcedureSymbol* procedure);
    void EndProcedure(orxProcedureSymbol* procedure);
    void EndModule();                           // every procedure that was announced has to be there
    uint32_t Number() const { return number; }  // of the procedure being compiled, 1 for what stands before

private:
    ORX_DATATYPE ResultType(const orxProcedureSymbol& procedure, ORX_DATATYPE returnType);
    ORX_DATATYPE CheckParameterType(const orxParameter& parameter, const orxProcedureSource& source,
                                    bool isDeclaration);
    void DeclareParameter(const orxParameter& parameter, uint16_t position);
    void BindPrototype(orxProcedureSymbol& procedure, const orxProcedureSource& source, bool isDeclaration,
                       std::vector<ORX_DATATYPE> types, std::vector<std::string> names,
                       ORX_DATATYPE returnType);
    void RecordInModule(orxProcedureSymbol& procedure);
    void EndScope();

    uint32_t number = 1;
    int newProcedures = 0;
};
