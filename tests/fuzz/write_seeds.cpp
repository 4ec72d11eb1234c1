#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>

#include "fuzz/targets.h"

// Compiles macros for the module fuzzer to start from: write_seeds FOLDER MACRO...
int main(int count, char** arguments) {
    if (count < 3) return std::fputs("usage: write_seeds FOLDER MACRO...\n", stderr), 3;
    std::filesystem::path folder = arguments[1];
    for (int i = 2; i < count; i++) {
        std::ifstream file(arguments[i], std::ios::binary);
        std::string source{std::istreambuf_iterator<char>(file), {}};
        for (const char* options : {"-ZA", "-O -ZA"}) {
            std::string module = orxCompileForFuzzing(source, options);
            std::string name = std::filesystem::path(arguments[i]).stem().string() + options;
            if (!module.empty()) std::ofstream(folder / name, std::ios::binary) << module;
        }
    }
}
