#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"
#include "compiler/names/overloads.h"

class HostClass;

enum ResolveMode : uint16_t {
    resolveValue = 0,
    resolveDeclare = 1,  // an undeclared plain name becomes a variable
    resolveTarget = 2,   // of an assignment
    resolveCall = 4,     // called as a statement
};

// Binds a reference: what its first name denotes, then member after member.
class NameResolver : public CompilerPart {
public:
    using CompilerPart::CompilerPart;

    // 0, AlreadyReported, or UndefinedVariable for an unknown name that was not reported.
    int16_t ResolveName(Operand& operand, uint16_t mode, ORX_DATATYPE valueType = 0);
    int16_t ResolveValueName(Operand& operand);  // in an expression: a constant's becomes its value
    void BindConstantName(Operand& result, const char* name);  // where only a constant may stand
    bool IsObjectPart(const NamePart& part) const;

    NamePart* NewNamePart(const char* name);
    NamePart* CopyNameChain(const NamePart* first);
    static NamePart& LastPart(NamePart& first);
    // A variable that the host has made, and may give another value at any time.
    static bool IsOfHost(const NamePart& bound);

private:
    struct Request;  // one call of ResolveName
    int16_t Resolve(Request& request);
    Symbol* FoldConstantName(Operand& operand);
    int16_t BindFirst(Request& request);
    Symbol* FindFirst(Request& request, int16_t& error);
    Symbol* FindOtherThanResult(const Request& request, Symbol* symbol);
    Symbol* ResolveViaObject(Request& request, HostClass* type, const char* headName, Symbol* head);
    int16_t ChooseProcedure(Request& request, NamePart& part, Symbol& symbol);
    int16_t BindMember(Request& request, NamePart& previous, NamePart& part, ORX_DATATYPE owner);
    int16_t RefuseMember(const NamePart& owner);  // of a value that has none
    int16_t BindField(NamePart& previous, NamePart& part, ORX_DATATYPE owner);
    bool ResolveMember(Request& request, HostClass& type, NamePart& part, OverloadError& error);
    int16_t CheckArguments(NamePart& part, ORX_DATATYPE type, bool isFirst);
    bool CheckTypeSuffix(NamePart& part, ORX_DATATYPE found);
    void AddDefaultMember(const Request& request, NamePart& part, ORX_DATATYPE type);
    int16_t ReportMember(const Request& request, const NamePart& part, const HostClass& type,
                         const OverloadError& error);
    void NoteLock(Operand& operand);
    void AdjustLock(Operand& operand, bool isTarget);

    ArgumentList* CopyArgumentList(const ArgumentList* list);
};
