#include "compiler/module/module_writer.h"

#include <algorithm>
#include <array>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/symbols/host_class.h"

void orxModuleWriter::Write(const char* fileName) {
    WriteSections();
    file = OrxFSCreatFile(&instance, fileName, 0, nullptr);
    if (!file) throw orxError(Message::CannotCreateOutputFile);
    int16_t error = orxResultOf([this] {
        WriteImage();
        return 0;
    });
    bool isClosed = OrxFSCloseFile(file) == 0;
    if (error || !isClosed) throw orxError(error ? error : Message::CannotWriteModule);
}

void orxModuleWriter::WriteSections() {
    size_t codeSize = 0;
    for (const orxModuleContent::CodeRecord& record : content.codeRecords) codeSize += record.code.size();
    image.reserve(codeSize * 5 / 4 + content.constantData.Size());  // most of it, so that it seldom moves
    image.resize(orxModuleHeaderSize);
    WritePool(orxModuleSection::ConstantData, content.constantData);
    WritePool(orxModuleSection::DataTypes, content.dataTypes);
    WritePool(orxModuleSection::SizeVectors, content.sizeVectors);
    WritePool(orxModuleSection::RecordOffsets, content.recordOffsets);
    WriteProcedures();
    WriteVariables();
    WriteGlobals();
    WriteExternalFunctions();
    WriteLibraryEntries();
    WriteCallDescriptors();
    WriteTypes();
    WriteNames(orxModuleSection::LibraryNames, content.libraries);
    WriteNames(orxModuleSection::EntryMemberNames, content.entryMemberNames);
    WriteNames(orxModuleSection::EntryNames, content.entryNames);
    WriteNames(orxModuleSection::ExternalModules, content.externalModules);
    WriteClassReferences();
    WriteMemberReferences();
    WriteCode();
    if (checksumPlace && invertedChecksumPlace) {
        orxWrite<uint16_t>(&image[checksumPlace], section.Checksum());
        orxWrite<uint16_t>(&image[invertedChecksumPlace], uint16_t(~section.Checksum()));
    }
}

void orxModuleWriter::WriteImage() {
    orxRecordBuffer header;
    header.Write<uint16_t>(0);
    header.Write(orxModuleVersion);
    header.Write(orxModuleMagic);
    header.Write(orxModuleSubVersion);
    header.Write(orxModulePlatform);

    WriteToFile(image);
    if (OrxFSLseekFile(file, 0, 0) != 0) throw orxError(Message::CannotWriteModule);
    WriteToFile({header.Bytes().data(), orxModuleHeaderSize});
}

void orxModuleWriter::WriteToFile(std::span<const uint8_t> bytes) {
    constexpr size_t largestWrite = 0x8000;
    while (!bytes.empty()) {
        auto count = uint16_t(std::min(bytes.size(), largestWrite));
        if (OrxFSWriteFile(file, bytes.data(), count) != count) throw orxError(Message::CannotWriteModule);
        bytes = bytes.subspan(count);
    }
}

void orxModuleWriter::Begin(orxModuleSection tag) {
    section.Clear();
    section.Write(uint16_t(tag));
}

void orxModuleWriter::End() {
    const std::vector<uint8_t>& payload = section.Bytes();
    if (payload.size() > orxLongestPayload) throw orxError(Message::CannotWriteModule);
    std::array<uint8_t, orxRecordFrameSize> frame{};
    orxWrite<uint32_t>(&frame[2], uint32_t(payload.size()));
    image.insert(image.end(), frame.begin(), frame.end());
    image.insert(image.end(), payload.begin(), payload.end());
}

void orxModuleWriter::AddNames(const orxStringPool& names) {
    std::string_view packed = names.Count() ? names.Packed() : std::string_view();
    section.Write(uint16_t(packed.size()));
    section.WriteBytes(packed.data(), packed.size());
}

void orxModuleWriter::AddVariable(const orxModuleVariable& variable) {
    section.Write(variable.type);
    section.Write(variable.offset);
    section.Write(variable.flags);
    if (variable.flags & orxStoredConstant) section.Write(variable.constantOffset);
}

