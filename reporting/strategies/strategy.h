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

// The files NAME.sql in the folder "strategies" beside the user's settings, by name. The first line of each
// tells what it is for: "-- tables: Those that our dictionary lists".
std::vector<Strategy> readStrategies();

}  // namespace reporting
