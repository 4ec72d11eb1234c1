/*
 * Keeps the list of recent files in numbered settings, which are read anew at each call, so no
 * copy in memory can become outdated.
 */
#include "editor/windows/recent_files.h"

#include "platform/settings.h"

static const char* const section = "Recent File List";
static constexpr int longestList = 4;

QStringList recentFiles() {
    QStringList files;
    std::map<std::string, std::string> settings = platform::readSettings(section);
    for (int number = 1; number <= longestList; number++) {
        auto found = settings.find("file" + std::to_string(number));
        // A missing or empty number is skipped, so the list has no gaps.
        if (found != settings.end() && !found->second.empty()) files << QString::fromStdString(found->second);
    }
    return files;
}

void rememberRecentFile(const QString& path) {
    QStringList files = recentFiles();
    // Removed before it is prepended, so a known file moves to the front instead of appearing
    // twice.
    files.removeAll(path);
    files.prepend(path);
    std::map<std::string, std::string> settings;
    // Opening e with a, b, c, d in the list writes e, a, b, c, and d drops out.
    for (int number = 1; number <= std::min<int>(longestList, int(files.size())); number++)
        settings["File" + std::to_string(number)] = files[number - 1].toStdString();
    // A list that can't be written is only missed at the next start.
    (void)platform::writeSettings(section, settings);
}
