#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "reporting/databases/catalogue.h"

// Tables as they are sent to another designer: records of a kind, a text and a zero byte, ended by a kind of
// zero. Qualifiers and owners apply to the tables behind them.
std::string writeTableRecords(const std::vector<reporting::CatalogueTable>& tables);

// Reads the tables that another program has sent. Records of unknown kinds are skipped.
std::vector<reporting::CatalogueTable> readTableRecords(std::string_view records);
