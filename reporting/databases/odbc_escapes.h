#pragma once

#include <string>
#include <string_view>

namespace reporting {

// The SQL text with PostgreSQL's own words for ODBC's escapes, such as {d '2023-01-31'} and {fn YEAR(day)},
// which its server doesn't know. Its driver does, but never sees what is asked: see postgres_question.h.
std::string withoutEscapes(const std::string& sql);

}  // namespace reporting
