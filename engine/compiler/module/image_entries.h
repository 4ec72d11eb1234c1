#pragma once

#include "compiler/compiler_part.h"
#include "core/orx.h"

class orxConstantSymbol;
class orxSymbol;
class orxTypeDescriptor;
class orxVariableSymbol;
struct orxModuleVariable;
struct orxProcDescriptor;

// Enters symbols into the module when they are first used, which is also when variables get their storage.
class orxImageEntries : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    void RegisterHostItems(ORX_DATATYPE classType);  // a compile begins
    void RegisterVariable(orxVariableSymbol& variable);
    void RegisterConstant(orxConstantSymbol& constant);
    uint16_t RegisterRecordType(orxTypeDescriptor& type);  // its module type index
    void RegisterClassReference(ORX_DATATYPE classType);
    uint16_t RegisterPrototype(orxProcDescriptor& procedure);  // of another module's procedure
    ORX_DATATYPE ModuleType(ORX_DATATYPE type);  // record handles replaced by module type indexes

private:
    uint16_t VariableFlags(ORX_DATATYPE type, uint16_t& index);
    uint16_t Allocate(const orxVariableSymbol& variable);
    void AddVariable(const orxSymbol& symbol, const orxModuleVariable& variable, uint16_t size);
    uint16_t RegisterArrayType(const orxVariableSymbol& variable, uint16_t elementIndex);
};
