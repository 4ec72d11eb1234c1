#pragma once

#include <functional>
#include <map>
#include <string>

namespace reporting {

// Which toolbars are visible, by their names. Programs with windows show and hide them in onChange.
struct Toolbars {
    std::map<std::string, bool> shown = {{"Formula", true}, {"Report", true}, {"Standard", true}};
    std::function<void(const std::string& name, bool isShown)> onChange = {};

    void Show(const std::string& name, bool isShown) {
        auto toolbar = shown.find(name);
        if (toolbar == shown.end()) return;
        toolbar->second = isShown;
        if (onChange) onChange(name, isShown);
    }
};

}  // namespace reporting
