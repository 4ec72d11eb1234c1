#pragma once

#include <string>
#include <vector>

#include "compiler/module/module_file.h"
#include "interp/modules/module.h"

// Fills a module from its file, which stays open: the code of a procedure is read when it is first needed.
// What the file says is checked before anything relies on it; errors are thrown.
class orxModuleReader {
public:
    orxModuleReader(orxInstance& owner, orxModule& filled, const char* path)
        : instance(owner), module(filled), file(owner, path) {}

    void ReadAll();  // but the code
    void ReadProc(uint16_t procedure);

private:
    void ReadSection(orxModuleSection tag);
    void ReadOffsets();
    void CheckCodeOffsets();
    void ReadDirectory();
    void ReadProcedure();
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

    orxModuleVariable ReadVariable();
    orxVariableLayout ReadLayout(uint16_t count);
    std::vector<std::string> ReadNames();
    std::vector<std::string> ReadNames(size_t count);  // -1013 for another number

    orxInstance& instance;
    orxModule& module;
    orxModuleFile file;
    orxRecordBuffer record;
    bool hasOffsets = false;
    std::vector<uint32_t> codeOffsets;  // in the file, by number of the code record
    std::vector<bool> byOrdinal;        // by library function
    std::vector<std::string> entryNames;
};
