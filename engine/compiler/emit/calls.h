#pragma once

#include <string>
#include <vector>

#include "compiler/compiler_part.h"
#include "compiler/emit/access_chain.h"
#include "core/codes/calls.h"

class ProcedureSymbol;

CallKind callKindOf(const ProcDescriptor& procedure);

// Arguments in the order of the parameters, the signature of the call, the call itself.
class CallCode : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    bool EmitCallArguments(AccessEntry& entry);  // false after a reported error
    // Writes the kept call of `get` a second time as this put, with the value to assign.
    bool EmitPutArguments(AccessEntry& entry, const AccessEntry& get, SavedOperand* value);
    void EmitCallOpcode(AccessEntry& entry);
    void PasteArgumentCopies(const AccessEntry& entry);  // the copy-backs, right behind the call
    uint16_t PushNewTemporary(ORX_DATATYPE type);        // the result slot below a call's arguments

    std::string RoutineKindText(ORX_DATATYPE wanted, CallKind kind);
    std::string NameInMessages(const std::string& name);  // a default member has none
    uint16_t ProcedureIndex(ProcDescriptor& procedure, const Symbol& routine);

    // The locks of the variables that a routine gets, unless they were taken for it already.
    void EmitLocksOf(std::initializer_list<const Operand*> operands);

private:
    struct Assembly;
    bool CheckCallResultType(const NamePart& part, CallKind kind);
    bool CheckArgumentCount(NamePart& part, CallKind kind, size_t& extraArguments);
    std::vector<int16_t> AskHostAboutArguments(const NamePart& part);
    uint16_t ArgumentTypeList(const ArgumentList* arguments, size_t count);
    bool PassExtraArguments(Assembly& call, ArgumentList*& next, size_t count);
    void PassHiddenValue(Assembly& call, ORX_DATATYPE type);
    bool PassParameter(Assembly& call, size_t index, ArgumentList*& next);
    void PasteKeptArgument(Assembly& call, SavedOperand& argument);
    void RecordSlotCode(Assembly& call, uint8_t slot, ORX_DATATYPE type);
    void StoreSignature(Assembly& call);
    void ReportArgument(const Assembly& call, int16_t error, size_t parameter, std::string types = {});
    std::string TypesText(ORX_DATATYPE wanted, ORX_DATATYPE given) const;
    void EmitLockList(const ArgumentList* arguments);
    void EmitLockList(std::vector<uint8_t> locks);
};
