#include "compiler/module/module_builder.h"

#include "compiler/module/module_content.h"
#include "compiler/module/module_writer.h"
#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/modules/module_format.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"

static void append(VariableLayout& layout, const ModuleVariable& variable) {
    layout.variables.push_back(variable);
    layout.flags |= variable.flags;
}

ModuleBuilder::ModuleBuilder(orxInstance& owner, ErrorSink& sink) : instance(owner), errors(sink) {
    Init(nullptr, 0);
}

ModuleBuilder::~ModuleBuilder() = default;

void ModuleBuilder::Init(const char* outputFile, uint16_t classHandle) {
    content = std::make_unique<ModuleContent>(instance.HasFlag(ORX_INSTANCE_CASE));
    content->moduleClass = classHandle;
    fileName = outputFile ? outputFile : "";
    hasErrors = false;
    AddRecordOffset({});
    if (classHandle) AddClassOf(makeType(TypeCode::Class, classHandle));
}

void ModuleBuilder::Write() {
    if (fileName.empty()) return;
    int16_t error = resultOf([this] {
        ModuleWriter(instance, *content).Write(fileName.c_str());
        return 0;
    });
    if (error) Fail(error);
}

void ModuleBuilder::Fail(int16_t error) {
    constexpr int16_t endsCompile = 2;
    errors.Raise(error, endsCompile);
}

uint16_t ModuleBuilder::AddName(StringPool& names, std::string_view name) {
    uint16_t index = 0;
    if (names.Add(name, index)) Fail(Message::InternalError);
    return index;
}

uint16_t ModuleBuilder::AddItem(DataPool& pool, const void* bytes, size_t length) {
    uint16_t offset = 0;
    if (int16_t error = pool.AddChecked(bytes, uint32_t(length), offset)) Fail(error);
    return offset;
}

SignatureTypes ModuleBuilder::Types() const {
    return {instance, content->types};
}

uint16_t ModuleBuilder::AddProcedureName(const char* name) {
    uint16_t index = AddName(content->procedureNames, name);
    content->procedures.resize(content->procedureNames.Count());
    content->procedures.at(index).name = name;
    return index;
}

void ModuleBuilder::EndProcedure(const FinishedProcedure& finished) {
    ModuleContent::Procedure& procedure = content->procedures.at(finished.index);
    procedure.codeRecord = uint16_t(content->codeRecords.size());
    procedure.codeSize = finished.codeSize;
    procedure.firstLine = finished.firstLine;
    procedure.lastLine = finished.lastLine;
    procedure.flags = finished.isPrivate;
    procedure.resultType = finished.resultType;
    procedure.parameters = finished.parameters;
    for (const std::string& name : finished.parameterNames) AddName(procedure.parameterNames, name);
    if (!hasErrors) {
        procedure.signature =
            procSignature(Types(), procedure.name, finished.resultType, finished.parameters);
    }
    content->codeRecords.push_back({finished.index, {finished.code, finished.code + finished.codeSize}});
}

bool ModuleBuilder::HasRoomForGlobalConstant() const {
    constexpr size_t entrySize = 20, room = 40'000;  // of the 64 KB that a section can have
    return content->globalNames.Packed().size() + entrySize * content->globals.size() < room;
}

void ModuleBuilder::AddVariable(const char* name, const ModuleVariable& added, uint16_t size, int scope) {
    ModuleVariable variable = added;
    bool isConstant = variable.flags & storedConstant;
    if (isConstant && variable.type == ORX_DATATYPE_STRING)
        variable.type = makeType(TypeCode::FixedString, size);
    if (scope >= 0) return AddLocal(name, variable, size, uint16_t(scope));

    if (scope == globalScope) {
        AddName(content->globalNames, name);
        const uint8_t* value = content->constantData.Bytes() + variable.constantOffset;
        uint32_t signature =
            isConstant ? constSignature(variable.type, value, size) : typeSignature(Types(), variable.type);
        content->globals.push_back({variable, signature, size});
        return;
    }
    AddName(content->variables.names, name);
    append(content->variables.layout, variable);
    if (hasDescriptor(variable.type))
        content->descriptorSlots++;
    else
        content->dataSize = std::max(content->dataSize, uint16_t(variable.offset + size));
}

// A static local lives in the module's data, so the module has to know it too.
void ModuleBuilder::AddLocal(const char* name, const ModuleVariable& variable, uint16_t size,
                             uint16_t procedure) {
    if (!(variable.flags & storedInFrame)) AddVariable("_", variable, size, moduleScope);
    ModuleContent::Variables& locals = content->procedures.at(procedure).locals;
    AddName(locals.names, name);
    append(locals.layout, variable);
}

uint16_t ModuleBuilder::AddType(ModuleArray array) {
    content->types.emplace_back(std::move(array));
    return uint16_t(content->types.size() - 1);
}

uint16_t ModuleBuilder::AddType(ModuleRecord record) {
    record.signature = recordSignature(Types(), record);
    content->types.emplace_back(std::move(record));
    return uint16_t(content->types.size() - 1);
}

