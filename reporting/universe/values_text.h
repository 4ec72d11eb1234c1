#pragma once

#include <string>
#include <string_view>

namespace reporting {

// Values of an element as JSON, with the names of element_fields.h. Those that have their default are left
// out.
template <class Values>
std::string writeValues(const Values& values);

// Fields that are unknown are passed over. Any text that isn't whole is a UniverseError.
template <class Values>
Values readValues(std::string_view text);

}  // namespace reporting
