#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>

#include "orx.h"
#include "platform/memory_file.h"
#include "runner/file_names.h"
#include "runner/included_lines.h"

// What runs is the text as it stands: where an engine looks for a module whose source lies there, the source
// is compiled, once in each run, and the engine gets the result from memory. It is also written as the
// module's file. Only modules without a source are read from theirs. Paths are in the engine's text.
class FreshModules {
public:
    // Writes the module of a source. Tells what is wrong, and returns 0 or an error.
    using Compiler = std::function<ORX_ERROR(const std::string& source, const std::string& module)>;

    FreshModules() = default;
    ~FreshModules();
    FreshModules(const FreshModules&) = delete;
    FreshModules& operator=(const FreshModules&) = delete;

    ORX_ERROR Serve(orxInstance* engine, Compiler usualCompiler);

    // Everything is compiled again when it is needed next. The sources of called modules have the extension
    // of this macro, or one that is usual.
    void BeginRun(const std::string& macro);
    ORX_ERROR Compile(const std::string& source) { return Compile(source, compiler); }
    ORX_ERROR Compile(const std::string& source, const Compiler& compile);

    // Whether the engine has loaded what this run has compiled. It knows modules by their names alone.
    bool IsLoaded(const std::string& source) const;
    std::string SourceOf(ORX_MODULE module) const;  // also where there is none any more; empty: unknown
    // Null: the statement stands in the module's own source.
    const SourcePlace* IncludedPlace(ORX_MODULE module, std::uint16_t procedure, std::uint16_t offset) const;

    std::function<void(const std::string& problem)> tellProblem;  // of a file that stays as it is
    std::string folderOfFiles;  // where the files of modules belong, in UTF-8; empty: beside their sources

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
    std::map<std::string, Module> modules;      // by the paths that they have beside their sources
    std::map<std::string, std::string> opened;  // these paths, by the names of modules
};
