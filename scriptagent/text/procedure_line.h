#pragma once

#include <string>
#include <string_view>

// The statement that does what a line of a procedure did in version 3.1: "printreport Sales" becomes
// `Application.Documents.Item("Sales").Print`. It may take several lines, each behind a tab. What macros
// can't do becomes a remark.
std::string convertProcedureLine(std::string_view line);
