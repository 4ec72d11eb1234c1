// Runs every macro under tests/macros that has its expected console output beside it: NAME.out what it
// prints, NAME.err what it reports, with a last line "exit N" when it does not end well. NAME.in is typed in.
// Optimized code does the same.

#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>
#include <set>
#include <sstream>
#include <string>

#include "file_contents.h"
#include "macro_host.h"

namespace fs = std::filesystem;

namespace {

class MacroTest : public testing::Test {
public:
    MacroTest(fs::path macroSource, const char* compileOptions)
        : source(std::move(macroSource)), options(compileOptions) {}

    void TestBody() override {
        // A macro finds its neighbours, and may leave files, where it lies.
        fs::current_path(source.parent_path());
        std::istringstream input(contentsOf(fs::path(source).replace_extension(".in")));
        std::ostringstream output;
        std::ostringstream errors;

        std::string name = source.filename();
        std::string module = source.stem().string() + ".orb";
        MacroHost host(input, output, errors);
        Outcome outcome = host.Compile(name, module, options);
        if (outcome == Outcome::Ended) outcome = host.RunMain(module);
        if (outcome != Outcome::Ended) errors << "exit " << static_cast<int>(outcome) << '\n';

        EXPECT_EQ(output.str(), contentsOf(fs::path(source).replace_extension(".out")));
        EXPECT_EQ(errors.str(), contentsOf(fs::path(source).replace_extension(".err")));
    }

private:
    fs::path source;
    const char* options;
};

// The macros run in a copy, so that the work tree stays as it is.
void registerMacros(const fs::path& folder, const char* suite, const char* options) {
    fs::copy("tests/macros", folder, fs::copy_options::recursive);
    std::set<fs::path> sources;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
        fs::path file = entry.path();
        if (file.extension() == ".out" || file.extension() == ".err") {
            sources.insert(file.replace_extension(".orx"));
        }
    }
    for (const fs::path& source : sources) {
        std::string name = source.lexically_relative(folder).replace_extension();
        testing::RegisterTest(suite, name.c_str(), nullptr, nullptr, __FILE__, __LINE__,
                              [source, options] { return new MacroTest(source, options); });
    }
}

}  // namespace

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    std::string folder = fs::temp_directory_path() / "orx-macros-XXXXXX";
    if (!mkdtemp(folder.data())) throw std::runtime_error("can't make the folder " + folder);
    setenv("XDG_CONFIG_HOME", folder.c_str(), 1);  // no settings of the user's
    registerMacros(folder + "/macros", "macros", "-w1");
    registerMacros(folder + "/optimized", "optimized", "-w1 -O");
    int result = RUN_ALL_TESTS();
    fs::current_path("/");
    fs::remove_all(folder);
    return result;
}
