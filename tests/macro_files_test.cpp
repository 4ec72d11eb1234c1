// Runs every macro under tests/macros that has its expected console output beside it: NAME.out what it
// prints, NAME.err what it reports, with a last line "exit N" when it does not end well. NAME.in is typed in.

#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>
#include <string>

#include "macro_host.h"

namespace fs = std::filesystem;

namespace {

std::string contentsOf(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

class MacroTest : public testing::Test {
public:
    explicit MacroTest(fs::path macroSource) : source(std::move(macroSource)) {}

    void TestBody() override {
        // A macro finds its neighbours, and may leave files, where it lies.
        fs::current_path(source.parent_path());
        std::istringstream input(contentsOf(fs::path(source).replace_extension(".in")));
        std::ostringstream output;
        std::ostringstream errors;

        std::string name = source.filename();
        std::string module = source.stem().string() + ".orb";
        orxMacroHost host(input, output, errors);
        Outcome outcome = host.Compile(name, module);
        if (outcome == Outcome::Ended) outcome = host.RunMain(module);
        if (outcome != Outcome::Ended) errors << "exit " << static_cast<int>(outcome) << '\n';

        EXPECT_EQ(output.str(), contentsOf(fs::path(source).replace_extension(".out")));
        EXPECT_EQ(errors.str(), contentsOf(fs::path(source).replace_extension(".err")));
    }

private:
    fs::path source;
};

// The macros run in a copy, so that the work tree stays as it is.
fs::path copyMacros() {
    std::string folder = fs::temp_directory_path() / "orx-macros-XXXXXX";
    if (!mkdtemp(folder.data())) throw std::runtime_error("can't make the folder " + folder);
    fs::copy("tests/macros", folder, fs::copy_options::recursive);
    return folder;
}

void registerMacros(const fs::path& folder) {
    std::set<fs::path> sources;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
        fs::path file = entry.path();
        if (file.extension() == ".out" || file.extension() == ".err") {
            sources.insert(file.replace_extension(".orx"));
        }
    }
    for (const fs::path& source : sources) {
        std::string name = source.lexically_relative(folder).replace_extension();
        testing::RegisterTest("macros", name.c_str(), nullptr, nullptr, __FILE__, __LINE__,
                              [source] { return new MacroTest(source); });
    }
}

}  // namespace

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    fs::path folder = copyMacros();
    setenv("XDG_CONFIG_HOME", folder.c_str(), 1);  // no settings of the user's
    registerMacros(folder);
    int result = RUN_ALL_TESTS();
    fs::current_path("/");
    fs::remove_all(folder);
    return result;
}
