#pragma once

#include <functional>
#include <string>
#include <vector>

#include "reporting/databases/query_limits.h"
#include "reporting/databases/result_set.h"
#include "reporting/databases/session.h"

namespace reporting {

// An ODBC statement for a single query.
class Statement {
public:
    explicit Statement(Session& openSession);
    ~Statement() { session.running.Set(nullptr); }

    // Executes the statement by calling `start`, and fetches its rows.
    ResultSet Read(const std::function<SQLRETURN(SQLHSTMT)>& start, const QueryLimits& limits,
                   std::vector<ResultColumn> columns);

    void Prepare(const std::string& sql);  // without running it
    std::vector<ResultColumn> Columns();   // of the prepared query
    SQLRETURN RunPrepared() { return odbcFunctions().Execute(handle); }

private:
    void Send(const std::string& sql);
    void WithinSeconds(int seconds, const char* task, const std::function<void()>& work);
    void CompleteColumns(std::vector<ResultColumn>& columns);

    Session& session;
    OdbcHandle handle;
    std::vector<ResultColumn> described;  // before dates were cast to texts
};

}  // namespace reporting
