#pragma once

#include <filesystem>
#include <string>

#include "platform/writable_place.h"
#include "runner/macro_source.h"

class EngineHost;

// The text with another extension, or with one when it had none.
std::string replaceExtension(const std::string& path, const std::string& extension);
std::string fileNameOf(const std::string& path);
std::string folderOf(const std::string& path);  // with its last separator

// Finds the files of macros, through the engine's file hooks, and the editors that show them.
class SourceFiles {
public:
    explicit SourceFiles(EngineHost& engineHost) : host(engineHost) {}

    std::string SourcePathOf(const std::string& path) const;
    std::string CompiledPathOf(const std::string& path) const;  // the module of a macro, which may be missing
    std::string PathToCompileTo(const std::string& path) const;  // beside the source if that can be written
    std::string AddDefaultExtension(const std::string& path) const;
    // The path of a macro, which still leads to it when the current folder changes.
    std::string PathOf(const MacroSource& macro) const;
    std::string CanonicalName(const std::string& path) const;  // the full path, also of a missing file
    ORX_ERROR FileExists(const std::string& path) const;       // 0 or 53
    bool IsCompiled(const std::string& path) const;            // since its source was last changed
    void Remove(const std::string& path) const;
    void ChangeToFileDirectory(const std::string& path) const;

    EditedMacro* FindSourceWindow(const std::string& path) const;
    EditedMacro* FindOrOpenSource(const std::string& path) const;  // tries the extension of sources too
    EditedMacro* FindSource(const std::string& path, bool open) const;

    // The file that the user chose. Null: told the user that there is none.
    EditedMacro* OpenFileCommand(const std::string& path) const;

    // Files are those of the machine, and not what the hooks of a program make of them.
    bool UsesEngineFiles() const;
    std::filesystem::path NativePath(const std::string& path) const;

private:
    bool IsSameFile(const std::string& path, const std::string& other) const;

    EngineHost& host;
    mutable platform::WritablePlace modules;
};
