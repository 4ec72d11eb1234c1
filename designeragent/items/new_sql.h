#pragma once

#include <string>

#include "designeragent/document/universe_document.h"

// Refuses with a UniverseError a changed text that names a column which its table lacks, where the former
// text didn't. The database has the last word about columns where it can be asked: PostgreSQL takes functions
// of a row for them, such as customer.full_name, and others may have got the column since.
void checkNewSql(const UniverseDocument& document, const std::string& former, const std::string& sql,
                 const FormulaText::Check& check);
