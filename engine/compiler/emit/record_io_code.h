#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

// Put # and Get #, Erase, and the mode word of Open.
class orxRecordIoCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    void EmitPut(orxOperand& fileNumber, orxSavedOperand* recordNumber, orxOperand& value);
    void EmitGet(orxOperand& fileNumber, orxSavedOperand* recordNumber, orxOperand& target);
    void EmitErase(orxNamePart* array);
    uint16_t CheckOpenMode(uint16_t mode);
};
