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

// The size of the screen as scripts have set it; 0: not set.
struct ScreenSize {
    int width = 0, height = 0;
};

// A window as scripts see it. Programs with windows connect it to a real one by the callbacks. Call Changed
// after changing a value.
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
