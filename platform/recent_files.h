#pragma once

#include "platform/recent_texts.h"

namespace platform {

// The files that a program has opened or saved last, as its File menu lists them.
class RecentFiles : public RecentTexts {
public:
    static constexpr std::size_t usualCount = 4;
    static constexpr std::size_t largestCount = 10;  // that a user can choose

    explicit RecentFiles(std::string settingsSection)
        : RecentTexts(std::move(settingsSection), "file", 1, usualCount) {}
};

}  // namespace platform