void ModuleBuilder::AddClass(HostClass& type) {
    if (type.moduleIndex != TypeDescriptor::notInModule) return;
    type.moduleIndex = type.handle;
    content->classes.push_back(&type);
}

void ModuleBuilder::AddClassOf(ORX_DATATYPE type) {
    if (!isObjectType(type)) return;
    ORX_DATATYPE classType = makeType(TypeCode::Class, typeHandleOf(type));
    if (HostClass* found = classFromType(instance, classType)) AddClass(*found);
}

void ModuleBuilder::AddExternalCall(const char* member, ProcDescriptor& procedure) {
    if (procedure.moduleIndex != ProcDescriptor::notReferenced) return;
    ModuleContent::CallDescriptor call;
    call.convention = uint8_t(procedure.convention);
    call.invokeKind = uint8_t(procedure.invokeKind);
    call.classType = procedure.classType;
    call.resultType = uint16_t(procedure.resultType);
    if (isObjectType(procedure.resultType)) {
        call.resultType = typeHandleOf(procedure.resultType);
        call.flags |= callObjectResult;
        AddClassOf(procedure.resultType);
    }
    AddClassOf(procedure.classType);
    if (procedure.flags & procedureTakesObject) call.flags |= callClassMember;
    if (procedure.flags & procedureFillsParameter) call.flags |= callReturnValue;

    ReferenceKind target{};
    switch (BindingKind(procedure.bindingKind)) {
        case BindingKind::Virtual:
        case BindingKind::Member:
            target = ReferenceKind::VirtualMember;
            call.target = uint16_t(procedure.memberId);
            break;
        case BindingKind::Function:
            target = ReferenceKind::RegisteredRoutine;
            if (procedure.memberReference == ProcDescriptor::notReferenced)
                AddMemberRef(classFromType(instance, procedure.classType), member, procedure);
            call.target = procedure.memberReference;
            break;
        case BindingKind::Dispatch:
            target = ReferenceKind::DispatchMember;
            call.target = AddDataTypes(procedure.parameters);
            call.memberId = procedure.memberId;
            break;
        case BindingKind::Library:
            target = ReferenceKind::LibraryFunction;
            call.target = AddLibraryEntry(member, procedure);
            break;
        default: Fail(Message::InternalError); return;
    }
    call.flags |= uint32_t(target);
    procedure.moduleIndex = uint16_t(content->callDescriptors.size());
    content->callDescriptors.push_back(call);
}

uint16_t ModuleBuilder::AddLibraryEntry(const char* member, const ProcDescriptor& procedure) {
    bool byOrdinal = procedure.ordinal >= 0;
    uint16_t library = AddName(content->libraries, procedure.library);
    uint16_t entry =
        byOrdinal ? uint16_t(procedure.ordinal) : AddName(content->entryNames, procedure.entryName);
    content->libraryEntries.push_back({library, byOrdinal, entry});
    return AddName(content->entryMemberNames, member && *member ? member : "<defaultMember>");
}

uint16_t ModuleBuilder::AddExternalModule(const char* name) {
    return AddName(content->externalModules, name);
}

uint16_t ModuleBuilder::AddExternalFunction(const char* module, const char* name, ORX_DATATYPE resultType,
                                            const std::vector<ORX_DATATYPE>& parameters) {
    uint32_t signature = procSignature(Types(), name, resultType, parameters);
    content->externalFunctions.push_back({signature, AddExternalModule(module)});
    return AddName(content->externalFunctionNames, name);
}

uint16_t ModuleBuilder::AddMemberRef(HostClass* type, const char* name, ProcDescriptor& procedure) {
    procedure.memberReference = uint16_t(content->memberReferences.size());
    content->memberReferences.push_back({type ? type->handle : uint16_t{0}, name ? name : "", &procedure});
    if (type) AddClass(*type);
    for (auto parameter = procedure.parameters.rbegin(); parameter != procedure.parameters.rend();
         ++parameter)
        AddClassOf(*parameter);
    AddClassOf(procedure.resultType);
    return procedure.memberReference;
}

uint32_t ModuleBuilder::AddConstant(const void* bytes, uint32_t length) {
    uint32_t offset = 0;
    if (int16_t error = content->constantData.Add(bytes, length, offset)) Fail(error);
    return offset;
}

uint16_t ModuleBuilder::AddDataTypes(const std::vector<ORX_DATATYPE>& types) {
    return AddItem(content->dataTypes, types.data(), types.size() * sizeof(ORX_DATATYPE));
}

uint16_t ModuleBuilder::AddSizeVector(const void* bytes, uint16_t length) {
    return AddItem(content->sizeVectors, bytes, length);
}

// The aligned offset is stored with its bytes swapped.
uint16_t ModuleBuilder::AddRecordOffset(OffsetPair pair) {
    const uint8_t stored[] = {uint8_t(pair.packed), uint8_t(pair.packed >> 8), uint8_t(pair.aligned >> 8),
                              uint8_t(pair.aligned)};
    return AddItem(content->recordOffsets, stored, sizeof stored);
}
