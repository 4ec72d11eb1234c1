/*
 * Finds folders from the place of the running program, which /proc/self/exe tells, so the working
 * directory doesn't matter for them. Copies of examples keep their place: the path relative to
 * exampleFolder is appended to the target folder.
 */
#include "platform/suite_files.h"

#include <filesystem>

#include "platform/user.h"

namespace fs = std::filesystem;

namespace platform {

// Relative to the programs. The build folder lies beside the examples.
static constexpr const char *installedExamples = "../share/orx/examples", *builtExamples = "../../examples";

std::string programFolder() {
    return fs::read_symlink("/proc/self/exe").parent_path();
}

std::string libraryFolder() {
    return (fs::path(programFolder()) / "../lib").lexically_normal();
}

std::string exampleFolder() {
    for (const char* folder : {installedExamples, builtExamples}) {
        fs::path found = fs::path(programFolder()) / folder;
        // Links and ".." are resolved, as placeOfExampleCopy compares paths only by their text.
        if (fs::is_directory(found)) return fs::canonical(found);
    }
    return {};
}

bool isInstalledExample(const std::string& path) {
    std::error_code none;
    fs::path folder = fs::canonical(fs::path(programFolder()) / installedExamples, none);
    if (none) return false;
    // Below /usr/share/orx/examples, "a/b" stays "a/b", while a file beside that folder begins
    // with "..". The file itself needn't exist.
    fs::path name = fs::weakly_canonical(fs::absolute(path), none).lexically_relative(folder);
    return !name.empty() && *name.begin() != "..";
}

std::string ownExampleFolder() {
    return documentsFolder() + "/orx examples";
}

std::string placeOfExampleCopy(const std::string& path, const std::string& folder) {
    return fs::path(folder) / fs::weakly_canonical(path).lexically_relative(exampleFolder());
}

std::string copyOfExample(const std::string& path, const std::string& folder) {
    fs::create_directories(folder);
    fs::copy(exampleFolder(), folder, fs::copy_options::recursive | fs::copy_options::skip_existing);
    // Copies take over the permissions of the examples, which may be read-only. This also reaches
    // files that were in the folder before.
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder))
        fs::permissions(entry, fs::perms::owner_write, fs::perm_options::add);
    return placeOfExampleCopy(path, folder);
}

}  // namespace platform
