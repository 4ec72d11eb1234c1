#include "core/symbols/host_class.h"

#include <algorithm>

#include "core/instance/instance.h"
#include "core/symbols/name_scopes.h"
#include "core/symbols/names_pause.h"
#include "platform/letter_case.h"

int orxSpecialMemberIndex(std::string_view name) {
    constexpr std::string_view names[] = {
        "_new",           "_addRef", "_decRef", "_getInstanceData", "_putInstanceData",
        "_dynamicInvoke", "_typeOf", "_cvtype"};
    auto found = std::find_if(std::begin(names), std::end(names), [name](std::string_view special) {
        return platform::equalNoCase(special, name);
    });
    return found == std::end(names) ? -1 : int(found - names);
}

static orxProcedureSymbol* asMember(orxSymbol* symbol) {
    return symbol && symbol->kind == orxSymbolKind::Procedure ? static_cast<orxProcedureSymbol*>(symbol)
                                                              : nullptr;
}

orxProcedureSymbol* orxClass::FindRegisteredMember(std::string_view member) {
    orxLockGuard guard(membersLock);
    return asMember(members.Find(member));
}

orxProcedureSymbol* orxClass::FindMember(std::string_view member) {
    orxSymbol* found = members.Find(member);
    if (found || !onMissingMember) return asMember(found);
    std::string asked(member);
    int16_t answer = 0;
    {
        orxNamesPause pause(*owner);
        answer = onMissingMember(type, data, asked.empty() ? nullptr : asked.c_str(), owner);
    }
    owner->RaiseStoredError();
    if (answer == 1) return FindRegisteredMember(member);
    if (answer != 0) return nullptr;
    orxLockGuard guard(membersLock);
    members.Insert(std::make_unique<orxSymbol>(owner, member, orxSymbolKind::Placeholder));
    return nullptr;
}

orxProcDescriptor* orxClass::SpecialMember(orxSpecialMember which) const {
    for (const orxClass* type = this; type; type = type->parent) {
        const orxProcedureSymbol* member = type->specialMembers[std::size_t(which)];
        if (member && member->overloads) return member->overloads.get();
    }
    return nullptr;
}

template <typename Test>
const orxProcDescriptor* orxClass::FindForm(Test&& isIt) const {
    orxLockGuard guard(membersLock);
    for (orxSymbol* symbol = members.First(); symbol; symbol = symbol->next) {
        const orxProcedureSymbol* member = asMember(symbol);
        for (const orxProcDescriptor* form = member ? member->overloads.get() : nullptr; form;
             form = form->next.get())
            if (isIt(*form)) return form;
    }
    return nullptr;
}

static bool isMemberFunction(const orxProcDescriptor& form) {
    return form.bindingKind <= uint16_t(orxBindingKind::Member);
}

const orxProcDescriptor* orxClass::FindMemberById(uint32_t id) const {
    const orxProcDescriptor* found = FindForm(
        [id](const orxProcDescriptor& form) { return isMemberFunction(form) && form.memberId == id; });
    // Reserved methods have no adapter, whatever a damaged module says.
    bool isReserved = std::ranges::any_of(specialMembers, [found](const orxProcedureSymbol* special) {
        return special && special->overloads.get() == found;
    });
    return isReserved ? nullptr : found;
}

const orxProcDescriptor* orxClass::FindAutomationMember(uint32_t id, int32_t invokeKind) const {
    return FindForm([=](const orxProcDescriptor& form) {
        return form.bindingKind == uint16_t(orxBindingKind::Dispatch) && form.memberId == id &&
               form.invokeKind == invokeKind;
    });
}

orxProcedureSymbol& orxClass::AddMember(std::string_view name, std::unique_ptr<orxProcDescriptor> form) {
    orxLockGuard guard(membersLock);
    orxProcedureSymbol* member = FindRegisteredMember(name);
    if (!member) member = members.Insert(std::make_unique<orxProcedureSymbol>(owner, name));
    bool hasId = form->bindingKind <= uint16_t(orxBindingKind::Member);
    if (hasId) lastMemberId = std::max(lastMemberId, uint16_t(form->memberId));
    member->AddOverload(std::move(form));
    if (int special = orxSpecialMemberIndex(name); special >= 0)
        specialMembers[std::size_t(special)] = member;
    return *member;
}

void orxClass::RemoveMember(orxProcedureSymbol& member) {
    orxLockGuard guard(membersLock);
    std::replace(specialMembers.begin(), specialMembers.end(), &member,
                 static_cast<orxProcedureSymbol*>(nullptr));
    member.RemoveOverloads([](const orxProcDescriptor&) { return true; });
    members.Remove(member);
}

void orxClass::Unbind() {
    orxLockGuard guard(membersLock);
    orxTypeDescriptor::Unbind();
    DropFormlessMembers();
}

void orxClass::DropFormlessMembers() {
    for (orxProcedureSymbol*& special : specialMembers)
        if (special && !special->overloads) special = nullptr;
    orxRemoveFormless(members);
}

bool orxClass::Clean(orxUnregisterNotice notice) {
    orxNameScopes& names = *owner->names;
    if (parent && parent->storage == orxStorageKind::SetAside) {
        if (notice) notice(owner, 1, name.c_str(), nullptr);
        names.SetAside(*this, names.registeredTypes);
        return true;
    }
    for (orxSymbol *symbol = members.First(), *next; symbol; symbol = next) {
        next = symbol->next;
        orxProcedureSymbol* member = asMember(symbol);
        if (!member || !member->NeedsSetAsideType()) continue;
        if (notice) notice(owner, 0, name.c_str(), member->name.empty() ? nullptr : member->name.c_str());
        RemoveMember(*member);
    }
    return false;
}

// Only what the engine itself calls stays, until the instance ends.
void orxClass::KeepForObjects() {
    if (IsInUse() || !SpecialMember(orxSpecialMember::DecRef)) return;
    AddUse();
    onMissingMember = nullptr;
    for (orxSymbol *symbol = members.First(), *next; symbol; symbol = next) {
        next = symbol->next;
        orxProcedureSymbol* member = asMember(symbol);
        if (member && orxSpecialMemberIndex(member->name) < 0) RemoveMember(*member);
    }
}

void orxClass::SetParent(orxClass* newParent) {
    if (IsInUse()) {
        if (newParent) newParent->AddUse();
        if (parent) parent->ReleaseUse();
    }
    parent = newParent;
}

void orxClass::AddUse() {
    orxLockGuard guard(membersLock);
    if (useCount++ > 0) return;
    wasUsed = true;
    if (parent) parent->AddUse();
    LoadSpecialMembers();
}

void orxClass::ReleaseUse() {
    orxLockGuard guard(membersLock);
    if (--useCount > 0) return;
    for (ORX_LIBRARY library : libraries) owner->FreeDll(library);
    libraries.clear();
    if (parent) parent->ReleaseUse();
}

void orxClass::LoadSpecialMembers() {
    for (const orxProcedureSymbol* member : specialMembers) {
        orxProcDescriptor* form = member ? member->overloads.get() : nullptr;
        if (!form || form->bindingKind != uint16_t(orxBindingKind::Library)) continue;
        form->entry = nullptr;
        ORX_LIBRARY library = owner->LoadDll(form->library.c_str());
        if (!library) continue;
        libraries.push_back(library);
        form->entry = owner->GetDllProc(library, form->EntryText().c_str());
    }
}
