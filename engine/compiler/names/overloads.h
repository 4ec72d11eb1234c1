#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

struct OverloadError {
    int16_t code = 0;
    const char* name = "";
};

struct OverloadQuery {
    ORX_DATATYPE requested = 0;  // void when the result is dropped, 0 when any will do
    ArgumentList* arguments = nullptr;
    uint16_t invokeKinds = 1;
    bool memberMark = false;     // written with "!"
    ORX_DATATYPE valueType = 0;  // of the value to assign
};

struct OverloadChoice {
    ProcDescriptor* procedure = nullptr;
    int score = 0;
    bool fullMatch = false;
    ArgumentList* arguments = nullptr;  // in the order of the parameters
};

// Chooses among the forms of one name by a score.
class Overloads : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    OverloadChoice ChooseOverload(ProcDescriptor* first, const OverloadQuery& query, OverloadError& error);
    // The form that takes what `like` takes, and a value of this type to assign.
    const ProcDescriptor* FindExactOverload(const ProcDescriptor* first, const ProcDescriptor& like,
                                            uint16_t invokeKind, ORX_DATATYPE assignedType);

private:
    bool CheckMemberAccess(const ProcDescriptor& procedure, const OverloadQuery& query, OverloadError& error);
    bool MapNamedArguments(ArgumentList* arguments, const ProcDescriptor& procedure, ArgumentList*& mapped,
                           OverloadError& error);
    int ScoreForm(const ProcDescriptor& procedure, const OverloadQuery& query) const;
    int ScoreValue(ORX_DATATYPE given, ORX_DATATYPE wanted) const;
    int ScoreArguments(const ProcDescriptor& procedure, const ArgumentList* arguments, ORX_DATATYPE valueType,
                       bool& fullMatch) const;
};
