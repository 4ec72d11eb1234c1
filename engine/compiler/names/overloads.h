#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

struct orxOverloadError {
    int16_t code = 0;
    const char* name = nullptr;
};

struct orxOverloadChoice {
    orxProcDescriptor* procedure = nullptr;
    int score = 0;
    bool fullMatch = false;
    orxArgumentList* arguments = nullptr;  // mapped to the parameters
};

// Chooses among the forms of one name by a score.
class orxOverloads : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    orxOverloadChoice ChooseOverload(orxProcDescriptor* first, ORX_DATATYPE requested,
                                     orxArgumentList* arguments, uint16_t invokeKinds, bool memberMark,
                                     ORX_DATATYPE valueType, orxOverloadError& error);
    orxProcDescriptor* FindExactOverload(orxProcDescriptor* first, const orxProcDescriptor& like,
                                         uint16_t invokeKind, ORX_DATATYPE assignedType);
    bool MapNamedArguments(orxArgumentList* arguments, const orxProcDescriptor& procedure,
                           orxArgumentList*& mapped, orxOverloadError& error);
    bool CheckMemberAccess(const orxProcDescriptor& procedure, uint16_t invokeKinds, bool memberMark,
                           orxOverloadError& error);
};
