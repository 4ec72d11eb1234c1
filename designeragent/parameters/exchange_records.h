#pragma once

#include <array>
#include <map>
#include <string>

#include "reporting/universe/universe_definition.h"

// The values on the pages of the universe parameters.

struct DefinitionExchange {
    std::string name{}, description{};
    std::string connectionName{};
    std::string connectionText{};                               // for ODBC
    std::map<std::string, std::string> connectionParameters{};  // such as NO_DISTINCT

    bool operator==(const DefinitionExchange&) const = default;
};

struct ControlsExchange {
    std::array<reporting::QueryControl, 4> controls{};  // by reporting::Control

    reporting::QueryControl& operator[](reporting::Control control) { return controls[std::size_t(control)]; }
};

struct SqlOptionsExchange {
    std::array<bool, 7> options{};  // the first leaves out repeated rows
};
