#include "runner/fresh_modules.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <mutex>
#include <optional>
#include <string_view>
#include <system_error>
#include <utility>

#include "engine/core/orx_file_search.h"
#include "platform/engine_paths.h"
#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/spelled_names.h"
#include "platform/text.h"
#include "platform/text_parts.h"
#include "platform/written_files.h"
#include "runner/compiled_files.h"
#include "runner/named_files.h"

static constexpr ORX_ERROR notFound = 53;
static constexpr std::size_t longestPath = 4096, longestModuleName = 140;
static constexpr std::string_view moduleExtension = ".orb";

// ---- The engines that are served

// Hooks are told nothing but the engine that calls them.
static std::mutex enginesLock;
static std::map<orxInstance*, FreshModules*> engines;

static FreshModules* modulesOf(orxInstance* engine) {
    std::scoped_lock guard(enginesLock);
    auto served = engines.find(engine);
    return served == engines.end() ? nullptr : served->second;
}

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

FreshModules::~FreshModules() {
    std::scoped_lock guard(enginesLock);
    std::erase_if(engines, [this](const auto& served) { return served.second == this; });
}

// ---- Finding modules

// With their separators. An empty one is the current folder.
static std::vector<std::string> foldersIn(std::string_view directories) {
    std::vector<std::string> folders;
    while (!directories.empty()) {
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

ORX_ERROR FreshModules::Search(orxInstance* engine, int16_t flags, const char* directories, const char* name,
                               uint16_t extensionCount, const char* const* extensions, char* result,
                               uint16_t resultSize) {
    FreshModules* modules = modulesOf(engine);
    std::string wanted = name ? name : "";
    if (!hasExtension(wanted) && extensionCount == 1 && '.' + std::string(*extensions) == moduleExtension)
        wanted += moduleExtension;
    if (!modules || !isModuleName(wanted))
        return OrxSearchPathEx(engine, flags, directories, name, extensionCount, extensions, result,
                               resultSize);

    const bool isPlaced = !folderOf(wanted).empty() || platform::hasDrive(wanted);
    std::vector<std::string> folders;
    if (!isPlaced && flags & ORX_IN_DIRECTORIES) folders = foldersIn(directories ? directories : "");
    if (isPlaced || flags & ORX_IN_CURRENT_FOLDER) folders.insert(folders.begin(), "");
    std::string found;
    for (const std::string& folder : folders) {
        ORX_ERROR error = modules->FindModule(folder + wanted, found);
        if (error == notFound) continue;
        if (error || found.size() >= resultSize) return notFound;
        *std::ranges::copy(found, result).out = 0;
        return 0;
    }
    return notFound;
}

ORX_ERROR FreshModules::FindModule(const std::string& name, std::string& found) {
    const std::string source = FindSource(name);
    found = source.empty() ? findFile(instance, name) : replaceExtension(source, ".orb");
    if (source.empty()) modules.erase(found);  // it had one before
    if (source.empty() && found.empty()) return notFound;
    if (source.empty()) {
        platform::markAsOther(platform::nativePath(found).value_or(""));
        return 0;
    }
    auto known = modules.find(found);
    if (known != modules.end() && known->second.isOfThisRun) return 0;
    // The search may go on, and find another module of this name.
    if (ORX_ERROR error = Compile(source)) return failure = error;
    return 0;
}

std::string FreshModules::FindSource(const std::string& module) const {
    for (const std::string& usual : {extension, std::string(".orx"), std::string(".spt")})
        if (std::string source = findFile(instance, replaceExtension(module, usual)); !source.empty())
            return source;
    return "";
}

// As the engine tells it, but for upper case.
static std::string moduleNameOf(const std::string& file) {
    std::string name = platform::beginningInBytes(replaceExtension(fileNameOf(file), ""), longestModuleName);
    std::ranges::transform(name, name.begin(), platform::toLower);
    return name;
}

ORX_FILE FreshModules::Open(orxInstance* engine, const char* name, uint16_t mode) {
    FreshModules* served = modulesOf(engine);
    if (!served || !name || !isModuleName(name) || mode == ORX_READ_TEXT)
        return OrxOpenFileEx(engine, name, mode);
    auto module = served->modules.find(name);
    const bool isFresh = module != served->modules.end();
    served->opened[moduleNameOf(name)] = served->OriginOf(name);
    return OrxOpenFileEx(engine, isFresh ? module->second.image.Path().c_str() : name, mode);
}

FreshModules::Origin FreshModules::OriginOf(const std::string& file) const {
    auto known = modules.find(file);
    return {file, known == modules.end() ? 0 : known->second.version};
}

void FreshModules::NoteLoaded(ORX_MODULE module) {
    if (!instance) return;  // no engine is served
    std::array<char, longestModuleName + 1> name{};
    if (OrxGetModuleName(instance, module, name.data()) == 0)
        loaded[module] = opened[moduleNameOf(name.data())];
}

bool FreshModules::IsCurrent(ORX_MODULE module, const std::string& source) const {
    auto origin = loaded.find(module);
    const std::string file = ModuleOf(source);
    const Origin present = findFile(instance, source).empty() ? Origin{file} : OriginOf(file);
    return origin != loaded.end() && origin->second == present;
}

const FreshModules::Module* FreshModules::ModuleBehind(ORX_MODULE module) const {
    auto origin = loaded.find(module);
    if (origin == loaded.end()) return nullptr;
    auto known = modules.find(origin->second.file);
    const bool isSame = known != modules.end() && known->second.version == origin->second.version;
    return isSame ? &known->second : nullptr;
}

std::string FreshModules::SourceOf(ORX_MODULE module) const {
    const auto origin = loaded.find(module);
    if (origin == loaded.end() || origin->second.file.empty()) return "";
    const auto known = modules.find(origin->second.file);  // perhaps compiled again since it was loaded
    return known != modules.end() ? known->second.source : replaceExtension(origin->second.file, ".orx");
}

std::optional<std::string> FreshModules::LoadedTextOf(const std::string& file) const {
    const std::string path = platform::nativePath(file).value_or("");
    for (const auto& [handle, origin] : loaded) {
        const Module* module = ModuleBehind(handle);
        if (!module) continue;
        if (auto text = module->texts.find(path); text != module->texts.end()) return text->second;
    }
    return {};
}

const SourcePlace* FreshModules::IncludedPlace(ORX_MODULE module, uint16_t procedure, uint16_t offset) const {
    const Module* known = ModuleBehind(module);
    return known ? known->included.PlaceOf(procedure, offset) : nullptr;
}

// ---- Compiling them

void FreshModules::BeginRun(const std::string& macro) {
    extension = macro.substr(replaceExtension(macro, "").size());
    failure = 0;
    for (auto& [path, module] : modules) module.isOfThisRun = false;
}

std::string FreshModules::ModuleOf(const std::string& source) const {
    const std::string found = findFile(instance, source);
    return replaceExtension(found.empty() ? source : found, ".orb");
}

static std::map<std::string, std::string> textsOf(const std::set<std::string>& files) {
    std::map<std::string, std::string> texts;
    for (const std::string& file : files) {
        const std::string path = platform::nativePath(file).value_or("");
        if (std::optional<std::string> text = platform::readWholeFile(path)) texts[path] = std::move(*text);
    }
    return texts;
}

static std::filesystem::file_time_type lastChangeOf(const std::map<std::string, std::string>& texts) {
    auto latest = std::filesystem::file_time_type::min();
    for (const auto& [path, text] : texts) {
        std::error_code isGone;
        latest = std::max(latest, std::filesystem::last_write_time(path, isGone));
    }
    return latest;
}

ORX_ERROR FreshModules::Compile(const std::string& source, const Compiler& compile) {
    const std::string module = ModuleOf(source);
    platform::MemoryFile image;
    if (ORX_ERROR error = compile(source, image.Path())) {
        modules.insert_or_assign(module, Module{source, platform::MemoryFile(), ++versions});  // no module
        return error;
    }
    IncludedLines included(instance);
    const std::optional<std::string> bytes = platform::readWholeFile(image.Path());
    auto known = modules.find(module);
    if (known != modules.end() && platform::readWholeFile(known->second.image.Path()) == bytes)
        known->second.isOfThisRun = true;
    else
        known = modules.insert_or_assign(module, Module{source, std::move(image), ++versions}).first;
    std::set<std::string> files = included.Files();
    files.insert(source);
    known->second.texts = textsOf(files);
    known->second.included = std::move(included);  // lines may have moved that changed nothing else
    // It runs from memory, also where there is no room for its file or no right to write it.
    const std::error_code written =
        writeModule(FileOf(module), bytes.value_or(""), lastChangeOf(known->second.texts), tellProblem);
    if (written != std::errc::is_a_directory) return 0;
    constexpr const char* noFile = "/";
    return compile(source, noFile);  // the engine tells that it can't create it
}

std::string FreshModules::FileOf(const std::string& module) const {
    std::string native = platform::nativePath(module).value_or("");
    return folderOfFiles.empty() ? native : folderOfFiles + '/' + native.substr(native.rfind('/') + 1);
}

// ---- Those that a macro names

// As the engine finds it when the macro needs it. Empty: there is none.
static std::string findNamed(orxInstance* engine, const std::string& name, const char* extension,
                             const std::vector<std::string>& folders, const std::string& directories) {
    std::string found;
    FileSearch{extension, folders, directories}.Find(engine, name.c_str(), found);
    return found;
}

ORX_ERROR FreshModules::CompileNamedIn(const std::string& source, const Folders& folders,
                                       std::set<std::string>& known) {
    if (!known.insert(folders.front() + source).second) return 0;
    const std::string file = platform::nativePath(source).value_or("");
    const NamedFiles named = namedFilesIn(platform::engineTextOf(platform::readWholeFile(file).value_or("")));
    std::array<char, longestPath> directories{};
    OrxGetSourcePath(instance, directories.data(), directories.size());
    for (const std::string& name : named.includes) {
        const std::string include = findNamed(instance, name, "orx", {folders.front()}, directories.data());
        if (ORX_ERROR error = CompileNamedIn(include, folders, known)) return error;
    }
    OrxGetBinaryPath(instance, directories.data(), directories.size());
    for (const std::string& name : named.modules) {
        auto called = modules.find(findNamed(instance, name, "orb", folders, directories.data()));
        if (failure) return failure;
        if (called == modules.end()) continue;  // it has no source
        Folders callers = folders;
        callers.insert(callers.begin(), folderOf(called->second.source));
        if (ORX_ERROR error = CompileNamedIn(called->second.source, callers, known)) return error;
    }
    return 0;
}
