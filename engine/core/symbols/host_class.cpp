/*
 * Holds the members of a host class and finds them by name, by id or by automation id; a name that
 * is missing may be asked of the host. A name leads to a symbol with a chain of forms, and special
 * members such as "_new" also have a slot in `specialMembers`, which must not outlive the symbol.
 * Uses are counted per class: the first one also counts in the parent and loads the libraries of
 * the special members, and the last release undoes both.
 */
#include "core/symbols/host_class.h"

#include <algorithm>

#include "core/instance/instance.h"
#include "core/symbols/name_scopes.h"
#include "core/symbols/names_pause.h"
#include "platform/letter_case.h"

int specialMemberIndex(std::string_view name) {
    // The position is the index into `specialMembers`, so the order has to match SpecialMember.
    // "_DECREF" gives 2, and a name that isn't listed gives -1.
    constexpr std::string_view names[] = {
        "_new",           "_addRef", "_decRef", "_getInstanceData", "_putInstanceData",
        "_dynamicInvoke", "_typeOf", "_cvtype"};
    auto found = std::find_if(std::begin(names), std::end(names), [name](std::string_view special) {
        return platform::equalNoCase(special, name);
    });
    return found == std::end(names) ? -1 : int(found - names);
}

static ProcedureSymbol* asMember(Symbol* symbol) {
    return symbol && symbol->kind == SymbolKind::Procedure ? static_cast<ProcedureSymbol*>(symbol) : nullptr;
}

ProcedureSymbol* HostClass::FindRegisteredMember(std::string_view member) const {
    LockGuard guard(membersLock);
    return asMember(members.Find(member));
}

ProcedureSymbol* HostClass::FindMember(std::string_view member) {
    Symbol* found = members.Find(member);
    // A placeholder is found here as well and comes out as null, so the host isn't asked for that
    // name again.
    if (found || !onMissingMember) return asMember(found);
    // The callback takes text that ends in NUL, which a string_view doesn't promise. The default
    // member is asked for as null.
    std::string asked(member);
    int16_t answer = 0;
    {
        NamesPause pause(*owner);
        answer = onMissingMember(type, data, asked.empty() ? nullptr : asked.c_str(), owner);
    }
    owner->RaiseStoredError();
    // 1 means that the host has registered the member by now. Another non-zero answer leaves the
    // name open for a later question, while 0 settles it with a placeholder.
    if (answer == 1) return FindRegisteredMember(member);
    if (answer != 0) return nullptr;
    LockGuard guard(membersLock);
    members.Insert(std::make_unique<Symbol>(owner, member, SymbolKind::Placeholder));
    return nullptr;
}

ProcDescriptor* HostClass::FindSpecialMember(SpecialMember which) const {
    for (const HostClass* type = this; type; type = type->parent) {
        const ProcedureSymbol* member = type->specialMembers[std::size_t(which)];
        // A member that has lost its forms doesn't hide that of an ancestor. The first form of the
        // chain is the one that counts.
        if (member && member->overloads) return member->overloads.get();
    }
    return nullptr;
}

template <typename Test>
const ProcDescriptor* HostClass::FindForm(Test&& isIt) const {
    // Searches this class alone, not its ancestors, and gives the first form that passes. The lock
    // ends with the search, so it doesn't keep the returned form alive.
    LockGuard guard(membersLock);
    for (Symbol* symbol = members.First(); symbol; symbol = symbol->next) {
        const ProcedureSymbol* member = asMember(symbol);
        for (const ProcDescriptor* form = member ? member->overloads.get() : nullptr; form;
             form = form->next.get())
            if (isIt(*form)) return form;
    }
    return nullptr;
}

static bool isMemberFunction(const ProcDescriptor& form) {
    // Relies on the order of the values in BindingKind.
    return form.bindingKind <= uint16_t(BindingKind::Member);
}

const ProcDescriptor* HostClass::FindMemberById(uint32_t id) const {
    const ProcDescriptor* found =
        FindForm([id](const ProcDescriptor& form) { return isMemberFunction(form) && form.memberId == id; });
    // Reserved methods have no adapter, whatever a damaged module says.
    bool isReserved = std::ranges::any_of(specialMembers, [found](const ProcedureSymbol* special) {
        // When nothing was found, a special member without forms matches the null; the result is
        // null either way.
        return special && special->overloads.get() == found;
    });
    return isReserved ? nullptr : found;
}

const ProcDescriptor* HostClass::FindAutomationMember(uint32_t id, int32_t invokeKind) const {
    return FindForm([=](const ProcDescriptor& form) {
        // One automation id can stand for several forms, such as reading and writing a property,
        // so the kind of call has to match too.
        return form.bindingKind == uint16_t(BindingKind::Dispatch) && form.memberId == id &&
               form.invokeKind == invokeKind;
    });
}

