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
    orxBadDrive = 8,
};

// 0, or what is wrong with the name: parts that are too long, a colon that isn't the drive's.
uint16_t SplitPath(std::string_view name, orxFileName& parts);
std::string JoinPath(const orxFileName& parts);
