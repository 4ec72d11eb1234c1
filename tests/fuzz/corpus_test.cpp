#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "file_contents.h"
#include "fuzz/targets.h"

// Inputs that once made the engine fail, and some to start from. `./test` also makes new ones from them.

template <typename Target>
static void replay(const char* folder, Target* target) {
    int count = 0;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        SCOPED_TRACE(entry.path());
        const std::string bytes = contentsOf(entry.path());
        target(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
        count++;
    }
    EXPECT_GT(count, 0);
}

TEST(Corpus, OfSources) {
    replay("tests/fuzz/corpus/compiler", fuzzCompiler);
}

TEST(Corpus, OfModules) {
    replay("tests/fuzz/corpus/module", fuzzModule);
}
