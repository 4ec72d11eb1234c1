#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/access_chain.h"

// Members that are found by name at run time.
class orxLateBoundCalls : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    // Describes the parts from this entry's on and pushes their arguments as Variants.
    int16_t EncodeLateBoundCall(orxAccessEntry& entry, ORX_DATATYPE objectType);
    void EmitDynBindGet(const orxAccessEntry& entry, bool objectWanted);
    void EmitDynBindStore(const orxAccessEntry& entry, bool isSet);
    void EmitDynBindCall(const orxAccessEntry& entry);
    // Keeps what is needed to write the member back; gives the descriptor's slot.
    uint16_t EmitDynBindForCopyBack(const orxAccessEntry& entry);

private:
    int16_t PushVariantArgument(orxSavedOperand& argument);
};
