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
    Symbol* symbol = nullptr;
    bool hostWasAsked = false;
};

// A placeholder only says that the host was asked: a later table may know the name meanwhile.
Found search(const NameScopes& names, std::string_view name, Wanted wanted) {
    using Table = SymbolTable NameScopes::*;
    static constexpr Table ofNames[] = {&NameScopes::localNames, &NameScopes::unitNames,
                                        &NameScopes::temporaryNames, &NameScopes::registeredNames};
    static constexpr Table ofTypes[] = {&NameScopes::dialogTypes, &NameScopes::unitTypes,
                                        &NameScopes::temporaryTypes, &NameScopes::registeredTypes};
    Found found;
    std::span<const Table> tables = wanted == Wanted::Name ? ofNames : ofTypes;
    if (otherThreadCompiles(names.owner)) tables = tables.last(1);
    for (Table table : tables) {
        Symbol* symbol = (names.*table).Find(name);
        if (symbol && symbol->kind != SymbolKind::Placeholder) return {symbol, false};
        if (symbol) found.hostWasAsked = true;
    }
    if (wanted == Wanted::Name && names.IsCaseSensitive())
        found.symbol = names.registeredNames.Find(builtinSpelling(name));
    return found;
}

// While the host is asked for a name, what it registers is meant to stay.
class NameCallbackMoment {
public:
    explicit NameCallbackMoment(NameScopes& nameScopes) : names(nameScopes), before(names.moment) {
        names.moment = RegistrationMoment::NameCallback;
    }
    ~NameCallbackMoment() { names.moment = before; }

private:
    NameScopes& names;
    RegistrationMoment before;
};

Answer askHost(orxInstance& instance, char* name, Wanted wanted) {
    NameCallbackMoment moment(*instance.names);
    NamesPause pause(instance);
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

void rememberUnknown(orxInstance& instance, std::string_view name, Wanted wanted) {
    if (otherThreadCompiles(instance)) return;
    NameScopes& names = *instance.names;
    SymbolTable& types =
        instance.HasFlag(ORX_INSTANCE_TEMPORARY_NAMES) ? names.temporaryTypes : names.registeredTypes;
    (wanted == Wanted::Name ? names.temporaryNames : types)
        .Insert(std::make_unique<Symbol>(&instance, name, SymbolKind::Placeholder));
}

Symbol* lookup(std::string_view name, orxInstance& instance, AskHost ask, Wanted wanted) {
    Found found = search(*instance.names, name, wanted);
    bool isSettled = found.symbol || found.hostWasAsked || ask == AskHost::No;
    if (isSettled || instance.callbacks.byKind[ORX_CALLBACK_NAME].empty()) return found.symbol;
    char buffer[nameBufferSize];
    copyText(name, buffer, sizeof buffer);
    switch (askHost(instance, buffer, wanted)) {
        case Answer::Defined: return search(*instance.names, buffer, wanted).symbol;
        case Answer::Unknown: rememberUnknown(instance, name, wanted); break;
        case Answer::NotDefined: break;
    }
    return nullptr;
}

Symbol* withoutPlaceholder(Symbol* symbol) {
    return symbol && symbol->kind != SymbolKind::Placeholder ? symbol : nullptr;
}

HostClass* classFromHandle(orxInstance& instance, uint16_t handle) {
    TypeDescriptor* type = descriptorFromTypeHandle(instance, handle);
    return type && typeCodeOf(type->type) == TypeCode::Class ? static_cast<HostClass*>(type) : nullptr;
}

}  // namespace

Symbol* lookupSymbol(std::string_view name, orxInstance& instance, AskHost ask) {
    return lookup(name, instance, ask, Wanted::Name);
}

TypeDescriptor* lookupType(std::string_view name, orxInstance& instance, AskHost ask) {
    return static_cast<TypeDescriptor*>(lookup(name, instance, ask, Wanted::Type));
}

ORX_DATATYPE getNamedTypeWord(orxInstance& instance, std::string_view name, bool alsoHidden) {
    if (const TypeDescriptor* type = lookupType(name, instance)) {
        return !alsoHidden && hasClassFlag(instance, type->type, classHidden) ? 0 : type->type;
    }
    NameCallbackMoment moment(*instance.names);
    NamesPause pause(instance);
    for (ORX_ENTRY callback : instance.callbacks.byKind[ORX_CALLBACK_TYPE]) {
        ORX_DATATYPE type =
            reinterpret_cast<ORX_TYPE_CALLBACK>(callback)(std::string(name).c_str(), &instance);
        instance.RaiseStoredError();
        if (type) return type;
    }
    return 0;
}

Symbol* findRegisteredSymbol(std::string_view name, orxInstance& instance) {
    return withoutPlaceholder(instance.names->temporaryNames.Find(name));
}

Symbol* findBuiltinSymbol(std::string_view name, orxInstance& instance) {
    const SymbolTable& names = instance.names->registeredNames;
    Symbol* symbol = names.Find(name);
    return symbol || !names.IsCaseSensitive() ? symbol : names.Find(builtinSpelling(name));
}

TypeDescriptor* descriptorFromTypeHandle(orxInstance& instance, uint16_t handle) {
    return instance.names->typeHandles.Descriptor(handle);
}

HostClass* classFromType(orxInstance& instance, ORX_DATATYPE type) {
    return isObjectType(type) ? classFromHandle(instance, typeHandleOf(type)) : nullptr;
}

int derivationSteps(orxInstance& instance, uint16_t derived, uint16_t base) {
    if (derived == 0 || derived == base) return 0;
    int steps = 0;
    for (const HostClass* type = classFromHandle(instance, derived); type; type = type->parent, ++steps)
        if (type->handle == base) return steps;
    return -1;
}

bool isDerivedFrom(orxInstance& instance, uint16_t derived, uint16_t base) {
    return derivationSteps(instance, derived, base) >= 0;
}

uint16_t commonBaseClass(orxInstance& instance, uint16_t first, uint16_t second) {
    if (isDerivedFrom(instance, first, second)) return second;
    for (const HostClass* type = classFromHandle(instance, first); type; type = type->parent)
        if (isDerivedFrom(instance, second, type->handle)) return type->handle;
    return 0;
}

bool allowsCheckedObjectConversion(orxInstance& instance, uint16_t from, uint16_t to) {
    const HostClass* type = classFromHandle(instance, commonBaseClass(instance, from, to));
    while (type && !(type->classFlags & classCheckedConversions)) type = type->parent;
    return type;
}

bool hasClassFlag(orxInstance& instance, ORX_DATATYPE type, uint16_t flag) {
    const HostClass* found = classFromType(instance, type);
    return found && (found->classFlags & flag);
}

void declareMe(ORX_DATATYPE classType, orxInstance& instance) {
    if (classType == ORX_DATATYPE_VOID) return;
    NameScopes& names = *instance.names;
    auto declare = [&](const char* spelling) {
        auto me = std::make_unique<VariableSymbol>(&instance, spelling);
        me->type = classType;
        me->storage = StorageKind::Module;
        me->flags = variableMe;
        names.temporaryNames.Insert(std::move(me));
    };
    declare("me");
    if (!names.IsCaseSensitive()) return;
    for (const char* spelling : {"Me", "ME", "mE"}) declare(spelling);
}
