#pragma once

#include <functional>
#include <string>
#include <vector>

#include "reporting/databases/query_limits.h"
#include "reporting/databases/result_set.h"
#include "reporting/databases/session.h"

namespace reporting {

// One query on its way through ODBC.
class Statement {
public:
    explicit Statement(Session& openSession);
    ~Statement() { session.running.Set(nullptr); }

    // Starts the query, by text or by a function of the catalogue, and fetches its rows.
    ResultSet Read(const std::function<SQLRETURN(SQLHSTMT)>& start, const QueryLimits& limits,
                   std::vector<ResultColumn> columns);

    void Prepare(const std::string& sql);
    SQLRETURN RunPrepared();
    void Check(const std::string& sql);  // has the database read it, and no more

private:
    bool IsOfPostgres() const;
    std::string TextToSend(const std::string& sql) const;  // throws when it could do more than read
    void PrepareInPostgres(const std::string& sql);
    void PrepareAsItIs(const std::string& sql);
    void WithinSeconds(int seconds, const char* task, const std::function<void()>& work);
    void CompleteColumns(std::vector<ResultColumn>& columns);

    Session& session;
    OdbcHandle handle;
    std::vector<ResultColumn> described;  // before the driver was to give other types
    std::string keptQuestion;  // runs what the server itself has prepared; empty: the driver did
};

}  // namespace reporting
