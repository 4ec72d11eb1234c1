#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

struct orxOverloadError {
    int16_t code = 0;
    const char* name = "";
};

struct orxOverloadQuery {
    ORX_DATATYPE requested = 0;  // void when the result is dropped, 0 when any will do
    orxArgumentList* arguments = nullptr;
    uint16_t invokeKinds = 1;
    bool memberMark = false;     // written with "!"
    ORX_DATATYPE valueType = 0;  // of the value to assign
};

struct orxOverloadChoice {
    orxProcDescriptor* procedure = nullptr;
    int score = 0;
    bool fullMatch = false;
    orxArgumentList* arguments = nullptr;  // in the order of the parameters
};

// Chooses among the forms of one name by a score.
class orxOverloads : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    orxOverloadChoice ChooseOverload(orxProcDescriptor* first, const orxOverloadQuery& query,
                                     orxOverloadError& error);
    // The form that takes what `like` takes, and a value of this type to assign.
    const orxProcDescriptor* FindExactOverload(const orxProcDescriptor* first, const orxProcDescriptor& like,
                                               uint16_t invokeKind, ORX_DATATYPE assignedType);

private:
    bool CheckMemberAccess(const orxProcDescriptor& procedure, const orxOverloadQuery& query,
                           orxOverloadError& error);
    bool MapNamedArguments(orxArgumentList* arguments, const orxProcDescriptor& procedure,
                           orxArgumentList*& mapped, orxOverloadError& error);
    int ScoreForm(const orxProcDescriptor& procedure, const orxOverloadQuery& query) const;
    int ScoreValue(ORX_DATATYPE given, ORX_DATATYPE wanted) const;
    int ScoreArguments(const orxProcDescriptor& procedure, const orxArgumentList* arguments,
                       ORX_DATATYPE valueType, bool& fullMatch) const;
};
