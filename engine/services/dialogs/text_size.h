#pragma once

#include <string>
#include <string_view>

#include "core/orx.h"

// The room that a message needs, in dialog units. Long lines are broken between words.
struct TextSize {
    int width;
    int height;
};

TextSize measureText(orxInstance& instance, std::string_view text);
// A word that is longer than a line goes on in the next one.
std::string withWordsBroken(orxInstance& instance, std::string_view text);
