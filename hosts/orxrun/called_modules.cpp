/*
 * Compiles the modules that a macro calls, as far as they are out of date. compileCalledModules
 * hands sourcesOfCalledModules the means to find and read sources, then goes through the sources
 * that come back and stops at the first that doesn't compile. Searching uses the engine's spelling
 * of paths, while file times and compiling use the native one, so each path is converted in
 * between.
 */
#include "called_modules.h"

#include <filesystem>

#include "platform/engine_paths.h"
#include "platform/files.h"
#include "platform/text.h"
#include "runner/named_files.h"

namespace fs = std::filesystem;

// Found as the engine finds it: in the current folder, or beside the macro. Otherwise only the name.
static std::string pathOf(orxInstance* instance, const std::string& name, const std::string& extension) {
    constexpr int16_t here = 1, inFolders = 2;
    char folders[4096] = "", found[4096] = "";
    OrxGetSourcePath(instance, folders, sizeof folders);
    const char* const extensions[] = {extension.c_str()};
    ORX_ERROR error = OrxFSSearchPath(instance, here | inFolders, folders, name.c_str(), 1, extensions, found,
                                      sizeof found);
    return error ? name : found;
}

static std::string nativeNameOf(const std::string& path) {
    return platform::nativePath(path).value_or("");
}

static bool isCompiled(const fs::path& source, const fs::path& module) {
    std::error_code error;
    const fs::file_time_type compiled = fs::last_write_time(module, error);
    // A missing module sets the error and counts as not compiled. Equal times count as out of
    // date, so a module written in the same tick as its source is compiled again.
    return !error && compiled > fs::last_write_time(source, error);
}

Outcome compileCalledModules(MacroHost& host, const std::string& macro,
                             const std::function<std::string(const std::string& source)>& moduleOf) {
    // The macro's name must have an extension, as substr throws for an empty one. The dot is
    // dropped: "a.orx" gives "orx", and called sources are searched for with that extension too.
    const std::string extension = fs::path(macro).extension().native().substr(1);
    auto find = [&](const std::string& name) { return pathOf(host.Instance(), name, extension); };
    // The second function gets names of modules: "tools.orb" is searched for as "tools". A name
    // without .orb stays whole, since rfind then gives npos.
    const MacroFiles files{find,
                           [&](const std::string& name) { return find(name.substr(0, name.rfind(".orb"))); },
                           [](const std::string& path) -> std::optional<std::string> {
                               std::optional<std::string> text = platform::readWholeFile(nativeNameOf(path));
                               return text ? std::optional(platform::engineTextOf(*text)) : std::nullopt;
                           }};
    for (const std::string& called : sourcesOfCalledModules(find(platform::fromUtf8(macro)), files)) {
        const std::string source = nativeNameOf(called), module = moduleOf(source);
        if (isCompiled(source, module)) continue;
        if (Outcome compiled = host.Compile(source, module); compiled != Outcome::Ended) return compiled;
    }
    return Outcome::Ended;
}
