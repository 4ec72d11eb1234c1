#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>

#include "designeragent/structure/text_editor.h"

// Caches the widths of texts, since measuring them is the slowest part of a drawing.
class TextWidths {
public:
    explicit TextWidths(TextWidth textWidth) : measure(std::move(textWidth)) {}

    int Of(const std::string& text) {
        auto [known, isNew] = widths.try_emplace(text);
        if (isNew) known->second = measure(text);
        return known->second;
    }
    void Forget() { widths.clear(); }  // after the font has changed
    const TextWidth& Measure() const { return measure; }

private:
    TextWidth measure;
    std::unordered_map<std::string, int> widths;
};
