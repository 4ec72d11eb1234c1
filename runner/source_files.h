#pragma once

#include <filesystem>
#include <string>

#include "runner/file_names.h"
#include "runner/macro_source.h"

class EngineHost;

// Finds files of macros through the engine's file hooks, and their editors.
class SourceFiles {
public:
    explicit SourceFiles(EngineHost& engineHost) : host(engineHost) {}

    std::string SourcePathOf(const std::string& path) const;
    std::string AddDefaultExtension(const std::string& path) const;
    // The absolute path of a macro, if the current folder may change.
    std::string PathOf(const MacroSource& macro) const;
    std::string CanonicalName(const std::string& path) const;  // the full path, also of a missing file
    ORX_ERROR FileExists(const std::string& path) const;       // 0 or 53
    std::string NameToOpen(const std::string& path) const;     // with an extension if it needs one
    bool IsWriteProtected(const std::string& path) const;
    void ChangeToFileDirectory(const std::string& path) const;

    bool IsSameFile(const std::string& path, const std::string& other) const;  // also through links
    EditedMacro* FindSourceWindow(const std::string& path) const;
    EditedMacro* FindOrOpenSource(const std::string& path) const;  // tries the extension of sources too
    EditedMacro* FindSource(const std::string& path, bool open) const;

    // Opens the file that the user chose. Null: an error was shown.
    EditedMacro* OpenFileCommand(const std::string& path) const;

    // Whether the engine's own file hooks are in use, so that files are those of the system.
    bool UsesEngineFiles() const;
    std::filesystem::path NativePath(const std::string& path) const;

private:
    EngineHost& host;
};
