#pragma once

#include <array>
#include <atomic>

#include "core/symbols/procedure_symbol.h"
#include "core/symbols/type_descriptor.h"
#include "core/threads/lock.h"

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

// A class of host objects.
class orxClass : public orxTypeDescriptor {
public:
    orxClass(orxInstance* instance, std::string_view symbolName, bool isPermanent)
        : orxTypeDescriptor(instance, symbolName, isPermanent, orxTypeCode::Class) {}

    void Unbind() override;
    bool Clean(orxUnregisterNotice notice) override;
    bool IsInUse() const override { return useCount > 0; }
    void KeepForObjects() override;

    // An empty name is the default member. The first form may ask the host for a member that is missing.
    orxProcedureSymbol* FindMember(std::string_view member);
    orxProcedureSymbol* FindRegisteredMember(std::string_view member);
    orxProcDescriptor* SpecialMember(orxSpecialMember which) const;  // its own or its nearest ancestor's
    const orxProcDescriptor* FindMemberById(uint32_t id) const;      // how a stored call finds its adapter
    const orxProcDescriptor* FindAutomationMember(uint32_t id, int32_t invokeKind) const;
    uint16_t NextMemberId() const { return uint16_t(lastMemberId + 1); }  // that no member ever had

    // An empty name makes the default member. Answers the member that has the form now.
    orxProcedureSymbol& AddMember(std::string_view member, std::unique_ptr<orxProcDescriptor> form);
    void RemoveMember(orxProcedureSymbol& member);

    void SetParent(orxClass* newParent);
    void AddUse();  // by a loaded module or an object
    void ReleaseUse();

    orxClass* parent = nullptr;
    uint16_t classFlags = 0;
    int32_t loadCheck = 0;  // goes into every module that uses the class, and back to `onLoad`
    void* data = nullptr;
    ORX_MISSINGMEMBER_CALLBACK onMissingMember = nullptr;
    ORX_CLASSLOAD_CALLBACK onLoad = nullptr;
    std::array<orxProcedureSymbol*, 8> specialMembers{};

private:
    template <typename Test>
    const orxProcDescriptor* FindForm(Test&& isIt) const;
    void DropFormlessMembers();
    void LoadSpecialMembers();  // those that are functions of a shared library

    uint16_t lastMemberId = 0;
    mutable orxLock membersLock;  // macros look for members while others are registered
    std::atomic<uint32_t> useCount = 0;
    std::vector<ORX_LIBRARY> libraries;  // while in use
};

// The place of a reserved method's name, in any letter case; -1 for other names.
int orxSpecialMemberIndex(std::string_view name);
