#pragma once

#include <cstdint>

#include "core/modules/module_format.h"
#include "core/modules/record_buffer.h"
#include "core/orx.h"

// A compiled module file that is read record by record. Errors are thrown: FileSystemError for a file that
// can't be read or ends too early, BadModuleFormat for one that is no module of this engine.
class ModuleFile {
public:
    ModuleFile(orxInstance& instance, const char* path);
    ~ModuleFile();
    ModuleFile(const ModuleFile&) = delete;
    ModuleFile& operator=(const ModuleFile&) = delete;

    uint32_t Size() const { return size; }
    // Loads the next record behind its tag. False at the end of the file.
    bool Read(RecordBuffer& record, ModuleSection& tag);

private:
    void Seek(uint32_t offset);
    void CheckHeader();
    uint16_t ReadBytes(void* buffer, uint16_t count);

    orxFsFile* file;
    uint32_t size = 0;
};
