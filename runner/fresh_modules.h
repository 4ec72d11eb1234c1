#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "orx.h"
#include "platform/memory_file.h"
#include "runner/file_names.h"
#include "runner/included_lines.h"

// Where an engine looks for a module whose source lies there, it gets what this text says now: compiled anew
// for each run, and kept where nobody can put another one in its place. Dates and the files of modules decide
// nothing, but for modules without a source. Paths are in the engine's text.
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

    // Also writes the module to its file, if that may be done.
    ORX_ERROR Compile(const std::string& source) { return Compile(source, compiler); }
    ORX_ERROR Compile(const std::string& source, const Compiler& compile);

    // All modules that the macro calls by BasicLib, and those that they call, so that their faults are told
    // before anything runs.
    ORX_ERROR CompileCalledModules(const std::string& macro) {
        std::set<std::string> known;
        return CompileNamedIn(macro, {folderOf(macro)}, known);
    }

    // What the engine has under a module's name may come from another folder, or from an earlier text.
    void NoteLoaded(ORX_MODULE module);
    void NoteUnloaded(ORX_MODULE module) { loaded.erase(module); }
    bool IsCurrent(ORX_MODULE module, const std::string& source) const;
    // Where it would stand when there is none, and not another file of its name. Empty: nobody knows.
    std::string SourceOf(ORX_MODULE module) const;

    // As a loaded module was compiled from it, in which its lines count. Others may have changed the file
    // since.
    std::optional<std::string> LoadedTextOf(const std::string& file) const;

    // Null: the statement stands in the module's own source, or nobody knows where.
    const SourcePlace* IncludedPlace(ORX_MODULE module, uint16_t procedure, uint16_t offset) const;

    // Hears why a module that runs has no file, when something else of the user has its name.
    std::function<void(const std::string& problem)> tellProblem;
    std::string folderOfFiles;  // where the files of modules belong, in UTF-8; empty: beside their sources

private:
    struct Module {
        std::string source;
        platform::MemoryFile image;
        int version;  // no two images have the same
        bool isOfThisRun = true;
        IncludedLines included = {};
        std::map<std::string, std::string> texts = {};  // that it was compiled from, by their files in UTF-8
    };
    struct Origin {  // of a loaded module
        std::string file;
        int version = 0;  // 0: it has no source
        bool operator==(const Origin&) const = default;
    };
    using Folders = std::vector<std::string>;  // of a macro, and of those that call it

    static ORX_ERROR Search(orxInstance* engine, int16_t flags, const char* directories, const char* name,
                            uint16_t extensionCount, const char* const* extensions, char* result,
                            uint16_t resultSize);
    static ORX_FILE Open(orxInstance* engine, const char* name, uint16_t mode);

    const Module* ModuleBehind(ORX_MODULE module) const;  // null: it isn't known any more
    Origin OriginOf(const std::string& file) const;
    std::string FindSource(const std::string& module) const;
    ORX_ERROR FindModule(const std::string& name, std::string& found);
    ORX_ERROR CompileNamedIn(const std::string& source, const Folders& folders, std::set<std::string>& known);
    std::string ModuleOf(const std::string& source) const;
    std::string FileOf(const std::string& module) const;

    orxInstance* instance = nullptr;
    Compiler compiler;
    std::string extension;
    std::map<std::string, Module> modules;  // by the paths that they have beside their sources
    int versions = 0;
    std::map<std::string, Origin> opened;  // by the names of modules
    std::map<ORX_MODULE, Origin> loaded;
    ORX_ERROR failure = 0;  // of the last compile that the engine asked for
};
