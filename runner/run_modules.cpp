#include "runner/run_modules.h"

#include "runner/engine_host.h"

ORX_ERROR RunModules::LoadMacroModule(MacroSource& macro, bool quiet, ORX_MODULE& module, bool& fresh) {
    host.freshModules.BeginRun(host.files.SourcePathOf(host.files.PathOf(macro)));
    RunState before = host.GetRunState();
    if (ORX_ERROR result = host.compiler.CompileForRun(macro, quiet)) return result;
    host.SetRunState(before);
    const std::string path = host.files.PathOf(macro);  // after saving, which may change it
    ORX_ERROR result = Load(path, module, fresh);
    if (result)
        host.StatusPrintf("Error loading %s: %s", path.c_str(), host.InstanceErrorText(result).c_str());
    return result;
}

// Replaces a loaded module of the same name, unless it is this one, or is running.
ORX_ERROR RunModules::Load(const std::string& path, ORX_MODULE& module, bool& fresh) {
    fresh = false;
    const bool isLoaded = FindByName(path, module) == 0;
    if (isLoaded && host.freshModules.IsLoaded(host.files.SourcePathOf(path))) return 0;
    if (ORX_ERROR running = isLoaded ? OrxUnload(host.Instance(), module) : ORX_ERROR{0}) return running;
    ORX_ERROR result = OrxLoad(host.Instance(), replaceExtension(path, ".orb").c_str(), &module);
    fresh = result == 0;
    if (fresh) loaded.push_back(module);
    return result;
}

ORX_ERROR RunModules::FindByName(const std::string& path, ORX_MODULE& module) const {
    return OrxFindModule(host.Instance(), replaceExtension(fileNameOf(path), "").c_str(), &module);
}

// Not the module of another file with the same name, such as rates.inc, which rates.orx includes.
ORX_ERROR RunModules::FindModuleOf(const std::string& source, ORX_MODULE& module) const {
    constexpr ORX_ERROR notFound = -1;
    if (ORX_ERROR error = FindByName(source, module)) return error;
    const std::string own = host.freshModules.SourceOf(module);
    return own.empty() || host.files.IsSameFile(own, source) ? ORX_ERROR{0} : notFound;
}

ORX_ERROR RunModules::UnloadRunModule(ORX_MODULE module) {
    if (!host.UnloadModulesAfterRun() || std::erase(loaded, module) == 0) return 0;
    return OrxUnload(host.Instance(), module);
}
