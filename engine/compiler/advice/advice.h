#pragma once

#include <optional>
#include <string>
#include <utility>

#include "compiler/source/source_line.h"

// What a message says behind the text of its error.
struct Advice {
    Advice() = default;
    Advice(std::string words) : text(std::move(words)) {}
    Advice(const char* words) : text(words) {}

    std::string text;
    std::optional<SourceLine> place;  // what is wrong there was noticed in another file
};
