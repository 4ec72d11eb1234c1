#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <vector>

#include "outside/mavik/data/odbc_handle.h"
#include "outside/mavik/data/query_limits.h"
#include "outside/mavik/data/result_set.h"

namespace mavik {

// The statement that a connection runs at present, for the thread that wants to end it.
class RunningStatement {
public:
    void Set(SQLHSTMT statement);
    void Cancel();

private:
    std::mutex lock;
    SQLHSTMT running = nullptr;
};

// One query on its way through ODBC.
class Statement {
public:
    Statement(const OdbcHandle& openConnection, RunningStatement& runningStatement);
    ~Statement() { running.Set(nullptr); }

    // Starts the query, by text or by a function of the catalogue, and fetches its rows.
    ResultSet Read(const std::function<SQLRETURN(SQLHSTMT)>& start, const QueryLimits& limits,
                   std::vector<ResultColumn> columns);

    void Prepare(const std::string& sql);  // runs nothing

private:
    void WithinSeconds(int seconds, const char* task, const std::function<void()>& work);
    void CompleteColumns(std::vector<ResultColumn>& columns);

    const OdbcHandle& connection;
    OdbcHandle handle;
    RunningStatement& running;
};

}  // namespace mavik
