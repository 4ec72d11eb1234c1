#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>

#include "orx.h"
#include "platform/memory_file.h"
#include "runner/file_names.h"
#include "runner/included_lines.h"

// Compiles called modules from their present sources: when the engine looks for a module whose source exists,
// the source is compiled, once in each run, and the engine reads the result from memory. It is also written
// as the module's file. Modules without a source are read from their files. Paths are in the engine's text.
class FreshModules {
public:
    // Compiles a source into a module file and reports its errors. Returns 0 or an error.
    using Compiler = std::function<ORX_ERROR(const std::string& source, const std::string& module)>;

    FreshModules() = default;
    ~FreshModules();
    FreshModules(const FreshModules&) = delete;
    FreshModules& operator=(const FreshModules&) = delete;

    ORX_ERROR Serve(orxInstance* engine, Compiler usualCompiler);

    // All modules are compiled again when they are needed next. Their sources have the extension of this
    // macro, or ".orx" or ".spt".
    void BeginRun(const std::string& macro);
    ORX_ERROR Compile(const std::string& source) { return Compile(source, compiler); }
    ORX_ERROR Compile(const std::string& source, const Compiler& compile);

    // Whether the engine has loaded the module that this run has compiled, and not another one of the same
    // name.
    bool IsLoaded(const std::string& source) const;
    std::string SourceOf(ORX_MODULE module) const;  // which may be deleted by now; empty: unknown
    // Null: the statement is in the module's own source.
    const SourcePlace* IncludedPlace(ORX_MODULE module, std::uint16_t procedure, std::uint16_t offset) const;

    std::function<void(const std::string& problem)> tellProblem;  // that a module file wasn't written
    std::string folderOfFiles;  // for module files, in UTF-8; empty: beside their sources

private:
    struct Module {
        std::string source;
        platform::MemoryFile image{};
        IncludedLines included{};
        bool isOfThisRun = true, isLoaded = false;
    };

    static ORX_ERROR Search(orxInstance* engine, int16_t flags, const char* directories, const char* name,
                            uint16_t extensionCount, const char* const* extensions, char* result,
                            uint16_t resultSize);
    static ORX_FILE Open(orxInstance* engine, const char* name, uint16_t mode);

    bool FindModule(const std::string& name, std::string& found);
    std::string FileOf(ORX_MODULE module) const;

    orxInstance* instance = nullptr;
    Compiler compiler;
    std::string extension;
    std::map<std::string, Module> modules;      // by the paths of their files beside the sources
    std::map<std::string, std::string> opened;  // these paths, by the names of modules
};
