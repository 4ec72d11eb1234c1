#pragma once

#include <string_view>

#include "core/orx.h"

// The room that a message needs, in dialog units. Long lines are broken between words.
struct orxTextSize {
    int width;
    int height;
};

orxTextSize orxMeasureText(orxInstance& instance, std::string_view text);
