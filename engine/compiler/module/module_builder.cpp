#include "compiler/module/module_builder.h"

#include "compiler/module/module_content.h"
#include "compiler/module/module_writer.h"
#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/modules/module_format.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"

static void append(orxVariableLayout& layout, const orxModuleVariable& variable) {
    layout.variables.push_back(variable);
    layout.flags |= variable.flags;
}

orxModuleBuilder::orxModuleBuilder(orxInstance& owner, orxErrorSink& sink) : instance(owner), errors(sink) {
    Init(nullptr, 0);
}

orxModuleBuilder::~orxModuleBuilder() = default;

void orxModuleBuilder::Init(const char* outputFile, uint16_t classHandle) {
    content = std::make_unique<orxModuleContent>(instance.HasFlag(ORX_INSTANCE_CASE));
    content->moduleClass = classHandle;
    fileName = outputFile ? outputFile : "";
    hasErrors = false;
    AddRecordOffset({});
    if (classHandle) AddClassOf(orxMakeType(orxTypeCode::Class, classHandle));
}

void orxModuleBuilder::Write() {
    if (fileName.empty()) return;
    int16_t error = orxResultOf([this] {
        orxModuleWriter(instance, *content).Write(fileName.c_str());
        return 0;
    });
    if (error) Fail(error);
}

void orxModuleBuilder::Fail(int16_t error) {
    constexpr int16_t endsCompile = 2;
    errors.Raise(error, endsCompile);
}

uint16_t orxModuleBuilder::AddName(orxStringPool& names, std::string_view name) {
    uint16_t index = 0;
    if (names.Add(name, index)) Fail(Message::InternalError);
    return index;
}

uint16_t orxModuleBuilder::AddItem(orxDataPool& pool, const void* bytes, size_t length) {
    uint16_t offset = 0;
    if (int16_t error = pool.AddChecked(bytes, uint32_t(length), offset)) Fail(error);
    return offset;
}

orxSignatureTypes orxModuleBuilder::Types() const {
    return {instance, content->types};
}

uint16_t orxModuleBuilder::AddProcedureName(const char* name) {
    uint16_t index = AddName(content->procedureNames, name);
    content->procedures.resize(content->procedureNames.Count());
    content->procedures.at(index).name = name;
    return index;
}

void orxModuleBuilder::EndProcedure(const FinishedProcedure& finished) {
    orxModuleContent::Procedure& procedure = content->procedures.at(finished.index);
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
            orxProcSignature(Types(), procedure.name, finished.resultType, finished.parameters);
    }
    content->codeRecords.push_back({finished.index, {finished.code, finished.code + finished.codeSize}});
}

bool orxModuleBuilder::HasRoomForGlobalConstant() const {
    constexpr size_t entrySize = 20, room = 40'000;  // of the 64 KB that a section can have
    return content->globalNames.Packed().size() + entrySize * content->globals.size() < room;
}

void orxModuleBuilder::AddVariable(const char* name, const orxModuleVariable& added, uint16_t size,
                                   int scope) {
    orxModuleVariable variable = added;
    bool isConstant = variable.flags & orxStoredConstant;
    if (isConstant && variable.type == ORX_DATATYPE_STRING)
        variable.type = orxMakeType(orxTypeCode::FixedString, size);
    if (scope >= 0) return AddLocal(name, variable, size, uint16_t(scope));

    if (scope == globalScope) {
        AddName(content->globalNames, name);
        const uint8_t* value = content->constantData.Bytes() + variable.constantOffset;
        uint32_t signature = isConstant ? orxConstSignature(variable.type, value, size)
                                        : orxTypeSignature(Types(), variable.type);
        content->globals.push_back({variable, signature, size});
        return;
    }
    AddName(content->variables.names, name);
    append(content->variables.layout, variable);
    if (orxHasDescriptor(variable.type))
        content->descriptorSlots++;
    else
        content->dataSize = std::max(content->dataSize, uint16_t(variable.offset + size));
}

// A static local lives in the module's data, so the module has to know it too.
void orxModuleBuilder::AddLocal(const char* name, const orxModuleVariable& variable, uint16_t size,
                                uint16_t procedure) {
    if (!(variable.flags & orxStoredInFrame)) AddVariable("_", variable, size, moduleScope);
    orxModuleContent::Variables& locals = content->procedures.at(procedure).locals;
    AddName(locals.names, name);
    append(locals.layout, variable);
}

uint16_t orxModuleBuilder::AddType(orxModuleArray array) {
    content->types.emplace_back(std::move(array));
    return uint16_t(content->types.size() - 1);
}

uint16_t orxModuleBuilder::AddType(orxModuleRecord record) {
    record.signature = orxRecordSignature(Types(), record);
    content->types.emplace_back(std::move(record));
    return uint16_t(content->types.size() - 1);
}

void orxModuleBuilder::AddClass(orxClass& type) {
    if (type.moduleIndex != orxTypeDescriptor::notInModule) return;
    type.moduleIndex = type.handle;
    content->classes.push_back(&type);
}

