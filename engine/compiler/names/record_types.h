#pragma once

#include "compiler/compiler_part.h"
#include "core/orx.h"

class orxSymbolTable;
class orxTypeDescriptor;

// Type ... End Type; the host's record types take the same road.
class orxRecordTypes : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    orxTypeDescriptor* BeginType(const char* name, orxSymbolTable& types, bool askHost);  // where it belongs
    void AddTypeMember(orxTypeDescriptor* record, const char* name, ORX_DATATYPE type, int offset = -1);
    void EndType(orxTypeDescriptor* record, int size = -1);
    ORX_DATATYPE RecordTypeForNew(const char* name);  // 0 after reporting that there is no such type

private:
    uint16_t packedOffset = 0, alignedOffset = 0;
};