ProcedureSymbol& HostClass::AddMember(std::string_view name, std::unique_ptr<ProcDescriptor> form) {
    // FindRegisteredMember takes the same lock again, so it has to allow that on one thread.
    LockGuard guard(membersLock);
    ProcedureSymbol* member = FindRegisteredMember(name);
    if (!member) member = members.Insert(std::make_unique<ProcedureSymbol>(owner, name));
    bool hasId = form->bindingKind <= uint16_t(BindingKind::Member);
    // Keeps the highest id so far: after 3 and 7, adding 5 leaves 7. Has to be read before the
    // form is moved away below.
    if (hasId) lastMemberId = std::max(lastMemberId, uint16_t(form->memberId));
    member->AddOverload(std::move(form));
    if (int special = specialMemberIndex(name); special >= 0) specialMembers[std::size_t(special)] = member;
    return *member;
}

void HostClass::RemoveMember(ProcedureSymbol& member) {
    LockGuard guard(membersLock);
    // The slot goes first, so that it never points to a removed symbol. `member` must not be used
    // after this method.
    std::replace(specialMembers.begin(), specialMembers.end(), &member,
                 static_cast<ProcedureSymbol*>(nullptr));
    member.RemoveOverloads([](const ProcDescriptor&) { return true; });
    members.Remove(member);
}

void HostClass::Unbind() {
    LockGuard guard(membersLock);
    TypeDescriptor::Unbind();
    DropFormlessMembers();
}

void HostClass::DropFormlessMembers() {
    // The slots are cleared before removeFormless takes away the symbols they point to.
    for (ProcedureSymbol*& special : specialMembers)
        if (special && !special->overloads) special = nullptr;
    removeFormless(members);
}

bool HostClass::Clean(UnregisterNotice notice) {
    NameScopes& names = *owner->names;
    // A class follows its parent when that is set aside. True tells the caller that the class
    // itself went; false means that it stays, perhaps with fewer members.
    if (parent && parent->storage == StorageKind::SetAside) {
        if (notice) notice(owner, 1, name.c_str(), nullptr);
        names.SetAside(*this, names.registeredTypes);
        return true;
    }
    for (Symbol *symbol = members.First(), *next; symbol; symbol = next) {
        // Read before the member can be removed, which would take its link along.
        next = symbol->next;
        ProcedureSymbol* member = asMember(symbol);
        if (!member || !member->NeedsSetAsideType()) continue;
        if (notice) notice(owner, 0, name.c_str(), member->name.empty() ? nullptr : member->name.c_str());
        RemoveMember(*member);
    }
    return false;
}

// Only what the engine itself calls stays, until the instance ends.
void HostClass::KeepForObjects() {
    if (IsInUse() || !FindSpecialMember(SpecialMember::DecRef)) return;
    // No release here matches this use, so the count stays above 0 and the libraries of the
    // special members stay loaded.
    AddUse();
    onMissingMember = nullptr;
    for (Symbol *symbol = members.First(), *next; symbol; symbol = next) {
        next = symbol->next;
        ProcedureSymbol* member = asMember(symbol);
        if (member && specialMemberIndex(member->name) < 0) RemoveMember(*member);
    }
}

void HostClass::SetParent(HostClass* newParent) {
    if (IsInUse()) {
        // The new parent gains its use before the old one loses it. With the same parent or a
        // shared ancestor the count goes from 1 to 2 and back to 1, never to 0, so its libraries
        // aren't unloaded in between.
        if (newParent) newParent->AddUse();
        if (parent) parent->ReleaseUse();
    }
    parent = newParent;
}

void HostClass::AddUse() {
    LockGuard guard(membersLock);
    // Just the step from 0 to 1 goes on to the parent: three uses of a child count 3 here and 1
    // there.
    if (useCount++ > 0) return;
    wasUsed = true;
    if (parent) parent->AddUse();
    LoadSpecialMembers();
}

void HostClass::ReleaseUse() {
    LockGuard guard(membersLock);
    // Has to be paired with an earlier AddUse. The parent is released last, after this class has
    // freed its own libraries.
    if (--useCount > 0) return;
    for (ORX_LIBRARY library : libraries) owner->FreeDll(library);
    libraries.clear();
    if (parent) parent->ReleaseUse();
}

void HostClass::LoadSpecialMembers() {
    for (const ProcedureSymbol* member : specialMembers) {
        ProcDescriptor* form = member ? member->overloads.get() : nullptr;
        if (!form || form->bindingKind != uint16_t(BindingKind::Library)) continue;
        // Cleared first, so that a library that can't be loaded leaves null and not an address
        // from an earlier load.
        form->entry = nullptr;
        ORX_LIBRARY library = owner->LoadDll(form->library.c_str());
        if (!library) continue;
        // Kept once per successful load, even if two members name the same library, so that
        // ReleaseUse frees as often as was loaded here.
        libraries.push_back(library);
        form->entry = owner->GetDllProc(library, form->EntryText().c_str());
    }
}
