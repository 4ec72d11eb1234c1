#pragma once

#include <algorithm>
#include <functional>
#include <optional>
#include <string>
#include <utility>

namespace reporting {

// The state of the program that a status bar shows: whether it is busy, the progress of a long operation, and
// the mouse position in a drawing.
class Progress {
public:
    struct Point {
        int x = 0, y = 0;
        bool operator==(const Point&) const = default;
    };

    void SetBusy(bool isNowBusy) {
        if (std::exchange(isBusy, isNowBusy) != isNowBusy) Changed();
    }
    void ShowMouse(std::optional<Point> place) {  // nothing: the mouse is outside of all drawings
        if (std::exchange(mouse, place) != place) Changed();
    }
    void ShowMessage(const std::string& text) const {
        if (onMessage) onMessage(text);
    }

    // For modules that count their steps. The suite's own operations only call SetBusy.
    void Begin(const std::string& operation, int first, int last) {
        title = operation;
        low = position = first;
        high = last;
        isRunning = true;
        Changed();
    }
    void Step() { StepTo(position + 1); }
    void StepTo(int newPosition) {  // ignored before Begin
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

    std::string title;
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
