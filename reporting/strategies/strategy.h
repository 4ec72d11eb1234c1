#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace reporting {

enum class StrategyKind : std::uint8_t { objects, joins, tables };

// A query about a database's structure: its rows name tables, joins, or classes with objects.
struct Strategy {
    StrategyKind kind{};
    std::string name;  // that of its file
    std::string description;
    std::string sql;
};

// Reads the files NAME.sql in the folder "strategies" of the settings folder, sorted by name. The first line
// has kind and description: "-- tables: All tables of the dictionary".
std::vector<Strategy> readStrategies();

}  // namespace reporting
