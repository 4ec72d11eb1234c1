#pragma once

#include <string>
#include <string_view>
#include <vector>

// Files by their names. In a pattern "*" stands for any characters and "?" for one, or for none before a dot
// and at the end; letter case doesn't matter. A name that begins with a dot is hidden.

enum FileAttribute {
    readOnlyFile = 1,
    hiddenFile = 2,
    systemFile = 4,
    volumeLabel = 8,
    folderEntry = 16,
};

bool isHiddenName(std::string_view name);
bool matchesPattern(std::string_view name, std::string_view pattern);

struct FoundFiles {
    std::string folder;              // native, with its last separator or empty
    std::vector<std::string> names;  // native, in alphabetical order
};

// Finds regular files, and with the attributes also hidden files and folders. Entries that macros can't name
// are left out. Raises BadFileName for an invalid name, and DeviceUnavailable for a missing drive.
FoundFiles findFiles(std::string_view pattern, int attributes);
