#pragma once

#include <filesystem>
#include <string>

#include "runner/file_names.h"
#include "runner/macro_source.h"

class EngineHost;

// Finds the files of macros, through the engine's file hooks, and the editors that show them.
class SourceFiles {
public:
    explicit SourceFiles(EngineHost& engineHost) : host(engineHost) {}

    std::string SourcePathOf(const std::string& path) const;
    std::string AddDefaultExtension(const std::string& path) const;
    // The path of a macro, which still leads to it when the current folder changes.
    std::string PathOf(const MacroSource& macro) const;
    std::string CanonicalName(const std::string& path) const;  // the full path, also of a missing file
    ORX_ERROR FileExists(const std::string& path) const;       // 0 or 53
    std::string NameToOpen(const std::string& path) const;     // with the extension, when it lacks one
    bool IsWriteProtected(const std::string& path) const;
    void ChangeToFileDirectory(const std::string& path) const;

    bool IsSameFile(const std::string& path, const std::string& other) const;  // also by links
    EditedMacro* FindSourceWindow(const std::string& path) const;
    EditedMacro* FindOrOpenSource(const std::string& path) const;  // tries the extension of sources too
    EditedMacro* FindSource(const std::string& path, bool open) const;

    // The file that the user chose. Null: told the user that there is none.
    EditedMacro* OpenFileCommand(const std::string& path) const;

    // Files are those of the machine, and not what the hooks of a program make of them.
    bool UsesEngineFiles() const;
    std::filesystem::path NativePath(const std::string& path) const;

private:
    EngineHost& host;
};
