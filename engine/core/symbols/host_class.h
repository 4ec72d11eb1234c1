#pragma once

#include <array>
#include <atomic>

#include "core/symbols/procedure_symbol.h"
#include "core/symbols/type_descriptor.h"
#include "core/threads/lock.h"

enum ClassFlag : uint16_t {
    classPermanent = 0x0001,
    classUnknownMembers = 0x0004,  // bound at run time
    classHidden = 0x0008,          // no type name
    classSupportsNew = 0x0010,
    classNoSubclasses = 0x0020,
    classAutomationCalls = 0x0040,
    classCheckedConversions = 0x0080,
    classOperators = 0x0100,  // operators allowed, no implicit default member
    classCreatedWithVariable = 0x0200,
    classTemporaryObjects = 0x0400,
    classNoSet = 0x0800,
    classNewTakesArguments = 0x1000,  // and Dim ... As New is refused
};

enum class SpecialMember {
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
class HostClass : public TypeDescriptor {
public:
    HostClass(orxInstance* instance, std::string_view symbolName, bool isPermanent)
        : TypeDescriptor(instance, symbolName, isPermanent, TypeCode::Class) {}

    void Unbind() override;
    bool Clean(UnregisterNotice notice) override;
    bool IsInUse() const override { return useCount > 0; }
    void KeepForObjects() override;

    // An empty name is the default member. The first form may ask the host for a member that is missing.
    ProcedureSymbol* FindMember(std::string_view member);
    ProcedureSymbol* FindRegisteredMember(std::string_view member) const;
    ProcDescriptor* FindSpecialMember(SpecialMember which) const;  // its own or its nearest ancestor's
    const ProcDescriptor* FindMemberById(uint32_t id) const;       // how a stored call finds its adapter
    const ProcDescriptor* FindAutomationMember(uint32_t id, int32_t invokeKind) const;
    uint16_t NextMemberId() const { return uint16_t(lastMemberId + 1); }  // that no member ever had

    // An empty name makes the default member. Answers the member that has the form now.
    ProcedureSymbol& AddMember(std::string_view member, std::unique_ptr<ProcDescriptor> form);
    void RemoveMember(ProcedureSymbol& member);

    void SetParent(HostClass* newParent);
    void AddUse();  // by a loaded module or an object
    void ReleaseUse();

    HostClass* parent = nullptr;
    uint16_t classFlags = 0;
    int32_t loadCheck = 0;  // goes into every module that uses the class, and back to `onLoad`
    void* data = nullptr;
    ORX_MISSINGMEMBER_CALLBACK onMissingMember = nullptr;
    ORX_CLASSLOAD_CALLBACK onLoad = nullptr;
    std::array<ProcedureSymbol*, 8> specialMembers{};

private:
    template <typename Test>
    const ProcDescriptor* FindForm(Test&& isIt) const;
    void DropFormlessMembers();
    void LoadSpecialMembers();  // if they are functions of a shared library

    uint16_t lastMemberId = 0;
    mutable ReentrantLock membersLock;  // macros look for members while the host registers more
    std::atomic<uint32_t> useCount = 0;
    std::vector<ORX_LIBRARY> libraries;  // while in use
};

// The place of a reserved method's name, in any letter case; -1 for other names.
int specialMemberIndex(std::string_view name);
