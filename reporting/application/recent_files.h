#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace mavik {

// The files that a program has opened last, the latest first. They stand in a section of the user's settings.
class RecentFiles {
public:
    explicit RecentFiles(std::string settingsSection) : section(std::move(settingsSection)) {}

    static constexpr std::size_t longestList = 10;
    std::size_t length = 4;  // at most the longest list

    std::vector<std::string> Paths() const;
    void Add(const std::string& path);
    void Remove(const std::string& path);

private:
    void Store(const std::vector<std::string>& paths) const;

    std::string section;
};

}  // namespace mavik
