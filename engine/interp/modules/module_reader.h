#pragma once

#include <string>
#include <vector>

#include "core/modules/module_file.h"
#include "interp/modules/module.h"

// Fills a module from its file, which may be replaced while the module is loaded. What the file says is
// checked before anything relies on it; errors are thrown.
class orxModuleReader {
public:
    orxModuleReader(orxInstance& owner, orxModule& filled, const char* path)
        : instance(owner), module(filled), file(owner, path) {}

    void ReadAll();

private:
    void ReadSection(orxModuleSection tag);
    void ReadDirectory();
    void ReadProcedure();
    void ReadCode();
    void ReadVariables();
    void ReadGlobals();
    void ReadExternalFunctions();
    void ReadLibraryEntries();
    void ReadCallReferences();
    void ReadTypes();
    orxModuleRecord ReadRecordType();
    orxModuleArray ReadArrayType();
    void ReadClassReferences();
    void ReadMemberReferences();
    void ReadPool(orxModulePool& pool);
    void NameLibraryEntries();
    void CheckCompleteness();

    orxModuleVariable ReadVariable();
    orxVariableLayout ReadLayout(uint16_t count);
    std::vector<std::string> ReadNames();
    std::vector<std::string> ReadNames(size_t count);  // BadModuleFormat for another number

    orxInstance& instance;
    orxModule& module;
    orxModuleFile file;
    orxRecordBuffer record;
    bool hasOffsets = false;
    std::vector<bool> byOrdinal;  // by library function
    std::vector<std::string> entryNames;
    uint16_t checksum = 0;
    uint16_t invertedChecksum = 0;
};
