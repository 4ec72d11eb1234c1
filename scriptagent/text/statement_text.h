#pragma once

#include <functional>
#include <string>
#include <string_view>

// A text as an expression in a macro: quoted, with doubled quotes inside, and control characters as Chr$.
std::string quotedText(std::string_view text);

// The pattern with a value in place of each "{name}".
std::string fillPattern(std::string_view pattern,
                        const std::function<std::string(std::string_view name)>& valueOf);
