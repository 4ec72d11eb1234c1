#pragma once

#include <string>

#include "editor/host/macro_source.h"

class CEngineHost;

// The text with another extension, or with one when it had none.
std::string ReplaceExtension(const std::string& path, const std::string& extension);
std::string FileNameOf(const std::string& path);
std::string FolderOf(const std::string& path);  // with its last separator

// Finds the files of macros, through the engine's file hooks, and the editors that show them.
class SourceFiles {
public:
    explicit SourceFiles(CEngineHost& engineHost) : host(engineHost) {}

    std::string SourcePathOf(const std::string& path) const;
    std::string CompiledPathOf(const std::string& path) const { return ReplaceExtension(path, ".orb"); }
    std::string AddDefaultExtension(const std::string& path) const;
    std::string CanonicalName(const std::string& path) const;  // the full path, also of a missing file
    ORX_ERROR FileExists(const std::string& path) const;       // 0 or 53

    EditedMacro* FindSourceWindow(const std::string& path) const;
    EditedMacro* FindOrOpenSource(const std::string& path) const;  // tries the extension of sources too
    EditedMacro* FindSource(const std::string& path, bool open) const;

private:
    CEngineHost& host;
};
