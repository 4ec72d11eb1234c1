#pragma once

#include <deque>
#include <functional>
#include <string>

namespace mavik {

struct LogLine {
    std::string text;
    int code = 0;  // 0: none
};

// What happened, for whoever looks for a fault. Secrets never go here.
class Log {
public:
    void Write(const std::string& text, int code = 0);

    const std::deque<LogLine>& Lines() const { return lines; }  // the last thousand
    std::function<void(const LogLine&)> onLine;                 // shows each line, too

private:
    std::deque<LogLine> lines;
};

}  // namespace mavik
