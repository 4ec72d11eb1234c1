#pragma once

#include <ctime>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

namespace reporting {

// How many digits behind the point the numbers of SQLite's columns have. SQLite computes with binary numbers,
// whose totals have noise behind them: 0.1+0.2 gives 0.30000000000000004.
class DeclaredDigits {
public:
    DeclaredDigits(const Universe& usedUniverse, Connection& usedConnection)
        : universe(usedUniverse), connection(usedConnection) {}

    struct Digits {
        std::optional<int> count{};  // nothing: as many as there are
        bool areFollowedByNoise = false;
    };
    // So many more stay, as SQLite lets values have more digits than their column declares.
    static constexpr int keptBeyond = 3;

    // As the column declares them. Those of views mostly don't, so that their values tell. Where something is
    // computed of the column, which rounds it, all values have to agree.
    Digits Of(const Table& table, const std::string& column, bool isComputed);

private:
    using Column = std::pair<std::string, std::string>;
    Digits ByValues(const Column& column);
    std::optional<bool> HaveMore(const Column& column, int count);  // nothing: it would take too long
    std::vector<std::string> FirstRow(const std::string& sql);

    const Universe& universe;
    Connection& connection;
    std::map<std::string, std::map<std::string, std::string>> typeNames;  // by tables and columns
    std::map<Column, Digits> found;
    std::clock_t spent = 0;  // on values, which views may compute for long
};

}  // namespace reporting
