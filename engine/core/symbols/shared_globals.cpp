#include "core/symbols/shared_globals.h"

#include <algorithm>
#include <cstring>

#include "core/codes/types.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "core/memory/cells.h"
#include "core/memory/layout.h"
#include "core/modules/signatures.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/values/variant.h"
#include "platform/letter_case.h"

namespace {

constexpr ORX_DATATYPE arrayFlags = ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC;
constexpr uint16_t ownsText = 0x12, ownsObject = 0x42, isConstant = 0x20, givenByHost = 0x200;

[[noreturn]] void throwMismatch(orxInstance& instance, int16_t code, std::string_view name) {
    throw orxError(code, formatErrorText(&instance, code, {name}));
}

uint16_t storageSize(ORX_DATATYPE type, uint16_t declaredSize) {
    if (type & arrayFlags) return sizeof(ORX_DESCR);
    TypeCode code = typeCodeOf(type);
    if (isObjectType(code)) return sizeof(ObjectCell);
    return code == TypeCode::String ? uint16_t{sizeof(ORX_DESCR)} : declaredSize;
}

ORX_DATATYPE withHandle(ORX_DATATYPE type, uint16_t handle) {
    return (type & 0xffff) | makeType(TypeCode::None, handle);
}

bool isRecord(ORX_DATATYPE type) {
    return typeCodeOf(type) == TypeCode::Record;
}

// Of a value that a host gives.
uint16_t flagsOfHostType(ORX_DATATYPE type) {
    switch (TypeCode(type & 0xffff)) {
        case TypeCode::Integer:
        case TypeCode::Long:
        case TypeCode::Single:
        case TypeCode::Double:
        case TypeCode::Currency:
        case TypeCode::FixedString: return 0;
        case TypeCode::String:
        case TypeCode::Variant: return ownsText;
        case TypeCode::Class: return ownsObject;
        default: throw orxError(Message::BadProcedureArgument);
    }
}

uint32_t constantSignature(ORX_DATATYPE type, const void* value, uint16_t size) {
    if (typeCodeOf(type) != TypeCode::String) return constSignature(type, value, size);
    std::string_view text = textOf(*static_cast<const ORX_DESCR*>(value));
    return constSignature(type, text.data(), text.size());
}

void* hostObject(const void* value) {
    void* object = *static_cast<void* const*>(value);
    if (object && !orxInScriptMemory(object)) throw orxError(Message::BadProcedureArgument);
    return object;
}

void copyFromHost(SharedGlobal& global, const void* value) {
    switch (typeCodeOf(global.type)) {
        case TypeCode::String:
            writeAt<ORX_DESCR>(global.value,
                               newStringDescr(*global.owner, textOf(*static_cast<const ORX_DESCR*>(value))));
            break;
        case TypeCode::Variant: {
            auto& copy = *reinterpret_cast<ORX_VARIANT*>(global.value);
            ORX_ERROR error = copyVariant(*global.owner, copy, *static_cast<const ORX_VARIANT*>(value));
            if (error) throw orxError(error);
            break;
        }
        default: std::memcpy(global.value, value, global.size);
    }
}

}  // namespace

SharedGlobal::SharedGlobal(orxInstance* instance, std::string_view globalName, ORX_DATATYPE dataType,
                           uint16_t dataFlags, uint16_t dataSize)
    : Symbol(instance, globalName, SymbolKind::Variable),
      flags(dataFlags),
      size(dataSize),
      value(static_cast<uint8_t*>(instance->Heap().Alloc(dataSize))) {
    if (!value) throw orxError(Message::OutOfMemory);
    type = dataType;
    storage = StorageKind::Global;
    if (HostClass* objectClass = ObjectClass()) objectClass->AddUse();
}

SharedGlobal::~SharedGlobal() {
    Apply(DataOperation::Release);
    if (HostClass* objectClass = ObjectClass()) objectClass->ReleaseUse();
    orxHeap::Free(value);
}