void orxModuleWriter::WritePool(orxModuleSection tag, const orxDataPool& pool) {
    for (uint32_t offset = 0; offset < pool.Size(); offset += orxDataPool::blockSize) {
        uint32_t length = std::min(pool.Size() - offset, orxDataPool::blockSize);
        Begin(tag);
        section.Write(offset);
        if (offset == 0) section.Write(pool.Size());
        section.Write(uint16_t(length));
        section.WriteBytes(pool.Bytes() + offset, length);
        if (tag == orxModuleSection::RecordOffsets && offset == 0)
            checksumPlace = PlaceInFile(orxChecksumInRecordOffsets);
        End();
    }
}

void orxModuleWriter::WriteProcedures() {
    if (content.procedures.empty()) return;
    Begin(orxModuleSection::ProcedureDirectory);
    section.Write(uint16_t(content.procedures.size()));
    AddNames(content.procedureNames);
    End();
    for (size_t index = 0; index < content.procedures.size(); index++) {
        const orxModuleContent::Procedure& procedure = content.procedures[index];
        Begin(orxModuleSection::Procedure);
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
        const orxVariableLayout& locals = procedure.locals.layout;
        section.Write(uint16_t(locals.variables.size()));
        if (!locals.variables.empty()) section.Write(locals.flags);
        for (const orxModuleVariable& variable : locals.variables) AddVariable(variable);
        AddNames(procedure.parameterNames);
        AddNames(procedure.locals.names);
        End();
    }
}

void orxModuleWriter::WriteVariables() {
    const orxVariableLayout& layout = content.variables.layout;
    if (layout.variables.empty()) return;
    Begin(orxModuleSection::ModuleVariables);
    section.Write(uint16_t(layout.variables.size()));
    section.Write(content.dataSize);
    section.Write(content.descriptorSlots);
    section.Write(layout.flags);
    for (const orxModuleVariable& variable : layout.variables) AddVariable(variable);
    AddNames(content.variables.names);
    invertedChecksumPlace = PlaceInFile(orxChecksumInVariables);
    End();
}

void orxModuleWriter::WriteGlobals() {
    if (content.globals.empty()) return;
    uint16_t flags = 0;
    for (const orxModuleContent::Global& global : content.globals) flags |= global.variable.flags;
    Begin(orxModuleSection::Globals);
    section.Write(uint16_t(content.globals.size()));
    section.Write(flags);
    for (const orxModuleContent::Global& global : content.globals) {
        AddVariable(global.variable);
        section.Write(global.signature);
        section.Write(global.size);
    }
    AddNames(content.globalNames);
    End();
}

void orxModuleWriter::WriteExternalFunctions() {
    if (content.externalFunctions.empty()) return;
    Begin(orxModuleSection::ExternalFunctions);
    section.Write(uint16_t(content.externalFunctions.size()));
    for (const orxModuleContent::ExternalFunction& function : content.externalFunctions) {
        section.Write(function.signature);
        section.Write(function.module);
        section.Write<uint16_t>(0);
    }
    AddNames(content.externalFunctionNames);
    End();
}

void orxModuleWriter::WriteLibraryEntries() {
    if (content.libraryEntries.empty()) return;
    Begin(orxModuleSection::LibraryEntries);
    section.Write(uint16_t(content.libraryEntries.size()));
    for (const orxModuleContent::LibraryEntry& entry : content.libraryEntries) {
        section.Write(entry.library);
        section.Write<uint16_t>(0);
        section.Write(uint8_t(entry.byOrdinal));
        section.Write(entry.ordinalOrName);
    }
    End();
}

void orxModuleWriter::WriteCallDescriptors() {
    if (content.callDescriptors.empty()) return;
    Begin(orxModuleSection::CallDescriptors);
    section.Write(uint16_t(content.callDescriptors.size()));
    for (const orxModuleContent::CallDescriptor& call : content.callDescriptors) {
        section.Write(call.resultType);
        section.Write(call.target);
        section.Write(call.convention);
        section.Write(call.invokeKind);
        section.Write(call.flags);
        if (call.flags & orxCallClassMember) section.Write(call.classType);
        if (orxCallTargetOf(call.flags) == orxReferenceKind::DispatchMember) section.Write(call.memberId);
    }
    End();
}

