#pragma once

#include <array>

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "core/symbols/symbol.h"

class orxConstantSymbol;
class orxVariableSymbol;

struct orxBoundPair {
    int16_t lower, upper;
};
using orxBoundsList = orxListCell<orxBoundPair>;  // last dimension first; one cell without item for ()

enum class orxLocalStorage : uint16_t { Automatic = 0, StaticStatement = 1, StaticProcedure = 2 };

enum class orxSizeKind { Stored = 1, Packed = 2, Aligned = 3 };

// Variables, constants and default types.
class orxDeclarations : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    orxStorageKind scope = orxStorageKind::Module;
    orxLocalStorage localStorage = orxLocalStorage::Automatic;

    void BeginModule();
    orxVariableSymbol* DeclareVariable(const char* name, ORX_DATATYPE suffixType, ORX_DATATYPE asType,
                                       orxBoundsList* bounds, orxLocalStorage storage);
    orxVariableSymbol* DeclareTypedVariable(const char* name, ORX_DATATYPE suffixType, ORX_DATATYPE type,
                                            bool isDialog, orxBoundsList* bounds);
    orxVariableSymbol* DeclareImplicit(const char* name, ORX_DATATYPE type);
    orxConstantSymbol* DeclareConstant(const char* name, orxStorageKind scope, ORX_DATATYPE asType,
                                       orxOperand& value);
    orxSymbol* DeclareTemporary(orxOperand& operand);  // holds the operand's value
    void Redim(const char* name, ORX_DATATYPE suffixType, int dimensions, ORX_DATATYPE asType, bool preserve);

    orxBoundPair* BoundPair(int16_t lower, int16_t upper);
    void DefTypeRange(ORX_DATATYPE type, int first, int last = -1);
    ORX_DATATYPE DefaultType(const char* name);
    uint16_t TypeSize(ORX_DATATYPE type, orxSizeKind kind);

private:
    bool IsDuplicate(const char* name);
    std::array<ORX_DATATYPE, 26> defaultTypes{};
};
