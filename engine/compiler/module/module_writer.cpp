#include "compiler/module/module_writer.h"

#include <algorithm>
#include <array>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/symbols/host_class.h"

void ModuleWriter::Write(const char* fileName) {
    WriteSections();
    file = OrxFSCreatFile(&instance, fileName, 0, nullptr);
    if (!file) throw orxError(Message::CannotCreateOutputFile);
    int16_t error = resultOf([this] {
        WriteImage();
        return 0;
    });
    bool isClosed = OrxFSCloseFile(file) == 0;
    if (error || !isClosed) throw orxError(error ? error : Message::CannotWriteModule);
}

void ModuleWriter::WriteSections() {
    size_t codeSize = 0;
    for (const ModuleContent::CodeRecord& record : content.codeRecords) codeSize += record.code.size();
    image.reserve(codeSize * 5 / 4 + content.constantData.Size());  // most of it, so that it seldom moves
    image.resize(moduleHeaderSize);
    WritePool(ModuleSection::ConstantData, content.constantData);
    WritePool(ModuleSection::DataTypes, content.dataTypes);
    WritePool(ModuleSection::SizeVectors, content.sizeVectors);
    WritePool(ModuleSection::RecordOffsets, content.recordOffsets);
    WriteProcedures();
    WriteVariables();
    WriteGlobals();
    WriteExternalFunctions();
    WriteLibraryEntries();
    WriteCallDescriptors();
    WriteTypes();
    WriteNames(ModuleSection::LibraryNames, content.libraries);
    WriteNames(ModuleSection::EntryMemberNames, content.entryMemberNames);
    WriteNames(ModuleSection::EntryNames, content.entryNames);
    WriteNames(ModuleSection::ExternalModules, content.externalModules);
    WriteClassReferences();
    WriteMemberReferences();
    WriteCode();
    if (checksumPlace && invertedChecksumPlace) {
        writeAt<uint16_t>(&image[checksumPlace], section.Checksum());
        writeAt<uint16_t>(&image[invertedChecksumPlace], uint16_t(~section.Checksum()));
    }
}

void ModuleWriter::WriteImage() {
    RecordBuffer header;
    header.Write<uint16_t>(0);
    header.Write(moduleVersion);
    header.Write(moduleMagic);
    header.Write(moduleSubVersion);
    header.Write(modulePlatform);

    WriteToFile(image);
    if (OrxFSLseekFile(file, 0, 0) != 0) throw orxError(Message::CannotWriteModule);
    WriteToFile({header.Bytes().data(), moduleHeaderSize});
}

void ModuleWriter::WriteToFile(std::span<const uint8_t> bytes) {
    constexpr size_t largestWrite = 0x8000;
    while (!bytes.empty()) {
        auto count = uint16_t(std::min(bytes.size(), largestWrite));
        if (OrxFSWriteFile(file, bytes.data(), count) != count) throw orxError(Message::CannotWriteModule);
        bytes = bytes.subspan(count);
    }
}

void ModuleWriter::Begin(ModuleSection tag) {
    section.Clear();
    section.Write(uint16_t(tag));
}

void ModuleWriter::End() {
    const std::vector<uint8_t>& payload = section.Bytes();
    if (payload.size() > longestPayload) throw orxError(Message::CannotWriteModule);
    std::array<uint8_t, recordFrameSize> frame{};
    writeAt<uint32_t>(&frame[2], uint32_t(payload.size()));
    image.insert(image.end(), frame.begin(), frame.end());
    image.insert(image.end(), payload.begin(), payload.end());
}

void ModuleWriter::AddNames(const StringPool& names) {
    std::string_view packed = names.Count() ? names.Packed() : std::string_view();
    section.Write(uint16_t(packed.size()));
    section.WriteBytes(packed.data(), packed.size());
}

void ModuleWriter::AddVariable(const ModuleVariable& variable) {
    section.Write(variable.type);
    section.Write(variable.offset);
    section.Write(variable.flags);
    if (variable.flags & storedConstant) section.Write(variable.constantOffset);
}

