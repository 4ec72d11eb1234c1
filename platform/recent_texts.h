#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

#include "platform/settings.h"

namespace platform {

// The texts that the user entered last, the latest first. They are numbered values in a section of the
// settings file, which running programs share.
class RecentTexts {
public:
    // The key of the first text is the name and the number: "file1".
    RecentTexts(std::string settingsSection, std::string nameOfKeys, int firstNumber, std::size_t usualCount)
        : count(usualCount),
          section(std::move(settingsSection)),
          keyName(std::move(nameOfKeys)),
          firstKeyNumber(firstNumber) {}

    std::size_t count;  // of texts that are kept

    std::vector<std::string> All() const;
    void Add(const std::string& text);
    void Remove(const std::string& text);

private:
    std::string KeyOf(std::size_t place) const;
    std::vector<std::string> In(const SettingValues& settings) const;
    void Change(const std::function<void(std::vector<std::string>&)>& change);

    std::string section, keyName;
    int firstKeyNumber;
};

// Puts the text first, removes its former place, and keeps so many.
void putFirst(std::vector<std::string>& texts, const std::string& text, std::size_t count);

}  // namespace platform
