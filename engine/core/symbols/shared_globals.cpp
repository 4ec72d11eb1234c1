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

[[noreturn]] void ThrowMismatch(orxInstance& instance, int16_t code, std::string_view name) {
    throw orxError(code, FormatErrorText(&instance, code, {name}));
}

uint16_t StorageSize(ORX_DATATYPE type, uint16_t declaredSize) {
    if (type & arrayFlags) return sizeof(ORX_DESCR);
    orxTypeCode code = orxTypeCodeOf(type);
    if (orxIsObjectType(code)) return sizeof(orxObjectCell);
    return code == orxTypeCode::String ? uint16_t{sizeof(ORX_DESCR)} : declaredSize;
}

ORX_DATATYPE WithHandle(ORX_DATATYPE type, uint16_t handle) {
    return (type & 0xffff) | orxMakeType(orxTypeCode::None, handle);
}

bool IsRecord(ORX_DATATYPE type) {
    return orxTypeCodeOf(type) == orxTypeCode::Record;
}

struct HostType {
    uint16_t size = 0, flags = 0;
};

HostType DescribeHostType(ORX_DATATYPE type) {
    switch (orxTypeCode(type & 0xffff)) {
        case orxTypeCode::Integer: return {2};
        case orxTypeCode::Long:
        case orxTypeCode::Single: return {4};
        case orxTypeCode::Double:
        case orxTypeCode::Currency: return {8};
        case orxTypeCode::FixedString: return {orxFixedLengthOf(type)};
        case orxTypeCode::String: return {sizeof(ORX_DESCR), ownsText};
        case orxTypeCode::Variant: return {sizeof(ORX_VARIANT), ownsText};
        case orxTypeCode::Class: return {sizeof(orxObjectCell), ownsObject};
        default: throw orxError(Message::BadProcedureArgument);
    }
}

uint32_t ConstantSignature(ORX_DATATYPE type, const void* value, uint16_t size) {
    if (orxTypeCodeOf(type) != orxTypeCode::String) return orxConstSignature(type, value, size);
    std::string_view text = orxTextOf(*static_cast<const ORX_DESCR*>(value));
    return orxConstSignature(type, text.data(), text.size());
}

void* HostObject(const void* value) {
    void* object = *static_cast<void* const*>(value);
    if (object && !orxInScriptMemory(object)) throw orxError(Message::BadProcedureArgument);
    return object;
}

void CopyFromHost(orxSharedGlobal& global, const void* value) {
    switch (orxTypeCodeOf(global.type)) {
        case orxTypeCode::String:
            orxWrite<ORX_DESCR>(
                global.value,
                NewStringDescr(*global.owner, orxTextOf(*static_cast<const ORX_DESCR*>(value))));
            break;
        case orxTypeCode::Variant: {
            auto& copy = *reinterpret_cast<ORX_VARIANT*>(global.value);
            ORX_ERROR error = CopyVariant(*global.owner, copy, *static_cast<const ORX_VARIANT*>(value));
            if (error) throw orxError(error);
            break;
        }
        default: std::memcpy(global.value, value, global.size);
    }
}

}  // namespace

orxSharedGlobal::orxSharedGlobal(orxInstance* instance, std::string_view globalName, ORX_DATATYPE dataType,
                                 uint16_t dataFlags, uint16_t dataSize)
    : orxSymbol(instance, globalName, orxSymbolKind::Variable),
      flags(dataFlags),
      size(dataSize),
      value(static_cast<uint8_t*>(instance->Heap().Alloc(dataSize))) {
    if (!value) throw orxError(Message::OutOfMemory);
    type = dataType;
    storage = orxStorageKind::Global;
    if (orxClass* objectClass = ObjectClass()) objectClass->AddUse();
}

orxSharedGlobal::~orxSharedGlobal() {
    Apply(orxDataOperation::Release);
    if (orxClass* objectClass = ObjectClass()) objectClass->ReleaseUse();
    orxHeap::Free(value);
}

