#include "reporting/databases/connection.h"

#include <algorithm>
#include <array>

#include "platform/files.h"
#include "reporting/databases/single_statement.h"
#include "reporting/databases/statement.h"
#include "reporting/universe/sql_text.h"

namespace mavik {

namespace {

// The names that one of ODBC's listing functions gives, each with a text about it.
template <class List>
std::vector<std::string> Names(List list, const OdbcHandle& environment) {
    std::vector<std::string> names;
    std::array<SQLCHAR, 512> name, about;
    SQLSMALLINT nameLength, aboutLength;
    SQLUSMALLINT direction = SQL_FETCH_FIRST;
    while (platform::odbcSucceeded(list(environment, direction, name.data(), name.size(), &nameLength,
                                        about.data(), about.size(), &aboutLength))) {
        names.emplace_back(reinterpret_cast<const char*>(name.data()));
        direction = SQL_FETCH_NEXT;
    }
    return names;
}

std::vector<std::string> DriversKnownTo(const OdbcHandle& environment) {
    return Names(odbcFunctions().Drivers, environment);
}

// Some drivers make an empty database when its file is missing.
void RequireFile(const std::string& path) {
    if (path.empty()) return;
    std::optional<platform::FileStatus> status = platform::fileStatus(path);
    if (!status) throw DatabaseError("There is no database file " + path);
    if (status->isFolder) throw DatabaseError("This is a folder, not a database file: " + path);
}

// A text that would change the database, and be it before a query in the same text.
void RequireQuery(std::string_view sql) {
    std::vector<SqlPiece> pieces = cutSql(sql);
    constexpr std::array changes = {"insert", "update", "delete", "merge", "replace", "truncate"};
    bool isChange = !pieces.empty() && std::ranges::any_of(changes, [&](const char* word) {
        return pieces.front().IsWord(word);
    });
    if (isChange || !isSingleStatement(sql))
        throw DatabaseError("The SQL text is no single query. Nothing was run.");
}

}  // namespace

Connection::Connection(const std::string& connectionText, const std::string& folder) : text(connectionText) {
    text.CompletePath(folder);
}

Connection::~Connection() {
    Close();
}

void Connection::UseAccount(const std::string& userName, const std::string& userPassword) {
    user = userName;
    password = userPassword;
}

void Connection::Open(int seconds) {
    if (isCancelled) throw DatabaseError("The question to the database was stopped.");
    if (session) return;
    auto opening = std::make_shared<Session>();
    std::string objection = text.Objection(DriversKnownTo(opening->environment));
    if (!objection.empty()) throw DatabaseError(objection);
    RequireFile(text.DatabaseFile());
    ConnectionText complete = text;
    if (!user.empty()) complete.Set("UID", user);
    if (!password.empty()) complete.Set("PWD", password);
    Use(opening);
    opening->Run([&used = *opening, complete, seconds] { used.Open(complete, seconds); });
    session = std::move(opening);
}

void Connection::Close() {
    session.reset();
    Use(nullptr);
}

void Connection::Use(std::shared_ptr<Session> next) {
    std::lock_guard guard(lock);
    cancellable.swap(next);
}

void Connection::Cancel() {
    isCancelled = true;
    std::lock_guard guard(lock);
    if (cancellable) cancellable->Cancel();
}

template <class Result>
Result Connection::Ask(std::function<Result(Session&)> question) {
    Open();
    auto answer = std::make_shared<Result>();
    session->Run([&used = *session, answer, question = std::move(question)] { *answer = question(used); });
    return std::move(*answer);
}

ResultSet Connection::Read(const std::string& sql, const QueryLimits& limits,
                           std::vector<ResultColumn> columns) {
    RequireQuery(sql);
    return Ask<ResultSet>([sql, limits, columns = std::move(columns)](Session& used) {
        Statement statement(used);
        statement.Prepare(sql);  // what gives no rows is refused before it runs
        used.GoOnIfWanted();
        return statement.Read([](SQLHSTMT prepared) { return odbcFunctions().Execute(prepared); }, limits,
                              columns);
    });
}

// Some drivers run what stands before the last statement of a text already when they prepare it.
void Connection::Prepare(const std::string& sql) {
    bool hasEnd =
        std::ranges::any_of(cutSql(sql), [&](const SqlPiece& piece) { return piece.In(sql) == ";"; });
    if (hasEnd || !isSingleStatement(sql))
        throw DatabaseError("Only a single statement is possible here, without \";\".");
    Open();
    session->Run([&used = *session, sql] { Statement(used).Prepare(sql); });
}

ResultSet Connection::ReadCatalogue(const std::function<SQLRETURN(SQLHSTMT)>& ask) {
    return Ask<ResultSet>([ask](Session& used) {
        Statement statement(used);
        used.running.Set(nullptr);  // drivers crash when they are cancelled while they read their catalogue
        return statement.Read(ask, {}, {});
    });
}

std::string Connection::Information(SQLUSMALLINT kind) {
    return Ask<std::string>([kind](Session& used) -> std::string {
        std::array<char, 512> answer{};
        SQLSMALLINT length;
        used.connection.Check(
            odbcFunctions().GetInfo(used.connection, kind, answer.data(), answer.size(), &length));
        return answer.data();
    });
}

std::uint32_t Connection::Number(SQLUSMALLINT kind) {
    return Ask<std::uint32_t>([kind](Session& used) {
        std::uint32_t answer = 0;  // drivers write two or four bytes of it
        SQLSMALLINT length;
        used.connection.Check(
            odbcFunctions().GetInfo(used.connection, kind, &answer, sizeof answer, &length));
        return answer;
    });
}

std::vector<std::string> dataSources() {
    return Names(odbcFunctions().DataSources, OdbcHandle(SQL_HANDLE_ENV, nullptr));
}

std::vector<std::string> installedDrivers() {
    return DriversKnownTo(OdbcHandle(SQL_HANDLE_ENV, nullptr));
}

}  // namespace mavik
