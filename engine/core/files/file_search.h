#pragma once

#include <span>
#include <string>

#include "core/orx.h"

std::string folderOfFile(const std::string& path);  // with its last separator; empty for a bare name

// Finds a file that a macro names. What lies beside the macro comes first: the current folder may be a
// stranger's.
struct FileSearch {
    const char* extension;                 // of names without one
    std::span<const std::string> folders;  // of the macro, and of those that called it
    const std::string& directories;        // of the host, separated by semicolons; behind the current folder

    ORX_ERROR Find(orxInstance& instance, const char* name, std::string& found) const;
};