void orxModuleBuilder::AddClassOf(ORX_DATATYPE type) {
    if (!orxIsObjectType(type)) return;
    ORX_DATATYPE classType = orxMakeType(orxTypeCode::Class, orxTypeHandleOf(type));
    if (orxClass* found = ClassFromType(instance, classType)) AddClass(*found);
}

void orxModuleBuilder::AddExternalCall(const char* member, orxProcDescriptor& procedure) {
    if (procedure.moduleIndex != orxProcDescriptor::notReferenced) return;
    orxModuleContent::CallDescriptor call;
    call.convention = uint8_t(procedure.convention);
    call.invokeKind = uint8_t(procedure.invokeKind);
    call.classType = procedure.classType;
    call.resultType = uint16_t(procedure.resultType);
    if (orxIsObjectType(procedure.resultType)) {
        call.resultType = orxTypeHandleOf(procedure.resultType);
        call.flags |= orxCallObjectResult;
        AddClassOf(procedure.resultType);
    }
    AddClassOf(procedure.classType);
    if (procedure.flags & orxProcedureTakesObject) call.flags |= orxCallClassMember;
    if (procedure.flags & orxProcedureFillsParameter) call.flags |= orxCallReturnValue;

    orxReferenceKind target{};
    switch (orxBindingKind(procedure.bindingKind)) {
        case orxBindingKind::Virtual:
        case orxBindingKind::Member:
            target = orxReferenceKind::VirtualMember;
            call.target = uint16_t(procedure.memberId);
            break;
        case orxBindingKind::Function:
            target = orxReferenceKind::RegisteredRoutine;
            if (procedure.memberReference == orxProcDescriptor::notReferenced)
                AddMemberRef(ClassFromType(instance, procedure.classType), member, procedure);
            call.target = procedure.memberReference;
            break;
        case orxBindingKind::Dispatch:
            target = orxReferenceKind::DispatchMember;
            call.target = AddDataTypes(procedure.parameters);
            call.memberId = procedure.memberId;
            break;
        case orxBindingKind::Library:
            target = orxReferenceKind::LibraryFunction;
            call.target = AddLibraryEntry(member, procedure);
            break;
        default: Fail(Message::InternalError); return;
    }
    call.flags |= uint32_t(target);
    procedure.moduleIndex = uint16_t(content->callDescriptors.size());
    content->callDescriptors.push_back(call);
}

uint16_t orxModuleBuilder::AddLibraryEntry(const char* member, const orxProcDescriptor& procedure) {
    bool byOrdinal = procedure.ordinal >= 0;
    uint16_t library = AddName(content->libraries, procedure.library);
    uint16_t entry =
        byOrdinal ? uint16_t(procedure.ordinal) : AddName(content->entryNames, procedure.entryName);
    content->libraryEntries.push_back({library, byOrdinal, entry});
    return AddName(content->entryMemberNames, member && *member ? member : "<defaultMember>");
}

uint16_t orxModuleBuilder::AddExternalModule(const char* name) {
    return AddName(content->externalModules, name);
}

uint16_t orxModuleBuilder::AddExternalFunction(const char* module, const char* name, ORX_DATATYPE resultType,
                                               const std::vector<ORX_DATATYPE>& parameters) {
    uint32_t signature = orxProcSignature(Types(), name, resultType, parameters);
    content->externalFunctions.push_back({signature, AddExternalModule(module)});
    return AddName(content->externalFunctionNames, name);
}

uint16_t orxModuleBuilder::AddMemberRef(orxClass* type, const char* name, orxProcDescriptor& procedure) {
    procedure.memberReference = uint16_t(content->memberReferences.size());
    content->memberReferences.push_back({type ? type->handle : uint16_t{0}, name ? name : "", &procedure});
    if (type) AddClass(*type);
    for (auto parameter = procedure.parameters.rbegin(); parameter != procedure.parameters.rend();
         ++parameter)
        AddClassOf(*parameter);
    AddClassOf(procedure.resultType);
    return procedure.memberReference;
}

uint32_t orxModuleBuilder::AddConstant(const void* bytes, uint32_t length) {
    uint32_t offset = 0;
    if (int16_t error = content->constantData.Add(bytes, length, offset)) Fail(error);
    return offset;
}

uint16_t orxModuleBuilder::AddDataTypes(const std::vector<ORX_DATATYPE>& types) {
    return AddItem(content->dataTypes, types.data(), types.size() * sizeof(ORX_DATATYPE));
}

uint16_t orxModuleBuilder::AddSizeVector(const void* bytes, uint16_t length) {
    return AddItem(content->sizeVectors, bytes, length);
}

// The aligned offset is stored with its bytes swapped.
uint16_t orxModuleBuilder::AddRecordOffset(orxOffsetPair pair) {
    const uint8_t stored[] = {uint8_t(pair.packed), uint8_t(pair.packed >> 8), uint8_t(pair.aligned >> 8),
                              uint8_t(pair.aligned)};
    return AddItem(content->recordOffsets, stored, sizeof stored);
}
