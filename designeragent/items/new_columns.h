#pragma once

#include <string>

#include "designeragent/document/universe_document.h"

// Refuses with a UniverseError a changed text that names a column which its table lacks and the former text
// didn't name. The database has the last word where it can be asked: PostgreSQL takes functions of a row for
// its columns, such as customer.full_name, and others may have got the column since.
void checkNewColumns(const UniverseDocument& document, const std::string& former, const std::string& sql,
                     const FormulaText::Check& check);
