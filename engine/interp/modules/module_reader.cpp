/*
 * Turns the tagged records of a module file into the fields of a Module. ReadAll takes one record
 * after another into the same buffer, and ReadSection chooses the function that parses it. Single
 * reads aren't tested for damage; the buffer notes it, and it is tested after the section at the
 * latest. What depends on several sections waits for the end of the file: the names of library
 * functions, the completeness of the code, and the checksum, whose two parts come with different
 * sections.
 */
#include "interp/modules/module_reader.h"

#include <cstring>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "interp/modules/module_checks.h"

void ModuleReader::ReadAll() {
    ModuleSection tag{};
    while (file.Read(record, tag)) {
        ReadSection(tag);
        requireFormat(!record.IsDamaged());
    }
    // Both steps wait for the last record, as the order of the sections isn't checked: library and
    // entry names may come after the functions that refer to them.
    NameLibraryEntries();
    CheckCompleteness();
}

// A tag without a case passes over its record without an error. Procedures and their code need the
// directory before them, since they find their procedure by its index there.
void ModuleReader::ReadSection(ModuleSection tag) {
    switch (tag) {
        case ModuleSection::ProcedureOffsets:
            hasOffsets = true;
            // Needed to read the code of single procedures.
            for (uint16_t count = record.Read<uint16_t>(); count > 0; count--) record.Read<uint32_t>();
            return;
        case ModuleSection::ProcedureDirectory: return ReadDirectory();
        case ModuleSection::Procedure: return ReadProcedure();
        case ModuleSection::ProcedureCode: return ReadCode();
        case ModuleSection::ModuleVariables: return ReadVariables();
        case ModuleSection::Globals: return ReadGlobals();
        case ModuleSection::ExternalFunctions: return ReadExternalFunctions();
        case ModuleSection::LibraryEntries: return ReadLibraryEntries();
        case ModuleSection::CallDescriptors: return ReadCallReferences();
        case ModuleSection::Types: return ReadTypes();
        case ModuleSection::ClassReferences: return ReadClassReferences();
        case ModuleSection::MemberReferences: return ReadMemberReferences();
        case ModuleSection::ConstantData: return ReadPool(module.constantData);
        case ModuleSection::DataTypes: return ReadPool(module.dataTypes);
        case ModuleSection::SizeVectors: return ReadPool(module.sizeVectors);
        case ModuleSection::RecordOffsets: return ReadPool(module.recordOffsets);
        case ModuleSection::EntryNames: entryNames = ReadNames(); return;
        case ModuleSection::ExternalModules:
            for (std::string& name : ReadNames()) module.externalModules.push_back({std::move(name)});
            return;
        case ModuleSection::LibraryNames:
            for (std::string& name : ReadNames()) module.libraries.push_back({std::move(name)});
            return;
        case ModuleSection::EntryMemberNames: ReadNames(); return;  // not needed to run the module
    }
}

// ---- What the sections are made of

ModuleVariable ModuleReader::ReadVariable() {
    ModuleVariable variable;
    variable.type = record.Read<uint32_t>();
    variable.offset = record.Read<uint16_t>();
    variable.flags = record.Read<uint16_t>();
    if (variable.flags & storedConstant) variable.constantOffset = record.Read<uint32_t>();
    return variable;
}

// A damaged record ends the loop early, so a false count can't add up to 65535 empty variables. A
// flag of the layout is set if at least one variable has it.
VariableLayout ModuleReader::ReadLayout(uint16_t count) {
    VariableLayout layout;
    for (; count > 0 && !record.IsDamaged(); count--) {
        layout.variables.push_back(ReadVariable());
        layout.flags |= layout.variables.back().flags;
    }
    return layout;
}

