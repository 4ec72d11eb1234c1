/*
 * Puts itself between the engine and its files by replacing two file hooks. When the engine
 * searches for a module, Search looks for a source first, compiles it unless this run already has,
 * and answers with the path of the module file; Open then turns that path into the image in
 * memory. Both hooks are static and find their object through a table of engines under a lock. The
 * map of modules keeps the images from run to run, and the map of opened paths leads from the
 * engine's module names back to files and sources.
 */
#include "runner/fresh_modules.h"

#include <algorithm>
#include <array>
#include <mutex>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/orx_file_search.h"
#include "platform/engine_paths.h"
#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/spelled_names.h"
#include "platform/text_parts.h"
#include "runner/compiled_files.h"

static constexpr ORX_ERROR notFound = 53;
static constexpr std::size_t longestPath = 4096, longestModuleName = 140;

// ---- The engines that are served

// The engine's file hooks have no other argument that leads to the object.
static std::mutex enginesLock;
static std::map<orxInstance*, FreshModules*> engines;

static FreshModules* modulesOf(orxInstance* engine) {
    std::scoped_lock guard(enginesLock);
    auto served = engines.find(engine);
    return served == engines.end() ? nullptr : served->second;
}

// Reads the present hooks first, so that those other than search and open stay as they are. An
// object serves one engine at a time: its earlier entry is removed before the new one is added.
ORX_ERROR FreshModules::Serve(orxInstance* engine, Compiler usualCompiler) {
    instance = engine;
    compiler = std::move(usualCompiler);
    ORX_FILE_SYSTEM_EX hooks;
    if (ORX_ERROR error = OrxGetFileSystemEx(engine, &hooks, sizeof hooks)) return error;
    hooks.searchPath = Search;
    hooks.open = Open;
    std::scoped_lock guard(enginesLock);
    std::erase_if(engines, [this](const auto& served) { return served.second == this; });
    engines[engine] = this;
    return OrxSetFileSystemEx(engine, &hooks, sizeof hooks);
}

// The hooks may still be called after this. They find no object then and pass the call on to the
// engine's own functions.
FreshModules::~FreshModules() {
    std::scoped_lock guard(enginesLock);
    std::erase_if(engines, [this](const auto& served) { return served.second == this; });
}

// ---- Finding modules

// With their separators. An empty one is the current folder.
static std::vector<std::string> foldersIn(std::string_view directories) {
    std::vector<std::string> folders;
    while (!directories.empty()) {
        // "lib;sub/" gives "lib/" and "sub/", so that a name can simply be appended.
        std::string folder(platform::takeUntil(directories, ";"));
        if (!folder.empty() && !platform::isSeparator(folder.back())) folder += '/';
        folders.push_back(std::move(folder));
    }
    return folders;
}

static std::string findFile(orxInstance* engine, const std::string& name) {
    constexpr const char* noExtension = "";
    std::array<char, longestPath> found{};
    ORX_ERROR error = OrxSearchPathEx(engine, ORX_IN_CURRENT_FOLDER, "", name.c_str(), 1, &noExtension,
                                      found.data(), found.size());
    return error ? "" : found.data();
}

// The key of a source in the map of modules. It is built from the path that the search finds, as
// in FindModule, so that both reach the same entry; a source that isn't found keeps the path it
// was given.
static std::string moduleFileOf(orxInstance* engine, const std::string& source) {
    const std::string found = findFile(engine, source);
    return replaceExtension(found.empty() ? source : found, ".orb");
}

ORX_ERROR FreshModules::Search(orxInstance* engine, int16_t flags, const char* directories, const char* name,
                               uint16_t extensionCount, const char* const* extensions, char* result,
                               uint16_t resultSize) {
    FreshModules* modules = modulesOf(engine);
    std::string wanted = name ? name : "";
    // "tools" with the single extension "orb" becomes "tools.orb". Searches that aren't for a
    // module go to the engine's own function with their arguments unchanged.
    if (!hasExtension(wanted) && extensionCount == 1) wanted += '.' + std::string(*extensions);
    if (!modules || !isModuleName(wanted))
        return OrxSearchPathEx(engine, flags, directories, name, extensionCount, extensions, result,
                               resultSize);

    // A name with a folder or drive is looked for just there, whatever the flags say.
    const bool isPlaced = !folderOf(wanted).empty() || platform::hasDrive(wanted);
    std::vector<std::string> folders;
    if (!isPlaced && flags & ORX_IN_DIRECTORIES) folders = foldersIn(directories ? directories : "");
    // The current folder goes before the listed ones.
    if (isPlaced || flags & ORX_IN_CURRENT_FOLDER) folders.insert(folders.begin(), "");
    std::string found;
    for (const std::string& folder : folders) {
        if (!modules->FindModule(folder + wanted, found)) continue;
        // The terminating zero needs a place too: a path of 20 characters takes a result of at
        // least 21.
        if (found.size() >= resultSize) return notFound;
        *std::ranges::copy(found, result).out = 0;
        return 0;
    }
    return notFound;
}

