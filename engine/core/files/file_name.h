#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The parts of a file's name.
struct FileName {
    std::string drive;      // one letter, in upper case, or none
    std::string directory;  // with its last separator
    std::string baseName;
    std::string extension;  // without its dot
};

enum FileNameFault : uint16_t {
    badExtension = 1,
    badBaseName = 2,
    badDirectory = 4,
};

// 0, or which parts of the name are too long.
uint16_t splitPath(std::string_view name, FileName& parts);
std::string joinPath(const FileName& parts);
