// The public headers and the library must agree on what a host can call.

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
// The compiler takes its own <regex> for faulty under the sanitizers.
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"
#include <regex>
#include <set>
#include <string>
#include <vector>

#include "file_contents.h"

namespace {

std::set<std::string> declaredFunctions() {
    // Finds a declaration that starts a line with ORX_API or a visibility attribute and takes the
    // word before the first parenthesis: "ORX_API int f(int)" gives f. The second group is that
    // name.
    const std::regex declaration(R"(\n(?:\[\[noreturn\]\] )?(ORX_API|.*"default"\)\)\)) [^(;]*?(\w+)\()");
    std::set<std::string> names;
    for (const char* header :
         {"engine/core/orx.h", "engine/core/orx_automation.h", "engine/core/memory/ref.h"}) {
        // The paths are relative, so the test must run in the folder that holds engine.
        const std::string text = contentsOf(header);
        for (std::sregex_iterator match(text.begin(), text.end(), declaration), end; match != end; ++match)
            names.insert((*match)[2]);
    }
    return names;
}

std::set<std::string> exportedFunctions() {
    // The library is found from the program's own place, whatever the current folder is.
    auto library = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../lib/liborx.so";
    FILE* symbols = popen(("nm -D --defined-only '" + library.native() + "'").c_str(), "r");
    std::set<std::string> names;
    char name[1000];
    // A line of nm has address, type and name, and the first two are skipped. The width of 999
    // leaves room for the closing zero.
    while (std::fscanf(symbols, "%*s %*s %999s", name) == 1)
        if (!std::string_view(name).starts_with("_Z")) names.insert(name);  // but what C++ itself shares
    pclose(symbols);
    return names;
}

}  // namespace

TEST(Exports, AreWhatTheHeadersDeclare) {
    std::set<std::string> declared = declaredFunctions(), exported = exportedFunctions();
    std::vector<std::string> onlyOneHas;
    std::ranges::set_symmetric_difference(declared, exported, std::back_inserter(onlyOneHas));
    // Headers that can't be read give empty texts; this tells of it plainly.
    EXPECT_GT(declared.size(), 200u);
    EXPECT_EQ(onlyOneHas, std::vector<std::string>{});
}
