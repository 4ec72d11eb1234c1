#include "platform/suite_files.h"

#include <unistd.h>

#include <filesystem>

namespace fs = std::filesystem;

namespace platform {

// Relative to the programs. The build folder lies beside the examples.
static constexpr const char* exampleFolders[] = {"../share/orx/examples", "../../examples"};

std::string programFolder() {
    return fs::read_symlink("/proc/self/exe").parent_path();
}

std::string exampleFolder() {
    for (const char* folder : exampleFolders) {
        fs::path found = fs::path(programFolder()) / folder;
        if (fs::is_directory(found)) return fs::canonical(found);
    }
    return {};
}

static fs::path nameAmongExamples(const std::string& path) {
    return fs::weakly_canonical(path).lexically_relative(exampleFolder());
}

bool isFixedExample(const std::string& path) {
    fs::path name = nameAmongExamples(path);
    bool isExample = !name.empty() && *name.begin() != ".." && fs::exists(path);
    return isExample && access(path.c_str(), W_OK) != 0;
}

std::string copyOfExample(const std::string& path, const std::string& folder) {
    fs::create_directories(folder);
    fs::copy(exampleFolder(), folder, fs::copy_options::recursive | fs::copy_options::skip_existing);
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder))
        fs::permissions(entry, fs::perms::owner_write, fs::perm_options::add);
    return fs::path(folder) / nameAmongExamples(path);
}

}  // namespace platform
