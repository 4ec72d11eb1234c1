#pragma once

#include <string>
#include <string_view>

namespace reporting {

// What is wrong with the brackets and quotation marks of an SQL text: "A closing ) is missing." Empty:
// nothing that any database would refuse. Where databases read marks in different ways, the text is left to
// them.
std::string faultOfMarks(std::string_view sql);
// Throws a UniverseError when a changed text has such a fault that the former one hadn't.
void checkNewMarks(std::string_view former, std::string_view sql);

}  // namespace reporting
