#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace reporting {

enum class ShowState : std::uint8_t { normal, minimized, maximized };

struct WindowPlace {
    int x = 0, y = 0, width = 800, height = 600;

    bool operator==(const WindowPlace&) const = default;
};

// What scripts say of the size of the screen; 0: nothing.
struct ScreenSize {
    int width = 0, height = 0;
};

// A window as scripts see it. Programs without windows have only this record, others tie it to a real one
// through the functions. Whoever changes a value calls Changed.
struct ProgramWindow {
    std::string caption = {};
    WindowPlace place = {};
    ShowState state = ShowState::normal;
    bool isVisible = true;

    std::function<void(const ProgramWindow&)> onChange = {};
    std::function<void()> onActivate = {};
    std::function<void()> onClose = {};

    void Changed() const {
        if (onChange) onChange(*this);
    }
};

}  // namespace reporting
