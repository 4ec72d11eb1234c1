#include "compiler/module/image_entries.h"

#include <optional>

#include "compiler/emit/base_types.h"
#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/modules/module_format.h"
#include "core/symbols/constant_symbol.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/values/operators.h"
#include "core/values/variant.h"

namespace {

// What variables need at run time; the lowest bits are those of orxDataOperation.
constexpr uint16_t textFlags = 0x12;
constexpr uint16_t arrayFlags = 0x13;
constexpr uint16_t objectMemberFlags = 0x93;
constexpr uint16_t objectFlags = 0xc1;
constexpr uint16_t countedObjectFlags = 0x42;
constexpr uint16_t dialogFlags = 0x02;
constexpr uint16_t createdWithVariable = 0x400;
constexpr uint16_t lockFlags = 0x203;

constexpr uint16_t dialogRecord = 4;
constexpr uint16_t registeredRecord = 1;

// The word that modules have for a type: a dialog's record is one like any other.
ORX_DATATYPE StoredType(ORX_DATATYPE type, uint16_t index) {
    ORX_DATATYPE word = type & 0xffff;
    if (orxTypeCodeOf(type) == orxTypeCode::Dialog) word &= ~ORX_DATATYPE{1};
    return word | ORX_DATATYPE{index} << 16;
}

}  // namespace

void orxImageEntries::RegisterHostItems(ORX_DATATYPE classType) {
    constexpr uint16_t lockSize = 4;
    compiler.storage.BeginModule();
    orxModuleVariable lock{ORX_DATATYPE(orxTypeCode::Lock), compiler.storage.AllocateData(lockSize),
                           lockFlags};
    compiler.module.AddVariable("_", lock, lockSize, orxModuleBuilder::moduleScope);
    compiler.options.compare = orxOptionCompare::NotStated;
    orxSetOptionCompare(orxStringComparison::Binary);
    if (classType) return RegisterClassReference(classType);

    // Others enter the module when the source uses them.
    if (!(compiler.options.recordDeclarations & orxRecordRegistered)) return;
    orxNameScopes& names = *compiler.instance.names;
    for (orxSymbolTable* types : {&names.registeredTypes, &names.temporaryTypes}) {
        for (orxSymbol* type = types->First(); type; type = type->next) {
            if (type->kind == orxSymbolKind::Type && orxTypeCodeOf(type->type) == orxTypeCode::Record)
                RegisterRecordType(static_cast<orxTypeDescriptor&>(*type));
        }
    }
    for (orxSymbolTable* table : {&names.registeredNames, &names.temporaryNames}) {
        for (orxSymbol* symbol = table->First(); symbol; symbol = symbol->next) {
            if (symbol->kind == orxSymbolKind::Constant)
                RegisterConstant(static_cast<orxConstantSymbol&>(*symbol));
            else if (symbol->kind == orxSymbolKind::Variable)
                RegisterVariable(static_cast<orxVariableSymbol&>(*symbol));
        }
    }
}

void orxImageEntries::RegisterVariable(orxVariableSymbol& variable) {
    if (variable.offset != orxVariableSymbol::noStorage || (variable.flags & orxVariableMe)) return;
    bool isStatic = variable.flags & orxVariableStatic;
    std::optional<orxFrameStorage::InModule> inModule;
    if (variable.storage == orxStorageKind::Module || isStatic) inModule.emplace(compiler.storage);

    uint16_t index = orxTypeHandleOf(variable.type);
    uint16_t flags = VariableFlags(variable.type, index);
    variable.offset = Allocate(variable);
    if (variable.type & ORX_DATATYPE_ARRAY) index = RegisterArrayType(variable, index);
    if (!isStatic) flags |= orxStoredInFrame;
    flags |= variable.flags & orxVariableRegistered;
    if (!variable.name.empty()) {
        uint16_t size =
            compiler.declarations.TypeSize(variable.type | ORX_DATATYPE_BYVAL, orxSizeKind::Aligned);
        AddVariable(variable, {StoredType(variable.type, index), variable.offset, flags}, size);
    }
    if (isStatic) variable.storage = orxStorageKind::Module;
}

// Enters what the type names, and gives its index in the module.
uint16_t orxImageEntries::VariableFlags(ORX_DATATYPE type, uint16_t& index) {
    orxTypeCode code = orxTypeCodeOf(type);
    uint16_t flags = 0;
    if (orxIsRecordType(type)) {
        orxTypeDescriptor* record = DescriptorFromTypeHandle(compiler.instance, index);
        if (!record) return 0;
        index = RegisterRecordType(*record);
        flags = record->memberFlags;
    } else if (orxIsObjectType(code)) {
        RegisterClassReference(type);
        const orxClass* objectClass =
            ClassFromType(compiler.instance, orxMakeType(orxTypeCode::Class, index));
        flags = objectFlags;
        if (objectClass && objectClass->SpecialMember(orxSpecialMember::DecRef)) flags |= countedObjectFlags;
        if (objectClass && (objectClass->classFlags & orxClassCreatedWithVariable))
            flags |= createdWithVariable;
    } else if (code == orxTypeCode::String || code == orxTypeCode::Variant) {
        flags = textFlags;
    } else if (code == orxTypeCode::DialogDescriptor) {
        flags = dialogFlags;
    }
    return type & ORX_DATATYPE_ARRAY ? arrayFlags : flags;
}

