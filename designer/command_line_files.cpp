#include "designer/command_line_files.h"

#include <filesystem>

#include "reporting/files/file_kinds.h"

CommandLineFiles findFiles(const std::vector<std::string>& arguments,
                           const reporting::Directories& directories) {
    CommandLineFiles files;
    for (const std::string& argument : arguments) {
        std::string name = reporting::withExtension(argument, reporting::FileKind::universe);
        std::error_code failure;  // a path that can't be read is a missing one
        std::string inFolder =
            directories.PathOf(argument, reporting::FileKind::universe, reporting::Directory::universes);
        if (std::filesystem::is_regular_file(name, failure)) {
            files.found.push_back(std::filesystem::absolute(name));
        } else if (std::filesystem::is_regular_file(inFolder, failure)) {
            files.found.push_back(inFolder);
        } else {
            files.missing.push_back(argument);
        }
    }
    return files;
}
