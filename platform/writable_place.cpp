#include "platform/writable_place.h"

#include <unistd.h>

#include <filesystem>
#include <system_error>

#include "platform/files.h"
#include "platform/suite_files.h"

namespace fs = std::filesystem;

static bool mayWrite(const fs::path& path) {
    if (platform::isInstalledExample(path)) return false;
    return platform::fileStatus(path) ? platform::isWritable(path)
                                      : access(path.parent_path().c_str(), W_OK) == 0;
}

std::string platform::WritablePlace::For(const std::string& path) try {
    fs::path whole = absolutePath(path);
    if (mayWrite(whole)) return path;
    if (!folder) folder.emplace();
    fs::path place =
        folder->Path() / whole.relative_path();  // files of one name may come from several folders
    fs::create_directories(place.parent_path());
    return place;
} catch (const std::system_error&) {
    return path;
}
