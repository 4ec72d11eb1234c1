#pragma once

#include <algorithm>
#include <functional>
#include <optional>
#include <string>
#include <utility>

namespace reporting {

// What a program is doing: whether it works, how far a long operation has come, and where the mouse is in a
// drawing. Programs with windows show it through onChange.
class Progress {
public:
    struct Point {
        int x = 0, y = 0;
        bool operator==(const Point&) const = default;
    };

    void SetBusy(bool isNowBusy) {
        if (std::exchange(isBusy, isNowBusy) != isNowBusy) Changed();
    }
    void ShowMouse(std::optional<Point> place) {  // nothing: it is in no drawing
        if (std::exchange(mouse, place) != place) Changed();
    }
    void ShowMessage(const std::string& text) {
        message = text;
        if (onMessage) onMessage(text);
    }
    void EndMessage(const std::string& text) {  // removes this message; others stay
        if (!text.empty() && message == text) ShowMessage("");
    }

    // For other components that count their steps: the suite's own only say that they are busy.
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

    bool IsBusy() const { return isBusy; }
    std::optional<Point> Mouse() const { return mouse; }
    bool IsRunning() const { return isRunning; }
    const std::string& Title() const { return title; }
    int Low() const { return low; }
    int High() const { return high; }
    int Position() const { return position; }

    std::function<void(const Progress&)> onChange;
    std::function<void(const std::string&)> onMessage;

private:
    void Changed() const {
        if (onChange) onChange(*this);
    }

    std::string title, message;
    int low = 0, high = 0, position = 0;
    bool isRunning = false, isBusy = false;
    std::optional<Point> mouse;
};

// The program is busy as long as this exists.
class BusyTime {
public:
    explicit BusyTime(Progress& shown) : progress(shown), wasBusy(shown.IsBusy()) { progress.SetBusy(true); }
    ~BusyTime() { progress.SetBusy(wasBusy); }
    BusyTime(const BusyTime&) = delete;
    BusyTime& operator=(const BusyTime&) = delete;

private:
    Progress& progress;
    const bool wasBusy;
};

}  // namespace reporting
