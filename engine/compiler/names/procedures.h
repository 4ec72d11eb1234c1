#pragma once

#include <string>
#include <vector>

#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"

class ProcedureSymbol;
class VariableSymbol;
struct ProcDescriptor;

struct Parameter {
    const char* name;
    ORX_DATATYPE type;
};
using ParameterList = ListCell<Parameter>;  // in source order

// Where a declared procedure is to be found; 0 and above is the ordinal in its library.
enum LibraryCode : int32_t { ownModule = -3, otherModule = -2, libraryByName = -1 };

struct ProcedureSource {
    int32_t code = ownModule;  // LibraryCode
    const char* library = "";  // or module
    const char* alias = "";    // empty: the procedure's own name
};

// Sub, Function and Declare headers, and the end of procedure and module.
class Procedures : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    ProcedureSymbol* FindOrDeclare(const char* name, bool isFunction, ORX_DATATYPE type, bool isDeclaration);
    Parameter* MakeParameter(const char* name, ORX_DATATYPE type, ORX_DATATYPE flags);
    // Gives the number of parameters.
    uint16_t ProcedureHeader(ProcedureSymbol* procedure, const ProcedureSource& source,
                             ParameterList* parameters, bool isDeclaration, ORX_DATATYPE returnType);
    VariableSymbol* ReturnVariable(ProcedureSymbol* procedure);
    void PlaceReturnVariable(ProcedureSymbol* procedure, VariableSymbol* result);
    const char* NewProcedureName();
    void NewPrologue(ArgumentList* arguments, ORX_DATATYPE baseClass);

    void BeginProcedureCode();
    void AbandonHeader(ProcedureSymbol* procedure);
    void EndProcedure(ProcedureSymbol* procedure);
    void EndModule();                           // every procedure that was announced has to be there
    uint32_t Number() const { return number; }  // of the procedure being compiled, 1 for what stands before

private:
    ORX_DATATYPE ResultType(const ProcedureSymbol& procedure, ORX_DATATYPE returnType);
    ORX_DATATYPE CheckParameterType(const Parameter& parameter, const ProcedureSource& source,
                                    bool isDeclaration);
    void DeclareParameter(const Parameter& parameter, uint16_t position);
    void BindPrototype(ProcedureSymbol& procedure, const ProcedureSource& source, bool isDeclaration,
                       std::vector<ORX_DATATYPE> types, std::vector<std::string> names,
                       ORX_DATATYPE returnType);
    void RecordInModule(ProcedureSymbol& procedure);
    void EndScope();

    uint32_t number = 1;
    int newProcedures = 0;
};
