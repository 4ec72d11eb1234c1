#include "runner/run_modules.h"

#include "platform/text.h"
#include "runner/engine_host.h"
#include "runner/macro_file.h"
#include "runner/named_files.h"

static bool isDamaged(ORX_ERROR loadError) {
    constexpr ORX_ERROR isCutOff = -1012, isNoModule = -1013;
    return loadError == isCutOff || loadError == isNoModule;
}

ORX_ERROR RunModules::LoadMacroModule(MacroSource& macro, bool quiet, ORX_MODULE& module, bool& fresh) {
    std::string path = host.files.PathOf(macro), file = host.files.CompiledPathOf(path);
    if (!macro.IsModified() && !macro.IsUntitled() && host.files.IsCompiled(path)) {
        fresh = FindModuleOf(path, module) != 0;
        ORX_ERROR result = fresh ? FindOrLoadModule(path, module) : ORX_ERROR{0};
        if (result && !isDamaged(result))
            host.StatusPrintf("Error loading %s: %s", file.c_str(), host.InstanceErrorText(result).c_str());
        if (!isDamaged(result)) return result;
    }
    RunState before = host.GetRunState();
    if (ORX_ERROR result = host.compiler.CompileMacro(macro, quiet)) return result;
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

}  // namespace

ORX_ERROR RunModules::CompileCalledModules(const std::string& path, bool quiet) {
    const std::string folder = folderOf(path);  // the current one while the macro runs
    const MacroFiles files{[&](const std::string& name) { return host.files.CanonicalName(folder + name); },
                           [&](const std::string& name) {
                               return host.files.CanonicalName(host.files.SourcePathOf(folder + name));
                           },
                           [&](const std::string& file) -> std::optional<std::string> {
                               std::optional<std::string> text = readMacroFile(host, file);
                               return text ? std::optional(platform::engineTextOf(*text)) : std::nullopt;
                           }};
    for (const std::string& source : sourcesOfCalledModules(host.files.SourcePathOf(path), files)) {
        MacroOnDisk onDisk(source);
        MacroSource* shown = host.files.FindSourceWindow(source);
        if ((!shown || !shown->IsModified()) && host.files.IsCompiled(source)) continue;
        if (ORX_ERROR result = host.compiler.CompileMacro(shown ? *shown : onDisk, quiet)) return result;
    }
    return 0;
}

ORX_ERROR RunModules::FindModuleOf(const std::string& path, ORX_MODULE& module) const {
    return OrxFindModule(host.Instance(), replaceExtension(fileNameOf(path), "").c_str(), &module);
}

ORX_ERROR RunModules::FindOrLoadModule(const std::string& path, ORX_MODULE& module) {
    if (FindModuleOf(path, module) == 0) return 0;
    return LoadModuleFile(host.files.CompiledPathOf(path), module);
}

ORX_ERROR RunModules::LoadModuleFile(const std::string& path, ORX_MODULE& module) {
    if (OrxFindModule(host.Instance(), path.c_str(), &module) == 0) return 0;
    ORX_ERROR result = OrxLoad(host.Instance(), path.c_str(), &module);
    if (result == 0) loaded.push_back(module);
    return result;
}

ORX_ERROR RunModules::UnloadRunModule(ORX_MODULE module) {
    if (!host.UnloadModulesAfterRun() || std::erase(loaded, module) == 0) return 0;
    return OrxUnload(host.Instance(), module);
}
