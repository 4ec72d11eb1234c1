#pragma once

#include "compiler/compiler_part.h"
#include "compiler/emit/access_chain.h"

class orxProcedureSymbol;

enum class orxCallKind : uint8_t {
    Procedure = 1,  // of this module
    Builtin = 2,
    Native = 3,    // library functions, host methods
    External = 4,  // a procedure of another module
    ClassMember = 8,
    ExternalMember = 9,
};
orxCallKind orxCallKindOf(const orxProcDescriptor& procedure);
bool orxIsObjectOnlyConvention(uint16_t convention);

// Arguments in the order of the parameters, the signature of the call, the call itself.
class orxCallCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    // `again` writes the kept call a second time. false after a reported error.
    bool EmitCallArguments(orxAccessEntry& entry, bool again = false);
    void EmitCallOpcode(orxAccessEntry& entry, bool again = false);
    void PasteArgumentCopies(orxAccessEntry& entry);  // the copy-backs, right behind the call
    uint16_t PushNewTemporary(ORX_DATATYPE type);     // the result slot below a call's arguments

    bool CheckCallResultType(ORX_DATATYPE wanted, const orxSymbol* routine,
                             const orxProcDescriptor& procedure);
    bool CheckArgumentCount(const orxSymbol* routine, const orxProcDescriptor& procedure, int& count,
                            orxArgumentList*& arguments, ORX_DATATYPE wanted, int& visibleParameters);
    void ReportArgumentType(int16_t error, const orxSymbol* routine, ORX_DATATYPE wanted, int parameter,
                            orxCallKind kind);
    const char* RoutineKindText(ORX_DATATYPE wanted, orxCallKind kind);
    uint16_t ProcedureIndex(orxProcDescriptor& procedure, const orxSymbol& routine);
    uint16_t ArgumentTypeList(int count, int declared, const orxArgumentList* arguments);

private:
    bool AskHostAboutArguments(orxAccessEntry& entry, int count);
};
