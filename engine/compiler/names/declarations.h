#pragma once

#include <array>

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "core/symbols/symbol.h"

class orxConstantSymbol;
class orxVariableSymbol;

using orxBoundsList = orxListCell<ORX_BOUNDS>;  // last dimension first; one cell without item for ()

enum class orxLocalStorage : uint16_t { Automatic, StaticStatement, StaticProcedure };

// How a type is measured: as an argument by value, in the engine's records, in records of library functions.
enum class orxSizeKind { Stored = 1, Packed = 2, Aligned = 3 };

// Variables, constants and default types.
class orxDeclarations : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    orxStorageKind scope = orxStorageKind::Module;
    orxLocalStorage localStorage = orxLocalStorage::Automatic;

    orxVariableSymbol* DeclareVariable(const char* name, ORX_DATATYPE suffixType, ORX_DATATYPE asType,
                                       const orxBoundsList* bounds, orxLocalStorage storage);
    // Of a record, class or dialog type.
    orxVariableSymbol* DeclareTypedVariable(const char* name, ORX_DATATYPE suffixType, ORX_DATATYPE type,
                                            bool isDialog, const orxBoundsList* bounds);
    orxVariableSymbol* DeclareImplicit(const char* name, ORX_DATATYPE type);
    orxConstantSymbol* DeclareConstant(const char* name, orxStorageKind constantScope, ORX_DATATYPE asType,
                                       orxOperand& value);
    orxSymbol* DeclareTemporary(orxOperand& operand);  // holds the operand's value
    void Redim(const char* name, ORX_DATATYPE suffixType, int dimensions, ORX_DATATYPE asType, bool preserve);

    ORX_BOUNDS* BoundPair(int16_t lower, int16_t upper);
    void DefTypeRange(ORX_DATATYPE type, int first, int last = -1);
    ORX_DATATYPE DefaultType(const char* name);
    uint16_t TypeSize(ORX_DATATYPE type, orxSizeKind kind);

private:
    bool IsDuplicate(const char* name);
    orxVariableSymbol* CreateVariable(const char* name, ORX_DATATYPE type, const orxBoundsList* bounds,
                                      orxLocalStorage storage);
    void RecordInModule(orxSymbol& symbol);

    std::array<ORX_DATATYPE, 26> defaultTypes{};
};
