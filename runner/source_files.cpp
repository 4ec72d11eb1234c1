/*
 * Turns the names of macro files into full paths, and finds or opens their editors. Paths are
 * compared in the form that CanonicalName gives, which asks the engine's search first. The checks
 * for write protection and links need files of the system, so they depend on UsesEngineFiles().
 */
#include "runner/source_files.h"

#include <algorithm>
#include <filesystem>

#include "engine/core/orx_file_search.h"
#include "platform/engine_paths.h"
#include "platform/file_replacement.h"
#include "platform/files.h"
#include "platform/spelled_names.h"
#include "platform/text.h"
#include "runner/engine_host.h"

namespace fs = std::filesystem;

std::string SourceFiles::SourcePathOf(const std::string& path) const {
    // A name of a module or without an extension gets the source extension; others, such as
    // rates.inc, stay.
    return hasExtension(path) && !isModuleName(path) ? path : replaceExtension(path, host.SourceExtension());
}

std::string SourceFiles::AddDefaultExtension(const std::string& path) const {
    return hasExtension(path) ? path : path + host.SourceExtension();
}

std::string SourceFiles::CanonicalName(const std::string& path) const {
    const char* const noExtension[] = {""};
    const auto search =
        UsesEngineFiles() ? OrxSearchPathEx : OrxFSSearchPath;  // the present hook would compile modules
    char found[1024];
    if (search(host.Instance(), ORX_IN_CURRENT_FOLDER, "", path.c_str(), 1, noExtension, found,
               sizeof found) == 0)
        return found;
    // When the search fails, as for a missing file, the path is made absolute without it.
    std::string native = platform::toUtf8(path);
    std::ranges::replace(native, '\\', '/');
    return platform::nameFromUtf8(platform::absolutePath(native));
}

ORX_ERROR SourceFiles::FileExists(const std::string& path) const {
    constexpr ORX_ERROR notFound = 53;
    // Existence is tested by opening, so a file that can't be read counts as missing. The result
    // is an error code: in a condition, true means missing.
    orxFsFile* file = path.empty() ? nullptr : OrxFSOpenFile(host.Instance(), path.c_str(), ORX_READ_TEXT);
    return file ? OrxFSCloseFile(file) : notFound;
}

bool SourceFiles::IsWriteProtected(const std::string& path) const {
    return UsesEngineFiles() && FileExists(path) == 0 && !platform::mayReplaceFile(NativePath(path).native());
}

std::string SourceFiles::PathOf(const MacroSource& macro) const {
    return host.MayChangeDirectory() ? CanonicalName(macro.GetPath()) : macro.GetPath();
}

void SourceFiles::ChangeToFileDirectory(const std::string& path) const {
    std::error_code error;
    // With the error code a folder that can't be entered throws nothing, and the current one
    // stays.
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
    for (EditedMacro* macro : host.OpenMacros())
        if (!macro->IsUntitled() && IsSameFile(macro->GetPath(), path)) return macro;
    return nullptr;
}

bool SourceFiles::IsSameFile(const std::string& path, const std::string& other) const {
    if (CanonicalName(path) == CanonicalName(other)) return true;
    std::error_code error;
    // Paths that differ may still lead to one file, through a link; an error, as for a missing
    // file, counts as different.
    return UsesEngineFiles() && fs::equivalent(NativePath(path), NativePath(other), error);
}

std::string SourceFiles::NameToOpen(const std::string& path) const {
    std::string name = CanonicalName(path);
    // A missing name of no known kind gets the source extension; an existing file keeps its name.
    return !namesKind(name) && FileExists(name) ? CanonicalName(name + host.SourceExtension()) : name;
}

EditedMacro* SourceFiles::FindOrOpenSource(const std::string& path) const {
    std::string name = NameToOpen(path);
    if (EditedMacro* shown = host.OpenFilesOnDemand() ? FindSourceWindow(name) : nullptr) {
        shown->BringToTop();
        return shown;
    }
    // Null both for a missing file and when no window opens, which OpenFileCommand tells apart by
    // asking again.
    return FileExists(name) ? nullptr : host.OpenSourceWindow(name);
}

EditedMacro* SourceFiles::FindSource(const std::string& path, bool open) const {
    EditedMacro* shown = FindSourceWindow(path);
    return shown || !open ? shown : FindOrOpenSource(path);
}

EditedMacro* SourceFiles::OpenFileCommand(const std::string& path) const {
    EditedMacro* opened = FindOrOpenSource(path);
    if (!opened && FileExists(NameToOpen(path)))  // else its window has shown an error
        host.ShowMessage("Not able to find file '" + AddDefaultExtension(path) + "'");
    return opened;
}
