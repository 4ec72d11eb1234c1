#pragma once

#include "compiler/compiler_part.h"
#include "core/orx.h"

class ConstantSymbol;
class Symbol;
class TypeDescriptor;
class VariableSymbol;
struct ModuleVariable;
struct ProcDescriptor;

// Enters symbols into the module when they are first used, which is also when variables get their storage.
class ImageEntries : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    void RegisterHostItems(ORX_DATATYPE classType);  // a compile begins
    void RegisterVariable(VariableSymbol& variable);
    void RegisterConstant(ConstantSymbol& constant);
    uint16_t RegisterRecordType(TypeDescriptor& type);  // its module type index
    void RegisterClassReference(ORX_DATATYPE classType);
    uint16_t RegisterPrototype(ProcDescriptor& procedure);  // of another module's procedure
    ORX_DATATYPE ModuleType(ORX_DATATYPE type);             // record handles replaced by module type indexes

private:
    uint16_t VariableFlags(ORX_DATATYPE type, uint16_t& index);
    uint16_t Allocate(const VariableSymbol& variable);
    void AddVariable(const Symbol& symbol, const ModuleVariable& variable, uint16_t size);
    uint16_t RegisterArrayType(const VariableSymbol& variable, uint16_t elementIndex);
};
