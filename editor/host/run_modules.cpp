/*
 * Brings compiled macros into the engine and takes them out after a run. LoadMacroModule uses the
 * compiled file if it is up to date and compiles the macro otherwise; CompileCalledModules does
 * the same for the files of the modules that a macro names, directly or through others. Modules
 * loaded by LoadModuleFile are noted in loaded, and only those are unloaded again.
 */
#include "editor/host/run_modules.h"

#include <algorithm>

#include "editor/host/engine_host.h"
#include "editor/host/macro_file.h"
#include "editor/host/named_files.h"

// These two errors lead to a new compilation; others are reported and returned.
static bool isDamaged(ORX_ERROR loadError) {
    constexpr ORX_ERROR isCutOff = -1012, isNoModule = -1013;
    return loadError == isCutOff || loadError == isNoModule;
}

ORX_ERROR RunModules::LoadMacroModule(MacroSource& macro, bool quiet, ORX_MODULE& module, bool& fresh) {
    std::string path = host.files.PathOf(macro), file = host.files.CompiledPathOf(path);
    if (!macro.IsModified() && !macro.IsUntitled() && host.files.IsCompiled(path)) {
        // A module that the engine already has is used as it is, and fresh is then false.
        fresh = FindModuleOf(path, module) != 0;
        ORX_ERROR result = fresh ? FindOrLoadModule(path, module) : ORX_ERROR{0};
        if (result && !isDamaged(result))
            host.StatusPrintf("Error loading %s: %s", file.c_str(), host.InstanceErrorText(result).c_str());
        if (!isDamaged(result)) return result;
    }
    RunState before = host.GetRunState();
    if (ORX_ERROR result = host.compiler.CompileMacro(macro, quiet)) return result;
    // Compiling may have changed the run state, so the one from before is put back.
    host.SetRunState(before);
    fresh = true;
    path = host.files.PathOf(macro);  // it may have been saved under another name
    ORX_ERROR result = FindOrLoadModule(path, module);
    if (result) host.StatusPrintf("Error loading %s", host.files.CompiledPathOf(path).c_str());
    return result;
}

namespace {

// A macro that no editor shows.
struct MacroOnDisk : MacroSource {
    explicit MacroOnDisk(std::string file) : path(std::move(file)) {}
    std::string GetPath() const override { return path; }
    std::string path;
};

void addOnce(std::vector<std::string>& paths, const std::string& path) {
    if (std::ranges::find(paths, path) == paths.end()) paths.push_back(path);
}

}  // namespace

ORX_ERROR RunModules::CompileCalledModules(const std::string& path, bool quiet) {
    std::string folder = folderOf(path);  // the current one while the macro runs
    std::vector<std::string> texts{host.files.SourcePathOf(path)}, called;
    // The list grows while it is read, hence the index. addOnce ends the circle when two macros
    // name each other.
    for (std::size_t i = 0; i < texts.size(); i++) {
        NamedFiles named = namedFilesIn(readMacroFile(host, texts[i]).value_or(""));
        // Included files are only searched for further names; modules are also compiled if their
        // source exists.
        for (const std::string& name : named.includes)
            addOnce(texts, host.files.CanonicalName(folder + name));
        for (const std::string& name : named.modules) {
            std::string source = host.files.CanonicalName(host.files.SourcePathOf(folder + name));
            addOnce(texts, source);
            if (host.files.FileExists(source) == 0) addOnce(called, source);
        }
    }
    for (const std::string& source : called) {
        MacroOnDisk onDisk(source);
        MacroSource* shown = host.files.FindSourceWindow(source);
        // Left out are the macro itself, which a called module may name, and sources whose
        // compiled file is current and has no unsaved changes in a window.
        if (source == texts.front() || ((!shown || !shown->IsModified()) && host.files.IsCompiled(source)))
            continue;
        if (ORX_ERROR result = host.compiler.CompileMacro(shown ? *shown : onDisk, quiet)) return result;
    }
    return 0;
}

ORX_ERROR RunModules::FindModuleOf(const std::string& path, ORX_MODULE& module) const {
    // The engine is asked for the bare name, so macros of the same name in different folders count
    // as one module.
    return OrxFindModule(host.Instance(), replaceExtension(fileNameOf(path), "").c_str(), &module);
}

ORX_ERROR RunModules::FindOrLoadModule(const std::string& path, ORX_MODULE& module) {
    if (FindModuleOf(path, module) == 0) return 0;
    return LoadModuleFile(host.files.CompiledPathOf(path), module);
}

ORX_ERROR RunModules::LoadModuleFile(const std::string& path, ORX_MODULE& module) {
    // A module found here was loaded by someone else or earlier, so it isn't noted again.
    if (OrxFindModule(host.Instance(), path.c_str(), &module) == 0) return 0;
    ORX_ERROR result = OrxLoad(host.Instance(), path.c_str(), &module);
    if (result == 0) loaded.push_back(module);
    return result;
}

ORX_ERROR RunModules::UnloadRunModule(ORX_MODULE module) {
    // If the host keeps modules, the entry stays in loaded, because erase isn't reached.
    if (!host.UnloadModulesAfterRun() || std::erase(loaded, module) == 0) return 0;
    return OrxUnload(host.Instance(), module);
}
