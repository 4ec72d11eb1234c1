/*
 * Declares the part of the compiler that creates symbols for variables, constants and temporaries.
 * Other parts rely on it as well: the name resolver falls back on DeclareImplicit for an unknown
 * plain name, and a dialog block gets its hidden "_" from DeclareVariable.
 */
#pragma once

#include <array>

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "core/symbols/symbol.h"

class ConstantSymbol;
class VariableSymbol;

using BoundsList = ListCell<ORX_BOUNDS>;  // last dimension first; one cell without item for ()

enum class LocalStorage : uint16_t { Automatic, StaticStatement, StaticProcedure };

// Variables, constants and default types.
class Declarations : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    StorageKind scope = StorageKind::Module;
    LocalStorage localStorage = LocalStorage::Automatic;

    // Null bounds declare no array, as for the "_" of a dialog. Empty parentheses need a list of
    // one cell without an item, so the two cases stay apart.
    VariableSymbol* DeclareVariable(const char* name, ORX_DATATYPE suffixType, ORX_DATATYPE asType,
                                    const BoundsList* bounds, LocalStorage storage);
    // Of a record, class or dialog type.
    VariableSymbol* DeclareTypedVariable(const char* name, ORX_DATATYPE suffixType, ORX_DATATYPE type,
                                         bool isDialog, const BoundsList* bounds);
    // The name resolver takes a null result as an error that was already reported.
    VariableSymbol* DeclareImplicit(const char* name, ORX_DATATYPE type);
    ConstantSymbol* DeclareConstant(const char* name, StorageKind constantScope, ORX_DATATYPE asType,
                                    Operand& value);
    Symbol* DeclareTemporary(Operand& operand);  // holds the operand's value
    void Redim(const char* name, ORX_DATATYPE suffixType, int dimensions, ORX_DATATYPE asType, bool preserve);

    ORX_BOUNDS* BoundPair(int16_t lower, int16_t upper);
    void DefTypeRange(ORX_DATATYPE type, int first, int last = -1);
    ORX_DATATYPE DefaultType(const char* name);
    std::string PlaceOf(const Symbol& symbol) const;  // for messages

private:
    bool IsDuplicate(const char* name);
    VariableSymbol* CreateVariable(const char* name, ORX_DATATYPE type, const BoundsList* bounds,
                                   LocalStorage storage);
    void RecordInModule(Symbol& symbol);

    // All 26 entries start as 0, the value that NamePart uses for a name without a type character.
    std::array<ORX_DATATYPE, 26> defaultTypes{};
};