uint16_t orxImageEntries::Allocate(const orxVariableSymbol& variable) {
    if (variable.storage == orxStorageKind::Global) return compiler.storage.NextGlobalNumber();
    if (orxHasDescriptor(variable.type)) return compiler.storage.AllocateDescriptor();
    const orxTypeDescriptor* record =
        orxIsRecordType(variable.type)
            ? DescriptorFromTypeHandle(compiler.instance, orxTypeHandleOf(variable.type))
            : nullptr;
    return record ? compiler.storage.AllocateData(record->size.aligned)
                  : compiler.storage.AllocateLocal(variable.type);
}

void orxImageEntries::AddVariable(const orxSymbol& symbol, const orxModuleVariable& variable, uint16_t size) {
    int scope = orxModuleBuilder::moduleScope;
    if (symbol.storage == orxStorageKind::Global) scope = orxModuleBuilder::globalScope;
    if (symbol.storage == orxStorageKind::Local) {
        // A procedure whose header was wrong has no place in the module.
        const orxProcedureSymbol* procedure = compiler.state.currentProcedure;
        const orxProcDescriptor* prototype = procedure ? procedure->overloads.get() : nullptr;
        if (!prototype || prototype->moduleIndex == orxProcDescriptor::notReferenced) return;
        scope = prototype->moduleIndex;
    }
    compiler.module.AddVariable(symbol.name.c_str(), variable, size, scope);
}

void orxImageEntries::RegisterConstant(orxConstantSymbol& constant) {
    const ORX_VARIANT& value = constant.value;
    bool isText = value.type == ORX_VT_STRING;
    const orxBaseType* type = orxFindBaseType(constant.type);
    uint16_t size = isText ? uint16_t(OrxStringLen(value.asString)) : type ? type->size : uint16_t{0};
    bool isVariant = orxTypeCodeOf(constant.type) == orxTypeCode::Variant;  // Null
    const void* bytes = isText ? value.asString.Get() : isVariant ? &value : orxValueOf(value);
    constant.poolOffset = compiler.module.AddConstant(bytes, size);
    constant.offset = 0;
    if (constant.name.empty()) return;
    // The code has the values of constants, so that only a debugger misses one that is left out.
    bool isGlobal = constant.storage == orxStorageKind::Global;
    if (isGlobal && !compiler.module.HasRoomForGlobalConstant()) return;
    if (isGlobal) compiler.storage.NextGlobalNumber();
    uint16_t flags = orxStoredConstant | (constant.flags & orxVariableRegistered);
    AddVariable(constant, {constant.type, 0, flags, constant.poolOffset}, size);
}

uint16_t orxImageEntries::RegisterRecordType(orxTypeDescriptor& type) {
    if (type.moduleIndex != orxTypeDescriptor::notInModule) return type.moduleIndex;
    if (orxIsObjectType(type.type)) {
        RegisterClassReference(type.type);
        return type.moduleIndex;
    }
    orxModuleRecord record;
    record.name = type.name;
    record.sizeOffset = compiler.module.AddRecordOffset(type.size);
    uint16_t memberFlags = 0;
    for (const orxSymbol* symbol = type.members.First(); symbol; symbol = symbol->next) {
        const auto& member = static_cast<const orxRecordMemberSymbol&>(*symbol);
        uint16_t index = orxTypeHandleOf(member.type);
        uint16_t flags = VariableFlags(member.type, index);
        if (orxIsObjectType(member.type)) flags = objectMemberFlags;
        uint16_t offset = compiler.module.AddRecordOffset(member.offset);
        record.members.push_back({StoredType(member.type, index), offset, flags});
        record.memberNames.push_back(member.name);
        memberFlags |= flags;
    }
    if (orxTypeCodeOf(type.type) == orxTypeCode::Dialog) record.flags |= dialogRecord;
    if (type.registrationFlags & orxVariableRegistered) record.flags |= registeredRecord;
    type.memberFlags = memberFlags;
    return type.moduleIndex = compiler.module.AddType(std::move(record));
}

uint16_t orxImageEntries::RegisterArrayType(const orxVariableSymbol& variable, uint16_t elementIndex) {
    constexpr ORX_DATATYPE arrayBits = ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC;
    orxModuleArray array;
    array.elementType = StoredType(variable.type & ~arrayBits, elementIndex);
    if (const orxArrayBounds* shape = variable.arrayBounds.get()) {
        array.elementSize =
            orxIsRecordType(variable.type)
                ? compiler.module.AddRecordOffset({shape->elementSize, shape->elementAlignedSize})
                : shape->elementSize;
        if (!(variable.type & ORX_DATATYPE_DYNAMIC)) array.bounds = shape->bounds;
    }
    return compiler.module.AddType(std::move(array));
}

void orxImageEntries::RegisterClassReference(ORX_DATATYPE classType) {
    compiler.module.AddClassOf(classType);
}

uint16_t orxImageEntries::RegisterPrototype(orxProcDescriptor& procedure) {
    constexpr uint16_t object = orxProcedureOfClass;
    bool takesObject = (procedure.flags & object) && !procedure.parameters.empty();
    std::vector<ORX_DATATYPE> parameters;
    for (size_t i = takesObject; i < procedure.parameters.size(); i++)
        parameters.push_back(ModuleType(procedure.parameters[i]));
    procedure.moduleIndex = compiler.module.AddExternalFunction(
        procedure.library.c_str(), procedure.entryName.c_str(), ModuleType(procedure.resultType), parameters);
    return procedure.moduleIndex;
}

ORX_DATATYPE orxImageEntries::ModuleType(ORX_DATATYPE type) {
    if (orxIsObjectType(type)) RegisterClassReference(type);
    orxTypeDescriptor* record =
        orxIsRecordType(type) ? DescriptorFromTypeHandle(compiler.instance, orxTypeHandleOf(type)) : nullptr;
    return record ? StoredType(type, RegisterRecordType(*record)) : type;
}
