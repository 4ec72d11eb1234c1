#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/access_chain.h"

// Code that runs behind a call and writes the value that it left in a temporary back to where it came from.
class CopyBackCode : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    void WriteVariable(const AccessChain& chain, ORX_DATATYPE passed,
                       uint16_t slot);  // or element, or field
    void WriteProperty(const AccessChain& chain, ProcDescriptor& put, ORX_DATATYPE passed, uint16_t slot);
    void WriteLateBound(uint16_t bindingSlot, ORX_DATATYPE passed, uint16_t slot);

private:
    void PushValue(ORX_DATATYPE passed, uint16_t slot, ORX_DATATYPE wanted);
};
