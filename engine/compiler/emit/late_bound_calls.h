#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/access_chain.h"

// Members that are found by name at run time.
class LateBoundCalls : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    // Describes the parts from this entry's on and pushes their arguments as Variants.
    int16_t EncodeLateBoundCall(AccessEntry& entry, ORX_DATATYPE objectType);
    void EmitDynBindGet(const AccessEntry& entry, bool objectWanted);
    void EmitDynBindStore(const AccessEntry& entry, bool isSet);
    void EmitDynBindCall(const AccessEntry& entry);
    // Keeps what is needed to write the member back; gives the descriptor's slot.
    uint16_t EmitDynBindForCopyBack(const AccessEntry& entry);

private:
    int16_t PushVariantArgument(SavedOperand& argument);
};
