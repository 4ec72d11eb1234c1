#pragma once

#include <functional>
#include <map>
#include <string>

namespace reporting {

// The toolbars as scripts see them: by name, whether each is shown. Programs with windows tie them to real
// ones.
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
