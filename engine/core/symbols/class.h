#pragma once

#include <array>

#include "core/symbols/procedure_symbol.h"
#include "core/symbols/type_descriptor.h"

enum orxClassFlag : uint16_t {
    orxClassPermanent = 0x0001,
    orxClassUnknownMembers = 0x0004,  // bound at run time
    orxClassHidden = 0x0008,          // no type name
    orxClassSupportsNew = 0x0010,
    orxClassNoSubclasses = 0x0020,
    orxClassAutomationCalls = 0x0040,
    orxClassCheckedConversions = 0x0080,
    orxClassOperators = 0x0100,  // operators allowed, no implicit default member
    orxClassCreatedWithVariable = 0x0200,
    orxClassTemporaryObjects = 0x0400,
    orxClassNoSet = 0x0800,
    orxClassNewTakesArguments = 0x1000,  // and Dim ... As New is refused
};

enum class orxSpecialMember {
    New,
    AddRef,
    DecRef,
    GetInstanceData,
    PutInstanceData,
    DynamicInvoke,
    TypeOf,
    Convert
};

using orxMissingMemberCallback = int16_t (*)(ORX_DATATYPE type, void* data, const char* member,
                                             orxContext* context);
using orxClassLoadCallback = int16_t (*)(const char* name, void* data, ORX_DATATYPE type, int32_t loadCheck,
                                         orxContext* context);

// A class of host objects.
class orxClass : public orxTypeDescriptor {
public:
    orxClass(orxInstance* instance, std::string_view symbolName, bool isPermanent)
        : orxTypeDescriptor(instance, symbolName, isPermanent, orxTypeCode::Class) {}

    void MarkUsed() override;
    void Unbind() override;
    bool Clean(orxUnregisterNotice notice) override;

    // An empty name is the default member. The first form may ask the host for a member that is missing.
    orxProcedureSymbol* FindMember(std::string_view member);
    orxProcedureSymbol* FindRegisteredMember(std::string_view member);
    orxProcDescriptor* SpecialMember(orxSpecialMember which) const;  // its own or its nearest ancestor's

    void AddUse();  // by a loaded module or an object
    void ReleaseUse();

    orxClass* parent = nullptr;
    uint16_t classFlags = 0;
    bool usedInCompile = false;
    uint16_t useCount = 0;
    int32_t loadCheck = 0;  // goes into every module that uses the class, and back to `onLoad`
    void* data = nullptr;
    orxMissingMemberCallback onMissingMember = nullptr;
    orxClassLoadCallback onLoad = nullptr;
    orxProcedureSymbol* defaultMember = nullptr;
    std::array<orxProcedureSymbol*, 8> specialMembers{};
    std::vector<const orxProcDescriptor*> membersById;  // how a call finds its adapter
};
