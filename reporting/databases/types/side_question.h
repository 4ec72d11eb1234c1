#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/databases/database_error.h"

namespace reporting {

// Asks what a query needs to know beforehand. Where the database refuses that, there is no answer: what is
// wrong, the query itself tells better.
template <class Question>
auto askAside(const Connection& connection, Question question) -> decltype(question()) {
    try {
        return question();
    } catch (const ConnectionLost&) {
        throw;
    } catch (const std::runtime_error&) {
        if (connection.IsCancelled()) throw;
        return {};
    }
}

// The texts of the first row that comes within these seconds. Empty: there is none.
std::vector<std::string> firstRow(Connection& connection, const std::string& sql, int mostSeconds);

}  // namespace reporting
