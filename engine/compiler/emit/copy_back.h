#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/access_chain.h"

// Code that writes a value changed by a call back to the element, member or property it came from.
class orxCopyBackCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    uint16_t EmitArgumentCopyBack(orxAccessChain& chain, int index, ORX_DATATYPE valueType);
};
