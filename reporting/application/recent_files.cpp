/*
 * Keeps the list in numbered settings, "File1" being the latest. Add and Remove read the whole
 * list, change it in memory and write all places back, so each change is stored at once.
 */
#include "reporting/application/recent_files.h"

#include "reporting/application/settings.h"

namespace mavik {

static std::string keyOf(std::size_t place) {
    return "File" + std::to_string(place + 1);
}

std::vector<std::string> RecentFiles::Paths() const {
    std::vector<std::string> paths;
    Settings settings(section);
    // Skips empty places, so gaps in the settings close up, and stops at `length` paths.
    for (std::size_t place = 0; place < longestList && paths.size() < length; place++) {
        std::string path = settings.Text(keyOf(place)).value_or("");
        if (!path.empty()) paths.push_back(path);
    }
    return paths;
}

void RecentFiles::Add(const std::string& path) {
    std::vector<std::string> paths = Paths();
    // A path that is already listed moves to the front instead of appearing twice.
    std::erase(paths, path);
    paths.insert(paths.begin(), path);
    Store(paths);
}

void RecentFiles::Remove(const std::string& path) {
    std::vector<std::string> paths = Paths();
    if (std::erase(paths, path) > 0) Store(paths);
}

void RecentFiles::Store(const std::vector<std::string>& paths) const {
    Settings settings(section);
    // Writes all ten places, to clear those no longer used. With a length of 4 and a fifth path
    // added, place 4 gets an empty text, which drops the oldest path.
    for (std::size_t place = 0; place < longestList; place++)
        settings.Set(keyOf(place), place < paths.size() && place < length ? paths[place] : "");
    // A list that can't be written is only missed at the next start.
    (void)settings.Save();
}

}  // namespace mavik
