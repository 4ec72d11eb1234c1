#pragma once

#include <functional>
#include <string>
#include <string_view>

// The text as a macro writes it: in quotes, with those inside it doubled. Line ends can't leave it either.
std::string quotedText(std::string_view text);

// The pattern with a value in place of each "{name}".
std::string fillPattern(std::string_view pattern,
                        const std::function<std::string(std::string_view name)>& valueOf);
