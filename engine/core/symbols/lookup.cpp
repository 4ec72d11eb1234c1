#include "core/symbols/lookup.h"

#include <span>

#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "core/symbols/builtin_symbols.h"
#include "core/symbols/host_class.h"
#include "core/symbols/names_pause.h"
#include "core/symbols/registration.h"

namespace {

enum class Answer { Defined, NotDefined, Unknown };
enum class Wanted : int16_t { Type = 1, Name = 2 };

constexpr std::size_t nameBufferSize = 256;

struct Found {
    orxSymbol* symbol = nullptr;
    bool hostWasAsked = false;
};

// A placeholder only says that the host was asked: a later table may know the name meanwhile.
Found Search(const orxNameScopes& names, std::string_view name, Wanted wanted) {
    using Table = orxSymbolTable orxNameScopes::*;
    static constexpr Table ofNames[] = {&orxNameScopes::localNames, &orxNameScopes::unitNames,
                                        &orxNameScopes::temporaryNames, &orxNameScopes::registeredNames};
    static constexpr Table ofTypes[] = {&orxNameScopes::dialogTypes, &orxNameScopes::unitTypes,
                                        &orxNameScopes::temporaryTypes, &orxNameScopes::registeredTypes};
    Found found;
    uint16_t hash = orxNameHash(name, names.IsCaseSensitive());
    std::span<const Table> tables = wanted == Wanted::Name ? ofNames : ofTypes;
    if (orxOtherThreadCompiles(names.owner)) tables = tables.last(1);
    for (Table table : tables) {
        orxSymbol* symbol = (names.*table).FindHashed(name, hash);
        if (symbol && symbol->kind != orxSymbolKind::Placeholder) return {symbol, false};
        if (symbol) found.hostWasAsked = true;
    }
    if (wanted == Wanted::Name && names.IsCaseSensitive())
        found.symbol = names.registeredNames.Find(orxBuiltinSpelling(name));
    return found;
}

// While the host is asked for a name, what it registers is meant to stay.
class NameCallbackMoment {
public:
    explicit NameCallbackMoment(orxNameScopes& nameScopes) : names(nameScopes), before(names.moment) {
        names.moment = orxRegistrationMoment::NameCallback;
    }
    ~NameCallbackMoment() { names.moment = before; }

private:
    orxNameScopes& names;
    orxRegistrationMoment before;
};

Answer AskHost(orxInstance& instance, char* name, Wanted wanted) {
    NameCallbackMoment moment(*instance.names);
    orxNamesPause pause(instance);
    Answer answer = Answer::Unknown;
    for (ORX_ENTRY callback : instance.callbacks.byKind[ORX_CALLBACK_NAME]) {
        int16_t result =
            reinterpret_cast<ORX_NAME_CALLBACK>(callback)(name, static_cast<int16_t>(wanted), &instance);
        instance.RaiseStoredError();
        if (result == 1) return Answer::Defined;
        if (result == 2) answer = Answer::NotDefined;
    }
    return answer;
}

void RememberUnknown(orxInstance& instance, std::string_view name, Wanted wanted) {
    if (orxOtherThreadCompiles(instance)) return;
    orxNameScopes& names = *instance.names;
    orxSymbolTable& types =
        instance.HasFlag(ORX_INSTANCE_TEMPORARY_NAMES) ? names.temporaryTypes : names.registeredTypes;
    (wanted == Wanted::Name ? names.temporaryNames : types)
        .Insert(std::make_unique<orxSymbol>(&instance, name, orxSymbolKind::Placeholder));
}

orxSymbol* Lookup(std::string_view name, orxInstance& instance, orxAskHost ask, Wanted wanted) {
    Found found = Search(*instance.names, name, wanted);
    bool isSettled = found.symbol || found.hostWasAsked || ask == orxAskHost::No;
    if (isSettled || instance.callbacks.byKind[ORX_CALLBACK_NAME].empty()) return found.symbol;
    char buffer[nameBufferSize];
    orxCopyText(name, buffer, sizeof buffer);
    switch (AskHost(instance, buffer, wanted)) {
        case Answer::Defined: return Search(*instance.names, buffer, wanted).symbol;
        case Answer::Unknown: RememberUnknown(instance, name, wanted); break;
        case Answer::NotDefined: break;
    }
    return nullptr;
}

orxSymbol* WithoutPlaceholder(orxSymbol* symbol) {
    return symbol && symbol->kind != orxSymbolKind::Placeholder ? symbol : nullptr;
}

orxClass* ClassFromHandle(orxInstance& instance, uint16_t handle) {
    orxTypeDescriptor* type = DescriptorFromTypeHandle(instance, handle);
    return type && orxTypeCodeOf(type->type) == orxTypeCode::Class ? static_cast<orxClass*>(type) : nullptr;
}

}  // namespace

