#include "runner/source_files.h"

#include <algorithm>
#include <filesystem>

#include "platform/engine_paths.h"
#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/text.h"
#include "runner/engine_host.h"

namespace fs = std::filesystem;

static std::size_t nameStart(const std::string& path) {
    return path.find_last_of("/\\") + 1;
}

static bool hasExtension(const std::string& path) {
    return path.find('.', nameStart(path)) != std::string::npos;
}

std::string fileNameOf(const std::string& path) {
    return path.substr(nameStart(path));
}

std::string folderOf(const std::string& path) {
    return path.substr(0, nameStart(path));
}

std::string replaceExtension(const std::string& path, const std::string& extension) {
    return path.substr(0, hasExtension(path) ? path.rfind('.') : path.size()) + extension;
}

std::string SourceFiles::SourcePathOf(const std::string& path) const {
    bool isSource = hasExtension(path) && !platform::equalNoCase(path.substr(path.rfind('.')), ".orb");
    return isSource ? path : replaceExtension(path, host.SourceExtension());
}

std::string SourceFiles::CompiledPathOf(const std::string& path) const {
    std::string written = PathToCompileTo(path);
    return FileExists(written) ? replaceExtension(path, ".orb") : written;
}

std::string SourceFiles::PathToCompileTo(const std::string& path) const {
    std::string beside = replaceExtension(path, ".orb");
    if (!UsesEngineFiles()) return beside;
    std::string native = NativePath(beside), written = modules.For(native);
    return written == native ? beside : platform::fromUtf8(written);
}

std::string SourceFiles::AddDefaultExtension(const std::string& path) const {
    return hasExtension(path) ? path : path + host.SourceExtension();
}

std::string SourceFiles::CanonicalName(const std::string& path) const {
    constexpr int16_t inCurrentFolder = 1;
    const char* const noExtension[] = {""};
    char found[1024];
    if (OrxFSSearchPath(host.Instance(), inCurrentFolder, "", path.c_str(), 1, noExtension, found,
                        sizeof found) == 0)
        return found;
    std::string native = platform::toUtf8(path);
    std::ranges::replace(native, '\\', '/');
    return platform::fromUtf8(platform::absolutePath(native));
}

ORX_ERROR SourceFiles::FileExists(const std::string& path) const {
    constexpr ORX_ERROR notFound = 53;
    orxFsFile* file = path.empty() ? nullptr : OrxFSOpenFile(host.Instance(), path.c_str(), 0);
    return file ? OrxFSCloseFile(file) : notFound;
}

std::string SourceFiles::PathOf(const MacroSource& macro) const {
    return host.MayChangeDirectory() ? CanonicalName(macro.GetPath()) : macro.GetPath();
}

// The engine's file hooks tell times in steps of two seconds, within which a source may change again.
bool SourceFiles::IsCompiled(const std::string& path) const {
    std::string source = SourcePathOf(path), module = CompiledPathOf(path);
    if (!UsesEngineFiles()) {
        uint32_t compiled = OrxFSFileDateTime(host.Instance(), module.c_str());
        return compiled > OrxFSFileDateTime(host.Instance(), source.c_str());
    }
    std::error_code error;
    fs::file_time_type compiled = fs::last_write_time(NativePath(module), error);
    if (error) return false;
    fs::file_time_type written = fs::last_write_time(NativePath(source), error);
    return error || compiled > written;  // a module runs without its source too
}

void SourceFiles::Remove(const std::string& path) const {
    std::error_code error;
    if (UsesEngineFiles()) fs::remove(NativePath(path), error);
}

void SourceFiles::ChangeToFileDirectory(const std::string& path) const {
    std::error_code error;
    if (host.MayChangeDirectory()) fs::current_path(NativePath(path).parent_path(), error);
}

bool SourceFiles::UsesEngineFiles() const {
    ORX_FILE_SYSTEM_EX hooks;
    return OrxGetFileSystemEx(host.Instance(), &hooks, sizeof hooks) == 0 && hooks.create == OrxCreatFileEx &&
           hooks.dateTime == OrxFileDateTimeEx;
}

fs::path SourceFiles::NativePath(const std::string& path) const {
    std::string name = CanonicalName(path);
    return platform::nativePath(name).value_or(platform::toUtf8(name));
}

EditedMacro* SourceFiles::FindSourceWindow(const std::string& path) const {
    std::string wanted = CanonicalName(path);
    for (EditedMacro* macro : host.OpenMacros())
        if (!macro->IsUntitled() && IsSameFile(CanonicalName(macro->GetPath()), wanted)) return macro;
    return nullptr;
}

// Links may lead to one file by several names.
bool SourceFiles::IsSameFile(const std::string& path, const std::string& other) const {
    if (path == other) return true;
    std::error_code error;
    return UsesEngineFiles() && fs::equivalent(NativePath(path), NativePath(other), error);
}

EditedMacro* SourceFiles::FindOrOpenSource(const std::string& path) const {
    std::string name = CanonicalName(path);
    if (!hasExtension(name) && FileExists(name)) name = CanonicalName(name + host.SourceExtension());
    if (EditedMacro* shown = host.OpenFilesOnDemand() ? FindSourceWindow(name) : nullptr) {
        shown->BringToTop();
        return shown;
    }
    return FileExists(name) ? nullptr : host.OpenSourceWindow(name);
}

EditedMacro* SourceFiles::FindSource(const std::string& path, bool open) const {
    EditedMacro* shown = FindSourceWindow(path);
    return shown || !open ? shown : FindOrOpenSource(path);
}

EditedMacro* SourceFiles::OpenFileCommand(const std::string& path) const {
    std::string name = AddDefaultExtension(path);
    EditedMacro* opened = FindOrOpenSource(name);
    if (!opened) host.ShowMessage("Not able to find file '" + name + "'");
    return opened;
}