void ModuleWriter::WritePool(ModuleSection tag, const DataPool& pool) {
    for (uint32_t offset = 0; offset < pool.Size(); offset += DataPool::blockSize) {
        uint32_t length = std::min(pool.Size() - offset, DataPool::blockSize);
        Begin(tag);
        section.Write(offset);
        if (offset == 0) section.Write(pool.Size());
        section.Write(uint16_t(length));
        section.WriteBytes(pool.Bytes() + offset, length);
        if (tag == ModuleSection::RecordOffsets && offset == 0)
            checksumPlace = PlaceInFile(checksumInRecordOffsets);
        End();
    }
}

void ModuleWriter::WriteProcedures() {
    if (content.procedures.empty()) return;
    Begin(ModuleSection::ProcedureDirectory);
    section.Write(uint16_t(content.procedures.size()));
    AddNames(content.procedureNames);
    End();
    for (size_t index = 0; index < content.procedures.size(); index++) {
        const ModuleContent::Procedure& procedure = content.procedures[index];
        Begin(ModuleSection::Procedure);
        section.Write(uint16_t(index));
        section.Write(procedure.signature);
        section.Write(procedure.resultType);
        section.Write(procedure.codeRecord);
        section.Write(procedure.firstLine);
        section.Write(procedure.lastLine);
        section.Write(procedure.flags);
        section.Write(procedure.codeSize);
        section.Write(uint8_t(procedure.parameters.size()));
        for (ORX_DATATYPE type : procedure.parameters) section.Write(type);
        const VariableLayout& locals = procedure.locals.layout;
        section.Write(uint16_t(locals.variables.size()));
        if (!locals.variables.empty()) section.Write(locals.flags);
        for (const ModuleVariable& variable : locals.variables) AddVariable(variable);
        AddNames(procedure.parameterNames);
        AddNames(procedure.locals.names);
        End();
    }
}

void ModuleWriter::WriteVariables() {
    const VariableLayout& layout = content.variables.layout;
    if (layout.variables.empty()) return;
    Begin(ModuleSection::ModuleVariables);
    section.Write(uint16_t(layout.variables.size()));
    section.Write(content.dataSize);
    section.Write(content.descriptorSlots);
    section.Write(layout.flags);
    for (const ModuleVariable& variable : layout.variables) AddVariable(variable);
    AddNames(content.variables.names);
    invertedChecksumPlace = PlaceInFile(checksumInVariables);
    End();
}

void ModuleWriter::WriteGlobals() {
    if (content.globals.empty()) return;
    uint16_t flags = 0;
    for (const ModuleContent::Global& global : content.globals) flags |= global.variable.flags;
    Begin(ModuleSection::Globals);
    section.Write(uint16_t(content.globals.size()));
    section.Write(flags);
    for (const ModuleContent::Global& global : content.globals) {
        AddVariable(global.variable);
        section.Write(global.signature);
        section.Write(global.size);
    }
    AddNames(content.globalNames);
    End();
}

void ModuleWriter::WriteExternalFunctions() {
    if (content.externalFunctions.empty()) return;
    Begin(ModuleSection::ExternalFunctions);
    section.Write(uint16_t(content.externalFunctions.size()));
    for (const ModuleContent::ExternalFunction& function : content.externalFunctions) {
        section.Write(function.signature);
        section.Write(function.module);
        section.Write<uint16_t>(0);
    }
    AddNames(content.externalFunctionNames);
    End();
}

void ModuleWriter::WriteLibraryEntries() {
    if (content.libraryEntries.empty()) return;
    Begin(ModuleSection::LibraryEntries);
    section.Write(uint16_t(content.libraryEntries.size()));
    for (const ModuleContent::LibraryEntry& entry : content.libraryEntries) {
        section.Write(entry.library);
        section.Write<uint16_t>(0);
        section.Write(uint8_t(entry.byOrdinal));
        section.Write(entry.ordinalOrName);
    }
    End();
}

void ModuleWriter::WriteCallDescriptors() {
    if (content.callDescriptors.empty()) return;
    Begin(ModuleSection::CallDescriptors);
    section.Write(uint16_t(content.callDescriptors.size()));
    for (const ModuleContent::CallDescriptor& call : content.callDescriptors) {
        section.Write(call.resultType);
        section.Write(call.target);
        section.Write(call.convention);
        section.Write(call.invokeKind);
        section.Write(call.flags);
        if (call.flags & callClassMember) section.Write(call.classType);
        if (callTargetOf(call.flags) == ReferenceKind::DispatchMember) section.Write(call.memberId);
    }
    End();
}

