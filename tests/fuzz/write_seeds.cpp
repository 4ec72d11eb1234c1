/*
 * Turns each macro named on the command line into two seed files in the folder, NAME.plain and
 * NAME.optimised.
 */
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
        // The folder and extension are lost here, so macros of the same stem write the same files.
        std::string name = std::filesystem::path(arguments[i]).stem().string();
        for (bool isOptimised : {false, true}) {
            std::string module = compileForFuzzing(source, isOptimised ? "-O -ZA" : "-ZA");
            std::string file = name + (isOptimised ? ".optimised" : ".plain");
            // A macro that doesn't compile leaves no file.
            if (!module.empty()) std::ofstream(folder / file, std::ios::binary) << module;
        }
    }
}