ORX_ERROR orxSharedGlobal::Apply(orxDataOperation operation) {
    orxVariableLayout layout{flags, {{type, 0, flags, 0}}};
    return ApplyDataOpToBlock(*owner, owner->globals->Types(), layout, value, value, operation);
}

orxClass* orxSharedGlobal::ObjectClass() const {
    if (!orxIsObjectType(type)) return nullptr;
    return ClassFromType(*owner, type & arrayFlags ? owner->globals->Types().Array(type).elementType : type);
}

orxSharedGlobals::orxSharedGlobals(orxInstance& owner)
    : instance(owner), globals(owner.names->IsCaseSensitive()) {}

void orxSharedGlobals::Check(const orxGlobalDeclaration& declaration) const {
    const orxSharedGlobal* global = Find(declaration.name);
    if (!global) return;
    ORX_DATATYPE type = declaration.variable.type;
    bool isSame = global->signature == declaration.signature;
    if (isSame && IsRecord(type)) CheckRecord(declaration.types, type);
    if (!isSame || !orxIsSameType(declaration.types, type, Types(), global->type))
        ThrowMismatch(instance, Message::GlobalVariableTypeMismatch, declaration.name);
}

void orxSharedGlobals::CheckRecord(const orxDataTypes& from, ORX_DATATYPE type) const {
    if (type & arrayFlags) type = from.Array(type).elementType;
    const orxModuleRecord& record = from.Record(type);
    uint16_t index;
    const orxModuleRecord* known = FindRecord(record.name, index);
    if (known && known->signature != record.signature)
        ThrowMismatch(instance, Message::RecordTypeMismatch, record.name);
}

orxSharedGlobal& orxSharedGlobals::Declare(const orxGlobalDeclaration& declaration) {
    Check(declaration);
    orxSharedGlobal* global = Find(declaration.name);
    if (!global) {
        ORX_DATATYPE type = Import(declaration.types, declaration.variable.type);
        uint16_t flags = declaration.variable.flags;
        if (orxTypeCodeOf(type) == orxTypeCode::String) flags |= ownsText;
        auto made = std::make_unique<orxSharedGlobal>(&instance, declaration.name, type, flags,
                                                      StorageSize(type, declaration.size));
        made->signature = declaration.signature;
        if (!(flags & isConstant)) {
            if (ORX_ERROR error = made->Apply(orxDataOperation::Initialise)) throw orxError(error);
        } else if (orxTypeCodeOf(type) == orxTypeCode::String) {
            orxWrite<ORX_DESCR>(made->value, NewStringDescr(instance, declaration.constant));
        } else {
            std::memcpy(made->value, declaration.constant.data(),
                        std::min<std::size_t>(declaration.constant.size(), made->size));
        }
        global = &Insert(std::move(made));
    }
    ++global->users;
    return *global;
}

void orxSharedGlobals::Release(std::string_view name) {
    if (orxSharedGlobal* global = Find(name)) --global->users;
}

void orxSharedGlobals::SetFromHost(std::string_view name, ORX_DATATYPE type, const void* value,
                                   uint16_t flags) {
    HostType described = DescribeHostType(type);
    bool isObject = orxTypeCodeOf(type) == orxTypeCode::Class;
    if (isObject && !ClassFromType(instance, type)) throw orxError(Message::BadProcedureArgument);
    void* object = isObject ? HostObject(value) : nullptr;
    if (flags & 1) described.flags |= isConstant;
    if (flags & 2) described.flags |= givenByHost;
    uint32_t signature = flags & 1 ? ConstantSignature(type, value, described.size)
                                   : orxTypeSignature({instance, types}, type);
    orxSharedGlobal* global = Find(name);
    if (global && (global->signature != signature || global->type != type))
        ThrowMismatch(instance, Message::GlobalVariableTypeMismatch, name);
    auto made = std::make_unique<orxSharedGlobal>(&instance, name, type, described.flags, described.size);
    made->signature = signature;
    if (!isObject) CopyFromHost(*made, value);
    if (global)
        std::swap_ranges(global->value, global->value + global->size,
                         made->value);  // the old value goes with it
    else
        global = &Insert(std::move(made));
    // The reference is taken over last, when nothing can fail any more.
    if (isObject) orxWrite<orxObjectCell>(global->value, {object, orxTypeHandleOf(type), 0});
}

