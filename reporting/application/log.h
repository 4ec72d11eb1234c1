#pragma once

#include <functional>
#include <string>

namespace reporting {

struct LogLine {
    std::string text;
    int code = 0;  // 0: none
};

// The program's log. Secrets never go here.
class Log {
public:
    void Write(const std::string& text, int code = 0) const {
        if (onLine) onLine({text, code});
    }

    std::function<void(const LogLine&)> onLine;  // shows or keeps each line
};

}  // namespace reporting
