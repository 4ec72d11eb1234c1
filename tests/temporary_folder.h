/*
 * Gives a test a new folder to work in, so that relative file names end up there. The constructor
 * makes it and enters it, and the destructor undoes both. The current folder belongs to the whole
 * process, so all threads see the change.
 */
#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>

// An empty folder that is the current one and goes away with this object.
class TemporaryFolder {
public:
    TemporaryFolder() : before(std::filesystem::current_path()) {
        std::string pattern = std::filesystem::temp_directory_path() / "orx-test-XXXXXX";
        // mkdtemp writes the final name into the pattern itself, and canonical resolves links in
        // it.
        folder = std::filesystem::canonical(mkdtemp(pattern.data()));
        std::filesystem::current_path(folder);
    }
    ~TemporaryFolder() {
        // Leave first, or the process would stay in a folder that is gone.
        std::filesystem::current_path(before);
        std::filesystem::remove_all(folder);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    std::string Path(std::string_view name) const { return folder / name; }

    void Write(std::string_view name, std::string_view text = {}) const {
        std::filesystem::path path = folder / name;
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path, std::ios::binary) << text;
    }

    std::string Read(std::string_view name) const {
        std::ifstream file(folder / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

private:
    std::filesystem::path before;
    std::filesystem::path folder;
};