orxSharedGlobal& orxSharedGlobals::Insert(std::unique_ptr<orxSharedGlobal> global) {
    std::size_t bytes = std::size_t(orxRoundToCells(global->size));
    if (usedBytes + bytes > valueLimit) throw orxError(Message::OutOfMemory);
    orxSharedGlobal& inserted = *globals.Insert(std::move(global));
    usedBytes += bytes;
    return inserted;
}

void orxSharedGlobals::Free(orxSharedGlobal& global) {
    usedBytes -= std::size_t(orxRoundToCells(global.size));
    globals.Remove(global);
}

// An object that is let go may load modules of its host, which need some of the variables again.
void orxSharedGlobals::FreeAll() {
    auto firstUnused = [this] {
        auto* global = static_cast<orxSharedGlobal*>(globals.First());
        while (global && global->users) global = static_cast<orxSharedGlobal*>(global->next);
        return global;
    };
    while (orxSharedGlobal* global = firstUnused()) Free(*global);
    if (!globals.First()) types.clear();
}

bool orxSharedGlobals::AreInUse() const {
    for (const orxSymbol* symbol = globals.First(); symbol; symbol = symbol->next)
        if (static_cast<const orxSharedGlobal*>(symbol)->users) return true;
    return false;
}

ORX_DATATYPE orxSharedGlobals::Import(const orxDataTypes& from, ORX_DATATYPE type) {
    if (type & arrayFlags) {
        orxModuleArray array = from.Array(type);
        array.elementType = Import(from, array.elementType);
        types.emplace_back(std::move(array));
        return WithHandle(type, uint16_t(types.size() - 1));
    }
    if (IsRecord(type)) return WithHandle(type, ImportRecord(from, from.Record(type)));
    return orxIsObjectType(type) ? WithHandle(type, from.ClassHandle(type)) : type;
}

const orxModuleRecord* orxSharedGlobals::FindRecord(std::string_view name, uint16_t& index) const {
    for (std::size_t i = 0; i < types.size(); ++i) {
        const auto* record = std::get_if<orxModuleRecord>(&types[i]);
        if (!record) continue;
        if (globals.IsCaseSensitive() ? record->name != name : !platform::equalNoCase(record->name, name))
            continue;
        index = uint16_t(i);
        return record;
    }
    return nullptr;
}

uint16_t orxSharedGlobals::ImportRecord(const orxDataTypes& from, const orxModuleRecord& record) {
    uint16_t index;
    if (const orxModuleRecord* known = FindRecord(record.name, index)) {
        if (known->signature != record.signature)
            ThrowMismatch(instance, Message::RecordTypeMismatch, record.name);
        return index;
    }
    orxModuleRecord copy = record;
    for (orxModuleVariable& member : copy.members) member.type = Import(from, member.type);
    types.emplace_back(std::move(copy));
    return uint16_t(types.size() - 1);
}

static orxInstanceStep startGlobals(orxInstanceMoment::StartModules, [](orxInstance& instance) -> ORX_ERROR {
    instance.globals = new orxSharedGlobals(instance);
    return 0;
});

static orxInstanceStep stopGlobals(orxInstanceMoment::StopGlobals, [](orxInstance& instance) -> ORX_ERROR {
    if (instance.globals) instance.globals->FreeAll();  // objects that go may look at the other variables
    delete instance.globals;
    instance.globals = nullptr;
    return 0;
});
