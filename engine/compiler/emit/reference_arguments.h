#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/access_chain.h"

// Arguments written as names: passed by reference, through a converted copy where types differ, and written
// back after the call.
class orxReferenceArguments : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    int16_t EmitReferenceArgument(orxSavedOperand& argument, bool copiesAllowed);
    // A variable, an element or a record's field, and not the result of a call.
    bool IsAddressable(const orxOperand& name) const;

private:
    void ApplyArgumentDefaultMember(orxSavedOperand& argument);
    bool IsPassedDirectly(const orxSavedOperand& argument, ORX_DATATYPE type) const;
    int16_t PassAddress(orxSavedOperand& argument, orxAccessChain& chain);
    int16_t PassConvertedCopy(orxSavedOperand& argument, orxAccessChain& chain, bool writeBack);
    const orxProcDescriptor* MatchingPut(orxAccessChain& chain);
};
