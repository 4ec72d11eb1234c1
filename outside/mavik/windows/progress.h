#pragma once

#include <algorithm>
#include <functional>
#include <string>

namespace mavik {

// How far a long operation has come. Programs with windows show it through onChange.
class Progress {
public:
    void Begin(const std::string& operation, int first, int last) {
        title = operation;
        low = position = first;
        high = last;
        isRunning = true;
        Changed();
    }
    void Step() { StepTo(position + 1); }
    void StepTo(int newPosition) {  // does nothing before the begin
        if (!isRunning) return;
        position = std::min(newPosition, high);
        Changed();
    }
    void End() {
        isRunning = false;
        Changed();
    }

    bool IsRunning() const { return isRunning; }
    const std::string& Title() const { return title; }
    int Low() const { return low; }
    int High() const { return high; }
    int Position() const { return position; }

    std::function<void(const Progress&)> onChange;

private:
    void Changed() const {
        if (onChange) onChange(*this);
    }

    std::string title;
    int low = 0, high = 0, position = 0;
    bool isRunning = false;
};

}  // namespace mavik