ORX_ERROR SharedGlobal::Apply(DataOperation operation) {
    VariableLayout layout{flags, {{type, 0, flags, 0}}};
    return applyDataOpToBlock(*owner, owner->globals->Types(), layout, value, value, operation);
}

HostClass* SharedGlobal::ObjectClass() const {
    if (!isObjectType(type)) return nullptr;
    return classFromType(*owner, type & arrayFlags ? owner->globals->Types().Array(type).elementType : type);
}

SharedGlobals::SharedGlobals(orxInstance& owner) : instance(owner), globals(owner.names->IsCaseSensitive()) {}

void SharedGlobals::Check(const GlobalDeclaration& declaration) const {
    const SharedGlobal* global = Find(declaration.name);
    if (!global) return;
    ORX_DATATYPE type = declaration.variable.type;
    bool isSame = global->signature == declaration.signature;
    if (isSame && isRecord(type)) CheckRecord(declaration.types, type);
    if (!isSame || !isSameType(declaration.types, type, Types(), global->type))
        throwMismatch(instance, Message::GlobalVariableTypeMismatch, declaration.name);
}

void SharedGlobals::CheckRecord(const DataTypes& from, ORX_DATATYPE type) const {
    if (type & arrayFlags) type = from.Array(type).elementType;
    const ModuleRecord& record = from.Record(type);
    uint16_t index;
    const ModuleRecord* known = FindRecord(record.name, index);
    if (known && known->signature != record.signature)
        throwMismatch(instance, Message::RecordTypeMismatch, record.name);
}

SharedGlobal& SharedGlobals::Declare(const GlobalDeclaration& declaration) {
    Check(declaration);
    SharedGlobal* global = Find(declaration.name);
    if (!global) {
        ORX_DATATYPE type = Import(declaration.types, declaration.variable.type);
        uint16_t flags = declaration.variable.flags;
        if (typeCodeOf(type) == TypeCode::String) flags |= ownsText;
        auto made = std::make_unique<SharedGlobal>(&instance, declaration.name, type, flags,
                                                   storageSize(type, declaration.size));
        made->signature = declaration.signature;
        if (!(flags & isConstant)) {
            if (ORX_ERROR error = made->Apply(DataOperation::Initialise)) throw orxError(error);
        } else if (typeCodeOf(type) == TypeCode::String) {
            writeAt<ORX_DESCR>(made->value, newStringDescr(instance, declaration.constant));
        } else {
            std::memcpy(made->value, declaration.constant.data(),
                        std::min<std::size_t>(declaration.constant.size(), made->size));
        }
        global = &Insert(std::move(made));
    }
    ++global->users;
    return *global;
}

void SharedGlobals::Release(std::string_view name) {
    if (SharedGlobal* global = Find(name)) --global->users;
}

void SharedGlobals::SetFromHost(std::string_view name, ORX_DATATYPE type, const void* value, uint16_t flags) {
    uint16_t size = valueSize(type), variableFlags = flagsOfHostType(type);
    bool isObject = typeCodeOf(type) == TypeCode::Class;
    if (isObject && !classFromType(instance, type)) throw orxError(Message::BadProcedureArgument);
    void* object = isObject ? hostObject(value) : nullptr;
    if (flags & 1) variableFlags |= isConstant;
    if (flags & 2) variableFlags |= givenByHost;
    uint32_t signature =
        flags & 1 ? constantSignature(type, value, size) : typeSignature({instance, types}, type);
    SharedGlobal* global = Find(name);
    if (global && (global->signature != signature || global->type != type))
        throwMismatch(instance, Message::GlobalVariableTypeMismatch, name);
    auto made = std::make_unique<SharedGlobal>(&instance, name, type, variableFlags, size);
    made->signature = signature;
    if (!isObject) copyFromHost(*made, value);
    if (global)
        std::swap_ranges(global->value, global->value + global->size,
                         made->value);  // the old value goes with it
    else
        global = &Insert(std::move(made));
    global->isOfHost = true;
    // The reference is taken over last, when nothing can fail any more.
    if (isObject) writeAt<ObjectCell>(global->value, {object, typeHandleOf(type), 0});
}

