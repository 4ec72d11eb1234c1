#pragma once

#include <string>
#include <vector>

#include "compiler/compiler_part.h"
#include "compiler/emit/access_chain.h"
#include "core/codes/calls.h"

class orxProcedureSymbol;

orxCallKind orxCallKindOf(const orxProcDescriptor& procedure);
bool orxTakesArgument(ORX_DATATYPE parameter);  // false for the hidden ones

// Arguments in the order of the parameters, the signature of the call, the call itself.
class orxCallCode : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    bool EmitCallArguments(orxAccessEntry& entry);  // false after a reported error
    // Writes the kept call of `get` a second time as this put, with the value to assign.
    bool EmitPutArguments(orxAccessEntry& entry, const orxAccessEntry& get, orxSavedOperand* value);
    void EmitCallOpcode(orxAccessEntry& entry);
    void PasteArgumentCopies(const orxAccessEntry& entry);  // the copy-backs, right behind the call
    uint16_t PushNewTemporary(ORX_DATATYPE type);           // the result slot below a call's arguments

    std::string RoutineKindText(ORX_DATATYPE wanted, orxCallKind kind);
    std::string NameInMessages(const std::string& name);  // a default member has none
    uint16_t ProcedureIndex(orxProcDescriptor& procedure, const orxSymbol& routine);

    // The locks of the variables that a routine gets, unless they were taken for it already.
    void EmitLocksOf(std::initializer_list<const orxOperand*> operands);

private:
    struct Assembly;
    bool CheckCallResultType(const orxNamePart& part, orxCallKind kind);
    bool CheckArgumentCount(orxNamePart& part, orxCallKind kind, size_t& extraArguments);
    std::vector<int16_t> AskHostAboutArguments(const orxNamePart& part);
    uint16_t ArgumentTypeList(const orxArgumentList* arguments, size_t count);
    bool PassExtraArguments(Assembly& call, orxArgumentList*& next, size_t count);
    void PassHiddenValue(Assembly& call, ORX_DATATYPE type);
    bool PassParameter(Assembly& call, size_t index, orxArgumentList*& next);
    void PasteKeptArgument(Assembly& call, orxSavedOperand& argument);
    void RecordSlotCode(Assembly& call, uint8_t slot, ORX_DATATYPE type);
    void StoreSignature(Assembly& call);
    void ReportArgument(const Assembly& call, int16_t error, size_t parameter, std::string advice = {});
    void EmitLockList(const orxArgumentList* arguments);
    void EmitLockList(std::vector<uint8_t> locks);
};
