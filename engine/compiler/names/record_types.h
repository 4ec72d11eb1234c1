#pragma once

#include "compiler/compiler_part.h"
#include "core/orx.h"

class SymbolTable;
class TypeDescriptor;

// Type ... End Type; the host's record types take the same road.
class RecordTypes : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    TypeDescriptor* BeginType(const char* name, SymbolTable& types, bool askHost);  // where it belongs
    void AddTypeMember(TypeDescriptor* record, const char* name, ORX_DATATYPE type, int offset = -1);
    void EndType(TypeDescriptor* record, int size = -1);
    ORX_DATATYPE RecordTypeForNew(const char* name);  // 0 after reporting that there is no such type

private:
    uint16_t packedOffset = 0, alignedOffset = 0;
};
