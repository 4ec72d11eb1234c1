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

// What variables need at run time; the lowest bits are those of DataOperation.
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
ORX_DATATYPE storedType(ORX_DATATYPE type, uint16_t index) {
    ORX_DATATYPE word = type & 0xffff;
    if (typeCodeOf(type) == TypeCode::Dialog) word &= ~ORX_DATATYPE{1};
    return word | ORX_DATATYPE{index} << 16;
}

}  // namespace

void ImageEntries::RegisterHostItems(ORX_DATATYPE classType) {
    constexpr uint16_t lockSize = 4;
    compiler.storage.BeginModule();
    ModuleVariable lock{ORX_DATATYPE(TypeCode::Lock), compiler.storage.AllocateData(lockSize), lockFlags};
    compiler.module.AddVariable("_", lock, lockSize, ModuleBuilder::moduleScope);
    compiler.options.compare = OptionCompare::NotStated;
    if (classType) return RegisterClassReference(classType);

    // Other symbols enter the module when the source uses them.
    if (!(compiler.options.recordDeclarations & recordRegistered)) return;
    NameScopes& names = *compiler.instance.names;
    for (SymbolTable* types : {&names.registeredTypes, &names.temporaryTypes}) {
        for (Symbol* type = types->First(); type; type = type->next) {
            if (type->kind == SymbolKind::Type && typeCodeOf(type->type) == TypeCode::Record)
                RegisterRecordType(static_cast<TypeDescriptor&>(*type));
        }
    }
    for (SymbolTable* table : {&names.registeredNames, &names.temporaryNames}) {
        for (Symbol* symbol = table->First(); symbol; symbol = symbol->next) {
            if (symbol->kind == SymbolKind::Constant)
                RegisterConstant(static_cast<ConstantSymbol&>(*symbol));
            else if (symbol->kind == SymbolKind::Variable)
                RegisterVariable(static_cast<VariableSymbol&>(*symbol));
        }
    }
}

void ImageEntries::RegisterVariable(VariableSymbol& variable) {
    if (variable.offset != VariableSymbol::noStorage || (variable.flags & variableMe)) return;
    bool isStatic = variable.flags & variableStatic;
    std::optional<FrameStorage::InModule> inModule;
    if (variable.storage == StorageKind::Module || isStatic) inModule.emplace(compiler.storage);

    uint16_t index = typeHandleOf(variable.type);
    uint16_t flags = VariableFlags(variable.type, index);
    variable.offset = Allocate(variable);
    if (variable.type & ORX_DATATYPE_ARRAY) index = RegisterArrayType(variable, index);
    if (!isStatic) flags |= storedInFrame;
    flags |= variable.flags & variableRegistered;
    if (!variable.name.empty()) {
        uint16_t size = sizeOfType(compiler.instance, variable.type).aligned;
        AddVariable(variable, {storedType(variable.type, index), variable.offset, flags}, size);
    }
    if (isStatic) variable.storage = StorageKind::Module;
}

// Enters what the type names, and gives its index in the module.
uint16_t ImageEntries::VariableFlags(ORX_DATATYPE type, uint16_t& index) {
    TypeCode code = typeCodeOf(type);
    uint16_t flags = 0;
    if (isRecordType(type)) {
        TypeDescriptor* record = descriptorFromTypeHandle(compiler.instance, index);
        if (!record) return 0;
        index = RegisterRecordType(*record);
        flags = record->memberFlags;
    } else if (isObjectType(code)) {
        RegisterClassReference(type);
        const HostClass* objectClass = classFromType(compiler.instance, makeType(TypeCode::Class, index));
        flags = objectFlags;
        if (objectClass && objectClass->FindSpecialMember(SpecialMember::DecRef)) flags |= countedObjectFlags;
        if (objectClass && (objectClass->classFlags & classCreatedWithVariable)) flags |= createdWithVariable;
    } else if (code == TypeCode::String || code == TypeCode::Variant) {
        flags = textFlags;
    } else if (code == TypeCode::DialogDescriptor) {
        flags = dialogFlags;
    }
    return type & ORX_DATATYPE_ARRAY ? arrayFlags : flags;
}

uint16_t ImageEntries::Allocate(const VariableSymbol& variable) {
    if (variable.storage == StorageKind::Global) return compiler.storage.NextGlobalNumber();
    if (hasDescriptor(variable.type)) return compiler.storage.AllocateDescriptor();
    const TypeDescriptor* record =
        isRecordType(variable.type) ? descriptorFromTypeHandle(compiler.instance, typeHandleOf(variable.type))
                                    : nullptr;
    return record ? compiler.storage.AllocateData(record->size.aligned)
                  : compiler.storage.AllocateLocal(variable.type);
}