void ModuleWriter::WriteTypes() {
    if (content.types.empty()) return;
    Begin(ModuleSection::Types);
    section.Write(uint16_t(content.types.size()));
    for (const ModuleType& type : content.types) {
        std::visit([this](const auto& description) { AddType(description); }, type);
    }
    End();
}

void ModuleWriter::AddType(const ModuleArray& array) {
    constexpr size_t headSize = 12;
    section.Write(storedArray);
    section.Write(uint8_t(array.bounds.size()));
    section.Write(uint16_t(headSize + sizeof(ORX_BOUNDS) * array.bounds.size()));
    section.Write(array.elementType);
    section.Write(array.elementSize);
    for (ORX_BOUNDS bounds : array.bounds) {
        section.Write(bounds.lower);
        section.Write(bounds.upper);
    }
}

void ModuleWriter::AddType(const ModuleRecord& record) {
    constexpr size_t headSize = 20, memberSize = 12;
    std::string names;
    for (const std::string& name : record.memberNames) names.append(name).push_back('\0');
    names.append(record.name).append(2, '\0');
    section.Write(storedRecord);
    section.Write(uint16_t(record.members.size()));
    section.Write(record.signature);
    section.Write(uint16_t(headSize + memberSize * record.members.size() + names.size()));
    section.Write(record.sizeOffset);
    section.Write(record.flags);
    for (const ModuleVariable& member : record.members) AddVariable(member);
    section.Write(uint16_t(names.size()));
    section.WriteBytes(names.data(), names.size());
}

void ModuleWriter::WriteNames(ModuleSection tag, const StringPool& names) {
    if (names.Count() == 0) return;
    Begin(tag);
    AddNames(names);
    End();
}

void ModuleWriter::WriteClassReferences() {
    if (content.classes.empty()) return;
    StringPool names(PoolDuplicates::Append);
    Begin(ModuleSection::ClassReferences);
    section.Write(uint16_t(content.classes.size()));
    for (const HostClass* type : content.classes) section.Write(type->loadCheck);
    for (const HostClass* type : content.classes) {
        uint16_t index = 0;
        if (names.Add(type->name, index)) throw orxError(Message::InternalError);
        section.Write(type->handle);
    }
    section.Write(content.moduleClass);
    AddNames(names);
    End();
}

void ModuleWriter::WriteMemberReferences() {
    if (content.memberReferences.empty()) return;
    StringPool names(PoolDuplicates::Reuse, instance.HasFlag(ORX_INSTANCE_CASE));
    Begin(ModuleSection::MemberReferences);
    section.Write(uint16_t(content.memberReferences.size()));
    for (const ModuleContent::MemberReference& reference : content.memberReferences) {
        const ProcDescriptor& procedure = *reference.procedure;
        section.Write(uint16_t(procedure.parameters.size()));
        section.Write(procedure.resultType);
        section.Write(uint8_t(procedure.convention));
        section.Write(uint8_t(procedure.invokeKind));
        section.Write(uint8_t(procedure.bindingKind));
        section.Write(procedure.flags);
        for (ORX_DATATYPE type : procedure.parameters) section.Write(type);
        uint16_t name = noMemberName;
        if (!reference.name.empty() && names.Add(reference.name, name))
            throw orxError(Message::InternalError);
        section.Write(reference.classHandle);
        section.Write(name);
    }
    AddNames(names);
    End();
}

void ModuleWriter::WriteCode() {
    constexpr uint32_t tableHead = 4, codeHead = 6;
    Begin(ModuleSection::ProcedureOffsets);
    section.Write(uint16_t(content.codeRecords.size()));
    uint32_t offset = PlaceInFile(tableHead + 4 * uint32_t(content.codeRecords.size()));
    for (const ModuleContent::CodeRecord& record : content.codeRecords) {
        section.Write(offset);
        offset += recordFrameSize + codeHead + uint32_t(record.code.size());
    }
    End();
    for (const ModuleContent::CodeRecord& record : content.codeRecords) {
        Begin(ModuleSection::ProcedureCode);
        section.Write(record.procedure);
        section.Write(uint16_t(record.code.size()));
        section.WriteBytes(record.code.data(), record.code.size());
        End();
    }
}
