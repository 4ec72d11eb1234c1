#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/access_chain.h"

// Arguments written as names: passed by reference, through a converted copy where types differ, and written
// back after the call.
class orxReferenceArguments : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    int16_t EmitReferenceArgument(orxSavedOperand& argument, bool temporariesAllowed);
    bool NeedsArgumentCopy(orxAccessChain& chain, int index, ORX_DATATYPE parameterType);

private:
    void ApplyArgumentDefaultMember(orxSavedOperand& argument);
    void EmitCopyBack(orxSavedOperand& argument, orxAccessChain& chain, int index);
};