orxSymbol* LookupSymbol(std::string_view name, orxInstance& instance, orxAskHost ask) {
    return Lookup(name, instance, ask, Wanted::Name);
}

orxTypeDescriptor* LookupType(std::string_view name, orxInstance& instance, orxAskHost ask) {
    return static_cast<orxTypeDescriptor*>(Lookup(name, instance, ask, Wanted::Type));
}

ORX_DATATYPE GetNamedTypeWord(orxInstance& instance, std::string_view name, bool alsoHidden) {
    if (const orxTypeDescriptor* type = LookupType(name, instance)) {
        return !alsoHidden && HasClassFlag(instance, type->type, orxClassHidden) ? 0 : type->type;
    }
    NameCallbackMoment moment(*instance.names);
    orxNamesPause pause(instance);
    for (ORX_ENTRY callback : instance.callbacks.byKind[ORX_CALLBACK_TYPE]) {
        ORX_DATATYPE type =
            reinterpret_cast<ORX_TYPE_CALLBACK>(callback)(std::string(name).c_str(), &instance);
        instance.RaiseStoredError();
        if (type) return type;
    }
    return 0;
}

orxSymbol* FindRegisteredSymbol(std::string_view name, orxInstance& instance) {
    return WithoutPlaceholder(instance.names->temporaryNames.Find(name));
}

orxSymbol* FindBuiltinSymbol(std::string_view name, orxInstance& instance) {
    const orxSymbolTable& names = instance.names->registeredNames;
    orxSymbol* symbol = names.Find(name);
    return symbol || !names.IsCaseSensitive() ? symbol : names.Find(orxBuiltinSpelling(name));
}

orxTypeDescriptor* DescriptorFromTypeHandle(orxInstance& instance, uint16_t handle) {
    return instance.names->typeHandles.Descriptor(handle);
}

orxClass* ClassFromType(orxInstance& instance, ORX_DATATYPE type) {
    return orxIsObjectType(type) ? ClassFromHandle(instance, orxTypeHandleOf(type)) : nullptr;
}

int orxDerivationSteps(orxInstance& instance, uint16_t derived, uint16_t base) {
    if (derived == 0 || derived == base) return 0;
    int steps = 0;
    for (const orxClass* type = ClassFromHandle(instance, derived); type; type = type->parent, ++steps)
        if (type->handle == base) return steps;
    return -1;
}

bool IsDerivedFrom(orxInstance& instance, uint16_t derived, uint16_t base) {
    return orxDerivationSteps(instance, derived, base) >= 0;
}

uint16_t CommonBaseClass(orxInstance& instance, uint16_t first, uint16_t second) {
    if (IsDerivedFrom(instance, first, second)) return second;
    for (const orxClass* type = ClassFromHandle(instance, first); type; type = type->parent)
        if (IsDerivedFrom(instance, second, type->handle)) return type->handle;
    return 0;
}

bool AllowsCheckedObjectConversion(orxInstance& instance, uint16_t from, uint16_t to) {
    const orxClass* type = ClassFromHandle(instance, CommonBaseClass(instance, from, to));
    while (type && !(type->classFlags & orxClassCheckedConversions)) type = type->parent;
    return type;
}

bool HasClassFlag(orxInstance& instance, ORX_DATATYPE type, uint16_t flag) {
    const orxClass* found = ClassFromType(instance, type);
    return found && (found->classFlags & flag);
}

void DeclareMe(ORX_DATATYPE classType, orxInstance& instance) {
    if (classType == ORX_DATATYPE_VOID) return;
    orxNameScopes& names = *instance.names;
    auto declare = [&](const char* spelling) {
        auto me = std::make_unique<orxVariableSymbol>(&instance, spelling);
        me->type = classType;
        me->storage = orxStorageKind::Module;
        me->flags = orxVariableMe;
        names.temporaryNames.Insert(std::move(me));
    };
    declare("me");
    if (!names.IsCaseSensitive()) return;
    for (const char* spelling : {"Me", "ME", "mE"}) declare(spelling);
}