SharedGlobal& SharedGlobals::Insert(std::unique_ptr<SharedGlobal> global) {
    std::size_t bytes = std::size_t(roundToCells(global->size));
    if (usedBytes + bytes > valueLimit) throw orxError(Message::OutOfMemory);
    SharedGlobal& inserted = *globals.Insert(std::move(global));
    usedBytes += bytes;
    return inserted;
}

void SharedGlobals::Free(SharedGlobal& global) {
    usedBytes -= std::size_t(roundToCells(global.size));
    globals.Remove(global);
}

// An object that is let go may load modules of its host, which need some of the variables again.
void SharedGlobals::FreeAll(bool alsoThoseOfHost) {
    auto firstWhere = [this](auto isWanted) {
        auto* global = static_cast<SharedGlobal*>(globals.First());
        while (global && !isWanted(*global)) global = static_cast<SharedGlobal*>(global->next);
        return global;
    };
    auto isUnused = [&](const SharedGlobal& global) {
        return !global.users && (alsoThoseOfHost || !global.isOfHost);
    };
    while (SharedGlobal* global = firstWhere(isUnused)) Free(*global);
    // Globals of the host have no records.
    if (!firstWhere([](const SharedGlobal& global) { return !global.isOfHost; })) types.clear();
}

bool SharedGlobals::AreInUse() const {
    for (const Symbol* symbol = globals.First(); symbol; symbol = symbol->next)
        if (static_cast<const SharedGlobal*>(symbol)->users) return true;
    return false;
}

ORX_DATATYPE SharedGlobals::Import(const DataTypes& from, ORX_DATATYPE type) {
    if (type & arrayFlags) {
        ModuleArray array = from.Array(type);
        array.elementType = Import(from, array.elementType);
        types.emplace_back(std::move(array));
        return withHandle(type, uint16_t(types.size() - 1));
    }
    if (isRecord(type)) return withHandle(type, ImportRecord(from, from.Record(type)));
    return isObjectType(type) ? withHandle(type, from.ClassHandle(type)) : type;
}

const ModuleRecord* SharedGlobals::FindRecord(std::string_view name, uint16_t& index) const {
    for (std::size_t i = 0; i < types.size(); ++i) {
        const auto* record = std::get_if<ModuleRecord>(&types[i]);
        if (!record) continue;
        if (globals.IsCaseSensitive() ? record->name != name : !platform::equalNoCase(record->name, name))
            continue;
        index = uint16_t(i);
        return record;
    }
    return nullptr;
}

uint16_t SharedGlobals::ImportRecord(const DataTypes& from, const ModuleRecord& record) {
    uint16_t index;
    if (const ModuleRecord* known = FindRecord(record.name, index)) {
        if (known->signature != record.signature)
            throwMismatch(instance, Message::RecordTypeMismatch, record.name);
        return index;
    }
    ModuleRecord copy = record;
    for (ModuleVariable& member : copy.members) member.type = Import(from, member.type);
    types.emplace_back(std::move(copy));
    return uint16_t(types.size() - 1);
}

static InstanceStep startGlobals(InstanceMoment::StartModules, [](orxInstance& instance) -> ORX_ERROR {
    instance.globals = new SharedGlobals(instance);
    return 0;
});

static InstanceStep stopGlobals(InstanceMoment::StopGlobals, [](orxInstance& instance) -> ORX_ERROR {
    if (instance.globals) instance.globals->FreeAll();  // objects that go may look at the other variables
    delete instance.globals;
    instance.globals = nullptr;
    return 0;
});
