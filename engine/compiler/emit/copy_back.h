#pragma once

#include <optional>

#include "compiler/compiler_part.h"
#include "compiler/emit/access_chain.h"

// What a procedure gets by reference in place of a variable or property of another type.
struct PassedCopy {
    ORX_DATATYPE type;
    uint16_t slot;
    uint16_t original;  // slot of a second copy, which the procedure doesn't know
};

// Code that runs behind a call and writes the copy that a procedure has changed back to where it came from.
class CopyBackCode : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    // Leaves its address on the stack. Nothing for values that are passed as they are.
    std::optional<PassedCopy> Pass(Operand& value);

    // The code between both runs only when the procedure has changed the copy.
    uint16_t BeginIfChanged(const PassedCopy& copy);
    void EndIfChanged(uint16_t jump);

    void WriteVariable(const AccessChain& chain, const PassedCopy& copy);  // or element, or field
    void WriteProperty(const AccessChain& chain, ProcDescriptor& put, const PassedCopy& copy);
    void WriteLateBound(uint16_t bindingSlot, const PassedCopy& copy);

private:
    void PushValue(const PassedCopy& copy, ORX_DATATYPE wanted);
};
