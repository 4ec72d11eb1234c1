#pragma once

#include <string>
#include <vector>

#include "core/modules/module_file.h"
#include "interp/modules/module.h"

// Reads a module from its file and checks its data. Errors are thrown. The file isn't used afterwards, so it
// may be replaced.
class ModuleReader {
public:
    ModuleReader(orxInstance& owner, Module& filled, const char* path)
        : instance(owner), module(filled), file(owner, path) {}

    void ReadAll();

private:
    void ReadSection(ModuleSection tag);
    void ReadDirectory();
    void ReadProcedure();
    void ReadCode();
    void ReadVariables();
    void ReadGlobals();
    void ReadExternalFunctions();
    void ReadLibraryEntries();
    void ReadCallReferences();
    void ReadTypes();
    ModuleRecord ReadRecordType();
    ModuleArray ReadArrayType();
    void ReadClassReferences();
    void ReadMemberReferences();
    void ReadPool(ModulePool& pool);
    void NameLibraryEntries();
    void CheckCompleteness();

    ModuleVariable ReadVariable();
    VariableLayout ReadLayout(uint16_t count);
    std::vector<std::string> ReadNames();
    std::vector<std::string> ReadNames(size_t count);  // BadModuleFormat for another number

    orxInstance& instance;
    Module& module;
    ModuleFile file;
    RecordBuffer record;
    bool hasOffsets = false;
    std::vector<bool> byOrdinal;  // by library function
    std::vector<std::string> entryNames;
    uint16_t checksum = 0;
    uint16_t invertedChecksum = 0;
};
