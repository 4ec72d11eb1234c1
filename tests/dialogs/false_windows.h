#pragma once

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "core/orx_windows.h"

// Windows that nobody sees, with a user who does what a test tells. Each time that the engine waits for
// events, one of the actions happens.
class FalseWindows {
public:
    struct Control {
        uint16_t kind, id, flags, group;
        int16_t x, y, width, height, value;
        std::string text;
        std::vector<std::string> items;
        bool isVisible = true, isEnabled = true;
    };
    struct Dialog {
        Control& operator[](const std::string& captionOrNumber);  // "#3" is the third control

        ORX_WINDOW owner;
        int16_t x, y, width, height;
        uint16_t flags;
        std::string title;
        std::vector<Control> controls;
        uint16_t focus = 0;
        bool isShown = false, isHeld = false, isOwnerFree = false;
        std::deque<std::pair<ORX_REPORT, std::string>> reports;
    };

    static const ORX_WINDOWS hooks;
    static void Begin();  // forgets what was before

    // What the user does in the newest dialog
    static void Click(const std::string& control);  // a button, an option button or a check box
    static void Return();
    static void Enter(const std::string& control, const std::string& text);
    static void Choose(const std::string& control, int16_t item);
    static void GoTo(const std::string& control);
    static void MoveMouse();
    static void Rest();  // nothing comes
    static void Do(std::function<void()> action);

    static Dialog& Newest();  // also the last one that was closed

    static inline std::string problem;
    static inline std::map<ORX_WINDOW, Dialog> open;
    static inline std::vector<Dialog> closed;
    static inline std::vector<ORX_KEY> keys;
    static inline int stops = 0;  // of the keys

private:
    static void Report(ORX_REPORT_KIND kind, const Control& control, const std::string& text = {});
    static void MoveFocus(const Control& control);

    static inline std::deque<std::function<void()>> actions;
    static inline ORX_WINDOW lastWindow = 0;
};
