#pragma once

#include <functional>
#include <string>
#include <vector>

#include "outside/mavik/data/query_limits.h"
#include "outside/mavik/data/result_set.h"
#include "outside/mavik/data/session.h"

namespace mavik {

// One query on its way through ODBC.
class Statement {
public:
    explicit Statement(Session& openSession);
    ~Statement() { session.running.Set(nullptr); }

    // Starts the query, by text or by a function of the catalogue, and fetches its rows.
    ResultSet Read(const std::function<SQLRETURN(SQLHSTMT)>& start, const QueryLimits& limits,
                   std::vector<ResultColumn> columns);

    void Prepare(const std::string& sql);  // runs nothing

private:
    void WithinSeconds(int seconds, const char* task, const std::function<void()>& work);
    void CompleteColumns(std::vector<ResultColumn>& columns);

    Session& session;
    OdbcHandle handle;
};

}  // namespace mavik
