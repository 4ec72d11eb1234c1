#pragma once

#include <string>
#include <string_view>

#include "core/orx.h"

// The size of a message in dialog units. Long lines are broken between words.
struct TextSize {
    int width;
    int height;
};

TextSize measureText(orxInstance& instance, std::string_view text);
// Also breaks words that are longer than a line.
std::string withWordsBroken(orxInstance& instance, std::string_view text);
