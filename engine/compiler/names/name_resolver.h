#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

class orxClass;
class orxTypeDescriptor;

enum orxResolveMode : uint16_t {
    orxResolveValue = 0,
    orxResolveDeclare = 1,  // an undeclared plain name becomes a variable
    orxResolveTarget = 2,   // of an assignment
    orxResolveCall = 4,     // called as a statement
    orxResolveExact = 8,    // members by exact signature
};

inline constexpr int16_t orxErrorReported = -2433;

// Binds a reference: what its first name denotes, then member after member.
class orxNameResolver : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    // 0, orxErrorReported, or -2113 for an unknown name that was not reported.
    int16_t ResolveName(orxOperand& operand, uint16_t mode, ORX_DATATYPE valueType = 0);
    int16_t ResolveMember(orxClass& type, orxNamePart& part, uint16_t mode, bool isSet,
                          ORX_DATATYPE valueType, int16_t& error, const char*& errorName);
    void FoldConstantName(orxOperand& operand);  // a plain name of a constant becomes its value
    void BindConstantName(orxOperand& result, const char* name);  // where only a constant may stand
    bool IsObjectPart(const orxNamePart& part) const;

    orxNamePart* NewNamePart(const char* name, ORX_DATATYPE declaredType = 7);
    orxNamePart* CopyNameChain(const orxNamePart* first);
    orxSavedOperand* CopyArgument(const orxSavedOperand& argument);
    orxArgumentList* CopyArgumentList(const orxArgumentList* list);
    static orxNamePart& LastPart(orxNamePart& first);

private:
    orxSymbol* ResolveViaObject(uint16_t mode, orxOperand& operand, orxClass& type, ORX_DATATYPE valueType,
                                const char* headName);
    int16_t FindRecordField(orxTypeDescriptor* record, orxNamePart& part);
    bool CheckTypeSuffix(orxNamePart& part, ORX_DATATYPE found);
    void InsertDefaultMember(orxNamePart& part);
};
