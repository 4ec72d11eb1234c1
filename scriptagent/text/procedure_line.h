#pragma once

#include <string>
#include <string_view>

// Converts a line of a procedure of version 3.1 to a statement: "printreport Sales" becomes
// `Application.Documents.Item("Sales").Print`. It may have several lines, each with a tab at its start.
// Commands without an equivalent become remarks.
std::string convertProcedureLine(std::string_view line);
