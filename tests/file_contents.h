#pragma once

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

// Empty: there is no such file.
inline std::string contentsOf(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}