// Reads a block of names: its size, each name with a terminating zero, and one more zero at the
// end. For A and BC the size is 6. The names start at 0 and 2, and the loop stops at 5, which is
// the last byte. Without the extra zero the size is 5, the loop goes past the last byte 4, and the
// block is rejected. So is an empty name before the end.
std::vector<std::string> ModuleReader::ReadNames() {
    std::vector<std::string> names;
    uint16_t size = record.Read<uint16_t>();
    const auto* next = reinterpret_cast<const char*>(record.ReadBytes(size));
    if (size == 0) return names;
    // The last byte must be zero before a name is read, as it stops emplace_back from running
    // beyond the block.
    requireFormat(next && next[size - 1] == 0);
    const char* last = next + size - 1;
    for (; next < last && *next; next += names.back().size() + 1) names.emplace_back(next);
    requireFormat(next == last);
    return names;
}

std::vector<std::string> ModuleReader::ReadNames(size_t count) {
    std::vector<std::string> names = ReadNames();
    requireFormat(names.size() == count);
    return names;
}

// ---- The sections

void ModuleReader::CheckCompleteness() {
    requireFormat(hasOffsets);
    // Finds procedures whose code record never came. One with a codeSize of 0 needs none.
    for (const ModuleProcedure& procedure : module.procedures)
        if (procedure.code.size() != procedure.codeSize) throw orxError(Message::FileSystemError);
    // The file has a checksum only if the two stored values are complements, such as 0x1234 and
    // 0xedcb. If neither was read, both are 0 and don't match, as ~0 gives 0xffff. The cast is
    // needed because ~ yields an int, whose upper bits would make them differ.
    bool hasChecksum = checksum == uint16_t(~invertedChecksum);
    module.checksum = record.Checksum();
    requireFormat(!hasChecksum || checksum == module.checksum);
}

// Creates the procedures with nothing but their names; later records fill them in by index. A
// second directory would drop what was read for the first.
void ModuleReader::ReadDirectory() {
    uint16_t count = record.Read<uint16_t>();
    module.procedures.clear();
    for (std::string& name : ReadNames(count)) module.procedures.emplace_back().name = std::move(name);
}

void ModuleReader::ReadProcedure() {
    constexpr size_t mostParameters = 32;
    uint16_t index = record.Read<uint16_t>();
    requireFormat(index < module.procedures.size());
    ModuleProcedure& procedure = module.procedures[index];
    procedure.signature = record.Read<uint32_t>();
    procedure.resultType = record.Read<uint32_t>();
    record.Read<uint16_t>();  // the number of its code in the table of offsets
    procedure.firstLine = record.Read<uint16_t>();
    procedure.lastLine = record.Read<uint16_t>();
    procedure.flags = record.Read<uint16_t>();
    procedure.codeSize = record.Read<uint16_t>();
    procedure.parameterTypes.resize(record.Read<uint8_t>());
    requireFormat(procedure.parameterTypes.size() <= mostParameters);
    for (ORX_DATATYPE& type : procedure.parameterTypes) type = record.Read<uint32_t>();
    uint16_t localCount = record.Read<uint16_t>();
    // This word exists only if there are local variables. Reading it for a count of 0 would
    // misplace the names that follow.
    if (localCount) record.Read<uint16_t>();  // flags that follow from those of the variables
    procedure.locals = ReadLayout(localCount);
    procedure.parameterNames = ReadNames(procedure.parameterTypes.size());
    procedure.localNames = ReadNames(localCount);
}

void ModuleReader::ReadVariables() {
    uint16_t count = record.Read<uint16_t>();
    // The values take a multiple of 4 bytes, and the descriptors follow: a size of 10 becomes 13 &
    // ~3 = 12.
    uint32_t valueBytes = (record.Read<uint16_t>() + 3u) & ~3u;
    module.descriptorSlots = record.Read<uint16_t>();
    uint32_t dataSize = valueBytes + sizeof(ORX_DESCR) * module.descriptorSlots;
    // Tested in 32 bits, before the cast could cut off the upper part. A value size of 65533
    // already rounds up to 65536 and fails.
    requireFormat(dataSize <= 0xffff);
    module.dataSize = uint16_t(dataSize);
    record.Read<uint16_t>();
    module.variables = ReadLayout(count);
    module.variableNames = ReadNames(count);
    invertedChecksum = record.PaddingAt(checksumInVariables);
}

