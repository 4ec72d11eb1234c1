#include "platform/user.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "platform/settings.h"

std::string platform::userName() {
    char buffer[4096];
    passwd entry{}, *found = nullptr;
    getpwuid_r(geteuid(), &entry, buffer, sizeof buffer, &found);
    return found ? found->pw_name : "";
}

std::string platform::homeFolder() {
    const char* home = std::getenv("HOME");
    return home ? home : "";
}

// The desktop names its folders in lines such as XDG_DOCUMENTS_DIR="$HOME/Documents".
std::string platform::documentsFolder() {
    const std::string home = homeFolder();
    std::string folder = home + "/Documents";
    std::ifstream folders(std::filesystem::path(settingsFolder()).replace_filename("user-dirs.dirs"));
    for (std::string line; std::getline(folders, line);) {
        constexpr std::string_view key = "XDG_DOCUMENTS_DIR=\"", homeVariable = "$HOME";
        if (!line.starts_with(key)) continue;
        std::string named = line.substr(key.size(), line.find('"', key.size()) - key.size());
        if (named.starts_with(homeVariable)) named.replace(0, homeVariable.size(), home);
        if (named.starts_with('/')) folder = named;
    }
    return folder;
}
