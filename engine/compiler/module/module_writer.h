#pragma once

#include <span>
#include <vector>

#include "compiler/module/module_content.h"
#include "core/modules/module_format.h"
#include "core/modules/record_buffer.h"

// Writes what a compile collected as a module file.
class ModuleWriter {
public:
    ModuleWriter(orxInstance& owner, const ModuleContent& collected) : instance(owner), content(collected) {}

    // Throws CannotCreateOutputFile or CannotWriteModule. What a failed write leaves is no module: its header
    // comes last.
    void Write(const char* fileName);

private:
    void WriteSections();  // into the image
    void WriteImage();
    void WritePool(ModuleSection tag, const DataPool& pool);
    void WriteProcedures();
    void WriteVariables();
    void WriteGlobals();
    void WriteExternalFunctions();
    void WriteLibraryEntries();
    void WriteCallDescriptors();
    void WriteTypes();
    void WriteNames(ModuleSection tag, const StringPool& names);
    void WriteClassReferences();
    void WriteMemberReferences();
    void WriteCode();

    // One section is in the making at a time.
    void Begin(ModuleSection tag);
    void AddNames(const StringPool& names);
    void AddVariable(const ModuleVariable& variable);
    void AddType(const ModuleRecord& record);
    void AddType(const ModuleArray& array);
    void End();

    void WriteToFile(std::span<const uint8_t> bytes);
    uint32_t PlaceInFile(uint32_t payloadOffset) const {  // in the section in the making
        return uint32_t(image.size()) + recordFrameSize + payloadOffset;
    }

    orxInstance& instance;
    const ModuleContent& content;
    orxFsFile* file = nullptr;
    std::vector<uint8_t> image;  // of the file, but for its header
    RecordBuffer section;
    uint32_t checksumPlace = 0;
    uint32_t invertedChecksumPlace = 0;
};
