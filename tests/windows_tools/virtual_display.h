#pragma once

#include <sys/types.h>

#include <cstdio>
#include <string>

// A display without a screen and without a window manager, for programs that get real keys.
class VirtualDisplay {
public:
    VirtualDisplay();
    ~VirtualDisplay();
    VirtualDisplay(const VirtualDisplay&) = delete;
    VirtualDisplay& operator=(const VirtualDisplay&) = delete;

    const std::string& Name() const { return name; }  // for the variable DISPLAY

    // Waits until a window with this title has the keyboard, another one than at the last call. False: none
    // got it.
    bool WaitForFocus(const std::string& title);

    // Keys as xdotool names them: "Tab", "alt+n", "Return".
    void PressKeys(const std::string& keys) const;
    void TypeText(const std::string& text) const;

private:
    std::string Run(const std::string& command) const;  // with xdotool; returns what it prints

    FILE* output;  // of the server
    pid_t server = 0;
    std::string name;
    std::string lastWindow;
};
