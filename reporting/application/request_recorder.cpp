/*
 * Writes name and value pairs to a numbered text file. The text goes to a working file first, so
 * the numbered name appears once the text is complete.
 */
#include "reporting/application/request_recorder.h"

#include <algorithm>
#include <filesystem>

#include "platform/file_replacement.h"
#include "platform/files.h"

namespace fs = std::filesystem;

namespace reporting {

std::string RequestRecorder::Record(std::string_view kind, const Values& values) const {
    std::string text;
    for (auto& [name, value] : values) {
        std::string line = name + ": " + value;
        // A line end inside a value would make one value look like two lines.
        std::replace_if(
            line.begin(), line.end(), [](char c) { return c == '\r' || c == '\n'; }, ' ');
        text += line + '\n';
    }
    fs::path folder = fs::path(directories.Path(Directory::documents)) / "requests";
    std::error_code failure;
    fs::create_directories(folder, failure);
    platform::FileReplacement written(folder / kind);
    if (written.Write(text)) return {};
    for (int number = 1;; ++number) {
        std::string path = folder / (std::string(kind) + ' ' + std::to_string(number) + ".txt");
        if (platform::fileStatus(path)) continue;
        std::errc result = platform::renameFile(written.PathToWrite(), path);
        // With file_exists, another program took this number after the check above, so the next
        // one is tried. Other failures give an empty path.
        if (result != std::errc::file_exists) return result == std::errc{} ? path : "";
    }
}

}  // namespace reporting
