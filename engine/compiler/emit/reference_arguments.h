#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/access_chain.h"

// Arguments written as names: passed by reference, through a converted copy where types differ, and written
// back after the call.
class ReferenceArguments : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    int16_t EmitReferenceArgument(SavedOperand& argument, bool copiesAllowed);
    // A variable, an element or a record's field, and not the result of a call.
    bool IsAddressable(const Operand& name) const;

private:
    void ApplyArgumentDefaultMember(SavedOperand& argument);
    bool IsPassedDirectly(const SavedOperand& argument, ORX_DATATYPE type) const;
    static bool IsObjectOfHost(const SavedOperand& argument, const AccessChain& chain);
    static bool NeedsCopy(const SavedOperand& argument, const AccessChain& chain);
    int16_t PassAddress(SavedOperand& argument, AccessChain& chain);
    int16_t PassObject(SavedOperand& argument, AccessChain& chain);
    int16_t PassConvertedCopy(SavedOperand& argument, AccessChain& chain, bool writeBack);
    const ProcDescriptor* MatchingPut(AccessChain& chain);
};