void ImageEntries::AddVariable(const Symbol& symbol, const ModuleVariable& variable, uint16_t size) {
    int scope = ModuleBuilder::moduleScope;
    if (symbol.storage == StorageKind::Global) scope = ModuleBuilder::globalScope;
    if (symbol.storage == StorageKind::Local) {
        // A procedure whose header was wrong has no place in the module.
        const ProcedureSymbol* procedure = compiler.state.currentProcedure;
        const ProcDescriptor* prototype = procedure ? procedure->overloads.get() : nullptr;
        if (!prototype || prototype->moduleIndex == ProcDescriptor::notReferenced) return;
        scope = prototype->moduleIndex;
    }
    compiler.module.AddVariable(symbol.name.c_str(), variable, size, scope);
}

void ImageEntries::RegisterConstant(ConstantSymbol& constant) {
    const ORX_VARIANT& value = constant.value;
    bool isText = value.type == ORX_VT_STRING;
    uint16_t size = isText ? uint16_t(OrxStringLen(value.asString)) : valueSize(constant.type);
    bool isVariant = typeCodeOf(constant.type) == TypeCode::Variant;  // Null
    const void* bytes = isText ? value.asString.Get() : isVariant ? &value : valueOf(value);
    constant.poolOffset = compiler.module.AddConstant(bytes, size);
    constant.offset = 0;
    if (constant.name.empty()) return;
    // The code has the values of constants, so that only a debugger misses one that is left out.
    bool isGlobal = constant.storage == StorageKind::Global;
    if (isGlobal && !compiler.module.HasRoomForGlobalConstant()) return;
    if (isGlobal) compiler.storage.NextGlobalNumber();
    uint16_t flags = storedConstant | (constant.flags & variableRegistered);
    AddVariable(constant, {constant.type, 0, flags, constant.poolOffset}, size);
}

uint16_t ImageEntries::RegisterRecordType(TypeDescriptor& type) {
    if (type.moduleIndex != TypeDescriptor::notInModule) return type.moduleIndex;
    if (isObjectType(type.type)) {
        RegisterClassReference(type.type);
        return type.moduleIndex;
    }
    ModuleRecord record;
    record.name = type.name;
    record.sizeOffset = compiler.module.AddRecordOffset(type.size);
    uint16_t memberFlags = 0;
    for (const Symbol* symbol = type.members.First(); symbol; symbol = symbol->next) {
        const auto& member = static_cast<const RecordMemberSymbol&>(*symbol);
        uint16_t index = typeHandleOf(member.type);
        uint16_t flags = VariableFlags(member.type, index);
        if (isObjectType(member.type)) flags = objectMemberFlags;
        uint16_t offset = compiler.module.AddRecordOffset(member.offset);
        record.members.push_back({storedType(member.type, index), offset, flags});
        record.memberNames.push_back(member.name);
        memberFlags |= flags;
    }
    if (typeCodeOf(type.type) == TypeCode::Dialog) record.flags |= dialogRecord;
    if (type.registrationFlags & variableRegistered) record.flags |= registeredRecord;
    type.memberFlags = memberFlags;
    return type.moduleIndex = compiler.module.AddType(std::move(record));
}

uint16_t ImageEntries::RegisterArrayType(const VariableSymbol& variable, uint16_t elementIndex) {
    constexpr ORX_DATATYPE arrayBits = ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC;
    ModuleArray array;
    array.elementType = storedType(variable.type & ~arrayBits, elementIndex);
    if (const ArrayBounds* shape = variable.arrayBounds.get()) {
        array.elementSize =
            isRecordType(variable.type)
                ? compiler.module.AddRecordOffset({shape->elementSize, shape->elementAlignedSize})
                : shape->elementSize;
        if (!(variable.type & ORX_DATATYPE_DYNAMIC)) array.bounds = shape->bounds;
    }
    return compiler.module.AddType(std::move(array));
}

void ImageEntries::RegisterClassReference(ORX_DATATYPE classType) {
    compiler.module.AddClassOf(classType);
}

uint16_t ImageEntries::RegisterPrototype(ProcDescriptor& procedure) {
    constexpr uint16_t object = procedureOfClass;
    bool takesObject = (procedure.flags & object) && !procedure.parameters.empty();
    std::vector<ORX_DATATYPE> parameters;
    for (size_t i = takesObject; i < procedure.parameters.size(); i++)
        parameters.push_back(ModuleType(procedure.parameters[i]));
    procedure.moduleIndex = compiler.module.AddExternalFunction(
        procedure.library.c_str(), procedure.entryName.c_str(), ModuleType(procedure.resultType), parameters);
    return procedure.moduleIndex;
}

ORX_DATATYPE ImageEntries::ModuleType(ORX_DATATYPE type) {
    if (isObjectType(type)) RegisterClassReference(type);
    TypeDescriptor* record =
        isRecordType(type) ? descriptorFromTypeHandle(compiler.instance, typeHandleOf(type)) : nullptr;
    return record ? storedType(type, RegisterRecordType(*record)) : type;
}
