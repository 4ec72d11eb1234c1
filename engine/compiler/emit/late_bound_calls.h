#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/access_chain.h"

// Members that are found by name at run time.
class orxLateBoundCalls : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    // Writes the description of the parts from `first` on and pushes their arguments as Variants.
    int16_t EncodeLateBoundCall(orxAccessEntry& entry, orxNamePart* first);
    void EmitDynBindGet(orxAccessEntry& entry, bool byReference, bool defaultMember);
    void EmitDynBindStore(orxAccessEntry& entry, bool isSet);
    void EmitDynBindCall(orxAccessEntry& entry);

private:
    int16_t PushVariantArgument(orxSavedOperand& argument);
};