void orxModuleWriter::WriteTypes() {
    if (content.types.empty()) return;
    Begin(orxModuleSection::Types);
    section.Write(uint16_t(content.types.size()));
    for (const orxModuleType& type : content.types) {
        std::visit([this](const auto& description) { AddType(description); }, type);
    }
    End();
}

void orxModuleWriter::AddType(const orxModuleArray& array) {
    constexpr size_t headSize = 12;
    section.Write(orxStoredArray);
    section.Write(uint8_t(array.bounds.size()));
    section.Write(uint16_t(headSize + sizeof(ORX_BOUNDS) * array.bounds.size()));
    section.Write(array.elementType);
    section.Write(array.elementSize);
    for (ORX_BOUNDS bounds : array.bounds) {
        section.Write(bounds.lower);
        section.Write(bounds.upper);
    }
}

void orxModuleWriter::AddType(const orxModuleRecord& record) {
    constexpr size_t headSize = 20, memberSize = 12;
    std::string names;
    for (const std::string& name : record.memberNames) names.append(name).push_back('\0');
    names.append(record.name).append(2, '\0');
    section.Write(orxStoredRecord);
    section.Write(uint16_t(record.members.size()));
    section.Write(record.signature);
    section.Write(uint16_t(headSize + memberSize * record.members.size() + names.size()));
    section.Write(record.sizeOffset);
    section.Write(record.flags);
    for (const orxModuleVariable& member : record.members) AddVariable(member);
    section.Write(uint16_t(names.size()));
    section.WriteBytes(names.data(), names.size());
}

void orxModuleWriter::WriteNames(orxModuleSection tag, const orxStringPool& names) {
    if (names.Count() == 0) return;
    Begin(tag);
    AddNames(names);
    End();
}

void orxModuleWriter::WriteClassReferences() {
    if (content.classes.empty()) return;
    orxStringPool names(orxPoolDuplicates::Append);
    Begin(orxModuleSection::ClassReferences);
    section.Write(uint16_t(content.classes.size()));
    for (const orxClass* type : content.classes) section.Write(type->loadCheck);
    for (const orxClass* type : content.classes) {
        uint16_t index = 0;
        if (names.Add(type->name, index)) throw orxError(Message::InternalError);
        section.Write(type->handle);
    }
    section.Write(content.moduleClass);
    AddNames(names);
    End();
}

void orxModuleWriter::WriteMemberReferences() {
    if (content.memberReferences.empty()) return;
    orxStringPool names(orxPoolDuplicates::Reuse, instance.HasFlag(ORX_INSTANCE_CASE));
    Begin(orxModuleSection::MemberReferences);
    section.Write(uint16_t(content.memberReferences.size()));
    for (const orxModuleContent::MemberReference& reference : content.memberReferences) {
        const orxProcDescriptor& procedure = *reference.procedure;
        section.Write(uint16_t(procedure.parameters.size()));
        section.Write(procedure.resultType);
        section.Write(uint8_t(procedure.convention));
        section.Write(uint8_t(procedure.invokeKind));
        section.Write(uint8_t(procedure.bindingKind));
        section.Write(procedure.flags);
        for (ORX_DATATYPE type : procedure.parameters) section.Write(type);
        uint16_t name = orxNoMemberName;
        if (!reference.name.empty() && names.Add(reference.name, name))
            throw orxError(Message::InternalError);
        section.Write(reference.classHandle);
        section.Write(name);
    }
    AddNames(names);
    End();
}

void orxModuleWriter::WriteCode() {
    constexpr uint32_t tableHead = 4, codeHead = 6;
    Begin(orxModuleSection::ProcedureOffsets);
    section.Write(uint16_t(content.codeRecords.size()));
    uint32_t offset = PlaceInFile(tableHead + 4 * uint32_t(content.codeRecords.size()));
    for (const orxModuleContent::CodeRecord& record : content.codeRecords) {
        section.Write(offset);
        offset += orxRecordFrameSize + codeHead + uint32_t(record.code.size());
    }
    End();
    for (const orxModuleContent::CodeRecord& record : content.codeRecords) {
        Begin(orxModuleSection::ProcedureCode);
        section.Write(record.procedure);
        section.Write(uint16_t(record.code.size()));
        section.WriteBytes(record.code.data(), record.code.size());
        End();
    }
}
