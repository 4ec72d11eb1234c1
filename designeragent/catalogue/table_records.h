#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "reporting/databases/catalogue.h"

// Tables on their way to another designer: records of a kind, a text and a zero byte, ended by a kind of
// zero. Qualifiers and owners hold for the tables behind them.
std::string writeTableRecords(const std::vector<reporting::CatalogueTable>& tables);

// What another program has sent. Records of unknown kinds are passed over.
std::vector<reporting::CatalogueTable> readTableRecords(std::string_view records);