bool FreshModules::FindModule(const std::string& name, std::string& found) {
    // The extension of the run's macro comes first, so that it wins where sources of the same name
    // lie side by side.
    for (const std::string& usual : {extension, std::string(".orx"), std::string(".spt")}) {
        const std::string source = findFile(instance, replaceExtension(name, usual));
        if (source.empty()) continue;
        found = replaceExtension(source, ".orb");
        // A failed compile leaves an entry of this run as well, so its errors aren't reported
        // again at the next search.
        auto known = modules.find(found);
        // A module with errors is found too, and empty, so that the engine ends the run instead of searching
        // on.
        if (known == modules.end() || !known->second.isOfThisRun) Compile(source);
        return true;
    }
    found = findFile(instance, name);
    modules.erase(found);  // which may have had a source before
    return !found.empty();
}

// The name by which the engine knows a module, in lower case.
static std::string nameInEngine(const std::string& file) {
    std::string name = platform::beginningInBytes(replaceExtension(fileNameOf(file), ""), longestModuleName);
    std::ranges::transform(name, name.begin(), platform::toLower);
    return name;
}

ORX_FILE FreshModules::Open(orxInstance* engine, const char* name, uint16_t mode) {
    FreshModules* served = modulesOf(engine);
    if (!served || !name || !isModuleName(name) || mode == ORX_READ_TEXT)
        return OrxOpenFileEx(engine, name, mode);
    // A later module of the same name from another folder replaces this path, which is how
    // IsLoaded tells the two apart.
    served->opened[nameInEngine(name)] = name;
    auto module = served->modules.find(name);
    // Modules without a source have no entry, and are read from the disk.
    if (module == served->modules.end()) return OrxOpenFileEx(engine, name, mode);
    module->second.isLoaded = true;
    return OrxOpenFileEx(engine, module->second.image.Path().c_str(), mode);
}

// ---- Loaded modules

bool FreshModules::IsLoaded(const std::string& source) const {
    const std::string file = moduleFileOf(instance, source);
    auto module = modules.find(file);
    auto last = opened.find(nameInEngine(file));
    return module != modules.end() && module->second.isOfThisRun && module->second.isLoaded &&
           last != opened.end() && last->second == file;
}

std::string FreshModules::FileOf(ORX_MODULE module) const {
    std::array<char, longestModuleName + 1> name{};
    if (!instance || OrxGetModuleName(instance, module, name.data())) return "";
    // The added ".orb" is what nameInEngine cuts off. Without it, a module named "a.b" would lose
    // its ".b" and not be found.
    auto file = opened.find(nameInEngine(name.data() + std::string(".orb")));
    return file == opened.end() ? "" : file->second;
}

std::string FreshModules::SourceOf(ORX_MODULE module) const {
    const std::string file = FileOf(module);
    auto known = modules.find(file);
    if (known != modules.end()) return known->second.source;
    return file.empty() ? "" : replaceExtension(file, ".orx");
}

const SourcePlace* FreshModules::IncludedPlace(ORX_MODULE module, std::uint16_t procedure,
                                               std::uint16_t offset) const {
    auto known = modules.find(FileOf(module));
    return known == modules.end() ? nullptr : known->second.included.PlaceOf(procedure, offset);
}

// ---- Compiling them

void FreshModules::BeginRun(const std::string& macro) {
    // Cuts off as many characters as the macro has without its extension: 5 of the 9 in
    // "macro.orx", which leaves ".orx".
    extension = macro.substr(replaceExtension(macro, "").size());
    // The entries stay, since Compile compares their images with the new ones.
    for (auto& [file, module] : modules) module.isOfThisRun = false;
}

ORX_ERROR FreshModules::Compile(const std::string& source, const Compiler& compile) {
    const std::string file = moduleFileOf(instance, source);
    Module compiled{source};
    if (ORX_ERROR error = compile(source, compiled.image.Path())) {
        // Replaces an earlier image by an empty one, so that the engine can't run the old state of
        // a source that has errors now.
        modules.insert_or_assign(file, Module{source});
        return error;
    }
    // Has to come before the next compile, as the engine tells these places for its last module
    // only.
    compiled.included = IncludedLines(instance);
    const std::string image = platform::readWholeFile(compiled.image.Path()).value_or("");
    auto known = modules.find(file);
    // With an equal image, a module that the engine has loaded still counts as loaded. The old
    // image must be read before its entry is replaced below.
    if (known != modules.end() && platform::readWholeFile(known->second.image.Path()) == image)
        compiled.isLoaded = known->second.isLoaded;  // nothing has changed
    modules.insert_or_assign(file, std::move(compiled));
    const std::string native = platform::nativePath(file).value_or("");
    // With "out" as the folder, "src/tools.orb" is written to "out/tools.orb". A failure here is
    // told but isn't an error of the compile, since the engine reads the image in memory.
    const std::string problem = writeModule(
        folderOfFiles.empty() ? native : folderOfFiles + '/' + native.substr(native.rfind('/') + 1), image);
    if (!problem.empty() && tellProblem) tellProblem(problem);
    return 0;
}