void ModuleReader::ReadGlobals() {
    uint16_t count = record.Read<uint16_t>();
    record.Read<uint16_t>();
    module.globals.resize(count);
    for (ModuleGlobal& global : module.globals) {
        global.variable = ReadVariable();
        global.signature = record.Read<uint32_t>();
        global.size = record.Read<uint16_t>();
    }
    std::vector<std::string> names = ReadNames(count);
    for (size_t i = 0; i < names.size(); i++) module.globals[i].name = std::move(names[i]);
}

void ModuleReader::ReadExternalFunctions() {
    uint16_t count = record.Read<uint16_t>();
    module.externalFunctions.resize(count);
    for (ExternalFunction& function : module.externalFunctions) {
        function.signature = record.Read<uint32_t>();
        function.externalModule = record.Read<uint16_t>();
        record.Read<uint16_t>();
    }
    std::vector<std::string> names = ReadNames(count);
    for (size_t i = 0; i < names.size(); i++) module.externalFunctions[i].name = std::move(names[i]);
}

// The names follow in a section of their own.
void ModuleReader::ReadLibraryEntries() {
    uint16_t count = record.Read<uint16_t>();
    module.libraryFunctions.resize(count);
    byOrdinal.resize(count);
    for (size_t i = 0; i < count; i++) {
        LibraryFunction& function = module.libraryFunctions[i];
        function.library = record.Read<uint16_t>();
        record.Read<uint16_t>();
        byOrdinal[i] = record.Read<uint8_t>() & 1;
        function.ordinal = record.Read<uint16_t>();
    }
}

// Completes the library functions. With its bit in byOrdinal set, a function keeps its ordinal and
// gets no name. Otherwise the ordinal is an index into entryNames, so 3 means the fourth name.
void ModuleReader::NameLibraryEntries() {
    for (size_t i = 0; i < module.libraryFunctions.size(); i++) {
        LibraryFunction& function = module.libraryFunctions[i];
        requireFormat(function.library < module.libraries.size());
        if (byOrdinal[i]) continue;
        requireFormat(function.ordinal < entryNames.size());
        function.name = entryNames[function.ordinal];
    }
    entryNames.clear();
}

// An entry has 10 fixed bytes and 4 more for each optional field that its flags announce. A wrong
// test of the flags would misplace all entries that follow.
void ModuleReader::ReadCallReferences() {
    module.callReferences.resize(record.Read<uint16_t>());
    for (NativeRef& reference : module.callReferences) {
        reference.type = record.Read<uint16_t>();
        reference.index = record.Read<uint16_t>();
        reference.convention = record.Read<uint8_t>();
        reference.invokeKind = record.Read<uint8_t>();
        reference.flags = record.Read<uint32_t>();
        if (reference.flags & callClassMember) reference.interface = record.Read<uint32_t>();
        if (callTargetOf(reference.flags) == ReferenceKind::DispatchMember)
            reference.memberId = record.Read<uint32_t>();
    }
}

void ModuleReader::ReadTypes() {
    uint16_t count = record.Read<uint16_t>();
    module.userTypes.clear();
    for (; count > 0 && !record.IsDamaged(); count--) {
        if (record.Read<uint8_t>() == storedArray)
            module.userTypes.emplace_back(ReadArrayType());
        else
            module.userTypes.emplace_back(ReadRecordType());
    }
}

ModuleArray ModuleReader::ReadArrayType() {
    ModuleArray array;
    array.bounds.resize(record.Read<uint8_t>());
    record.Read<uint16_t>();
    array.elementType = record.Read<uint32_t>();
    array.elementSize = record.Read<uint16_t>();
    for (ORX_BOUNDS& bounds : array.bounds) {
        bounds.lower = record.Read<int16_t>();
        bounds.upper = record.Read<int16_t>();
    }
    return array;
}

