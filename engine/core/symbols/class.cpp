/*
 * Finds a special member by walking from the class up through its ancestors until one has a form.
 */
#include "core/symbols/class.h"

orxProcDescriptor* orxClass::SpecialMember(orxSpecialMember which) const {
    for (const orxClass* owner = this; owner; owner = owner->parent) {
        const orxProcedureSymbol* member = owner->specialMembers[std::size_t(which)];
        if (member && member->overloads) return member->overloads.get();
    }
    return nullptr;
}
