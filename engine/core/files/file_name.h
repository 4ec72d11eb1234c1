#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The parts of a file's name.
struct orxFileName {
    std::string drive;      // one letter, in upper case, or none
    std::string directory;  // with its last separator
    std::string baseName;
    std::string extension;  // without its dot
};

enum orxFileNameFault : uint16_t {
    orxBadExtension = 1,
    orxBadBaseName = 2,
    orxBadDirectory = 4,
};

// 0, or which parts of the name are too long.
uint16_t SplitPath(std::string_view name, orxFileName& parts);
std::string JoinPath(const orxFileName& parts);