ModuleRecord ModuleReader::ReadRecordType() {
    ModuleRecord type;
    uint16_t count = record.Read<uint16_t>();
    type.signature = record.Read<uint32_t>();
    record.Read<uint16_t>();
    type.sizeOffset = record.Read<uint16_t>();
    type.flags = record.Read<uint16_t>();
    type.members = ReadLayout(count).variables;
    // The block has one name more than there are members: with 2 members, the third is the name of
    // the type itself.
    type.memberNames = ReadNames(count + size_t{1});
    type.name = std::move(type.memberNames.back());
    type.memberNames.pop_back();
    return type;
}

// The fields are stored in columns: for 3 classes, 12 bytes of loadCheck values, then 6 bytes of
// handles. A single loop over both would read the wrong bytes.
void ModuleReader::ReadClassReferences() {
    uint16_t count = record.Read<uint16_t>();
    module.classReferences.resize(count);
    for (ClassReference& reference : module.classReferences) reference.loadCheck = record.Read<int32_t>();
    for (ClassReference& reference : module.classReferences) reference.moduleHandle = record.Read<uint16_t>();
    module.classHandle = record.Read<uint16_t>();
    std::vector<std::string> names = ReadNames(count);
    for (size_t i = 0; i < names.size(); i++) module.classReferences[i].name = std::move(names[i]);
}

void ModuleReader::ReadMemberReferences() {
    module.memberReferences.resize(record.Read<uint16_t>());
    std::vector<uint16_t> nameIndexes;
    for (MemberReference& reference : module.memberReferences) {
        reference.parameterTypes.resize(record.Read<uint16_t>());
        reference.resultType = record.Read<uint32_t>();
        reference.convention = record.Read<uint8_t>();
        reference.invokeKind = record.Read<uint8_t>();
        reference.bindingKind = record.Read<uint8_t>();
        reference.flags = record.Read<uint16_t>();
        for (ORX_DATATYPE& type : reference.parameterTypes) type = record.Read<uint32_t>();
        reference.classHandle = record.Read<uint16_t>();
        nameIndexes.push_back(record.Read<uint16_t>());
        // Tested for each entry, as a single one can ask for 65535 parameter types. Reading stops
        // at the first entry that is cut short.
        requireFormat(!record.IsDamaged());
    }
    std::vector<std::string> names = ReadNames();
    for (size_t i = 0; i < nameIndexes.size(); i++) {
        if (nameIndexes[i] == noMemberName) continue;
        requireFormat(nameIndexes[i] < names.size());
        module.memberReferences[i].name = names[nameIndexes[i]];
    }
}

// A pool comes in pieces of up to 65535 bytes. The one at offset 0 also has the total size and
// creates the pool, so it has to come first. 100000 bytes may come as 60000 at offset 0 and 40000
// at offset 60000.
void ModuleReader::ReadPool(ModulePool& pool) {
    uint32_t offset = record.Read<uint32_t>();
    if (offset == 0) {
        uint32_t size = record.Read<uint32_t>();
        // A pool is filled from the file, so it can't be larger than that. The test comes before
        // the memory is allocated.
        requireFormat(size > 0 && size <= file.Size());
        if (!pool.Create(instance.Heap(), size)) throw orxError(Message::OutOfMemory);
    }
    uint16_t length = record.Read<uint16_t>();
    const uint8_t* bytes = record.ReadBytes(length);
    uint8_t* place = pool.At(offset, length);
    requireFormat(bytes && place);
    std::memcpy(place, bytes, length);
    // Only the first piece of recordOffsets has this part of the checksum, hence the comparison of
    // addresses.
    if (&pool == &module.recordOffsets && offset == 0) checksum = record.PaddingAt(checksumInRecordOffsets);
}

// Copies the code, since the next record reuses the buffer. Its length must be the codeSize that
// ReadProcedure stored before.
void ModuleReader::ReadCode() {
    uint16_t index = record.Read<uint16_t>();
    requireFormat(index < module.procedures.size());
    uint16_t length = record.Read<uint16_t>();
    const uint8_t* code = record.ReadBytes(length);
    requireFormat(code && length == module.procedures[index].codeSize);
    module.procedures[index].code.assign(code, code + length);
}
