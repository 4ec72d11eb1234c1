#pragma once

#include <map>

namespace reporting {

enum class RightLevel : int { usable = 1, greyed = 2, hidden = 3 };

// The user's rights by their numbers: 5 refresh, 6 save, 7 print, 13 send, 82 receive and so on.
class Rights {
public:
    RightLevel Level(int right) const {
        auto found = levels.find(right);
        return found == levels.end() ? RightLevel::usable : found->second;
    }
    bool IsUsable(int right) const { return Level(right) == RightLevel::usable; }
    void Set(int right, RightLevel level) { levels[right] = level; }

private:
    std::map<int, RightLevel> levels;
};

}  // namespace reporting
