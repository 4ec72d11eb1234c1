#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "compiler/names/overloads.h"

class orxClass;

enum orxResolveMode : uint16_t {
    orxResolveValue = 0,
    orxResolveDeclare = 1,  // an undeclared plain name becomes a variable
    orxResolveTarget = 2,   // of an assignment
    orxResolveCall = 4,     // called as a statement
};

// Binds a reference: what its first name denotes, then member after member.
class orxNameResolver : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    // 0, AlreadyReported, or UndefinedVariable for an unknown name that was not reported.
    int16_t ResolveName(orxOperand& operand, uint16_t mode, ORX_DATATYPE valueType = 0);
    int16_t ResolveValueName(orxOperand& operand);  // in an expression: a constant's becomes its value
    void BindConstantName(orxOperand& result, const char* name);  // where only a constant may stand
    bool IsObjectPart(const orxNamePart& part) const;

    orxNamePart* NewNamePart(const char* name);
    orxNamePart* CopyNameChain(const orxNamePart* first);
    static orxNamePart& LastPart(orxNamePart& first);

private:
    struct Request;  // one call of ResolveName
    int16_t Resolve(Request& request);
    orxSymbol* FoldConstantName(orxOperand& operand);
    int16_t BindFirst(Request& request);
    orxSymbol* FindFirst(Request& request, int16_t& error);
    orxSymbol* FindOtherThanResult(const Request& request, orxSymbol* symbol);
    orxSymbol* ResolveViaObject(Request& request, orxClass* type, const char* headName, orxSymbol* head);
    int16_t ChooseProcedure(Request& request, orxNamePart& part, orxSymbol& symbol);
    int16_t BindMember(Request& request, orxNamePart& previous, orxNamePart& part, ORX_DATATYPE owner);
    int16_t BindField(orxNamePart& previous, orxNamePart& part, ORX_DATATYPE owner);
    bool ResolveMember(Request& request, orxClass& type, orxNamePart& part, orxOverloadError& error);
    int16_t CheckArguments(orxNamePart& part, ORX_DATATYPE type, bool isFirst);
    bool CheckTypeSuffix(orxNamePart& part, ORX_DATATYPE found);
    void AddDefaultMember(const Request& request, orxNamePart& part, ORX_DATATYPE type);
    int16_t ReportMember(const Request& request, const orxNamePart& part, const orxClass& type,
                         const orxOverloadError& error);
    void NoteLock(orxOperand& operand);
    void AdjustLock(orxOperand& operand, bool isTarget);

    orxArgumentList* CopyArgumentList(const orxArgumentList* list);
};
