#include "reporting/databases/connection.h"

#include <algorithm>
#include <array>
#include <filesystem>

#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/text.h"
#include "platform/text_parts.h"
#include "reporting/databases/installed_drivers.h"
#include "reporting/databases/session.h"
#include "reporting/databases/single_statement.h"
#include "reporting/databases/sqlite_file.h"
#include "reporting/databases/statement.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

// Some drivers create an empty database if the file is missing.
void requireFile(const std::string& path) {
    if (path.empty()) return;
    std::optional<platform::FileStatus> status = platform::fileStatus(path);
    if (!status) throw DatabaseError("There is no database file " + path);
    if (status->isFolder) throw DatabaseError("This is a folder, not a database file: " + path);
    std::error_code unknown;
    if (!std::filesystem::is_regular_file(path, unknown))
        throw DatabaseError("This is no database file: " + path);
}

// The URI by which SQLite opens a database read-only. Otherwise it would roll back a journal beside the
// database, which may be forged, and delete the file that the journal names. For a named pipe as a journal,
// SQLite would wait for ever.
std::string fileToRead(const std::string& path) {
    const std::string real = platform::realPath(path);
    const bool isInUse = platform::fileStatus(real + "-wal").has_value();
    // The owner of the database couldn't use a log that SQLite creates for another user.
    if (hasWriteAheadLog(path) && !isInUse && !platform::isWritable(path))
        throw DatabaseError("Only who may write this database can read it, as it has a write-ahead log: " +
                            path);
    for (const char* ending : {"-journal", "-wal"}) {
        if (platform::fileStatus(real + ending)) requireFile(real + ending);
    }
    return platform::fileAddress(path, "mode=ro");
}

void requireSingleStatement(const std::string& sql) {
    if (isSingleStatement(sql)) return;
    throw DatabaseError(
        "The SQL text is no single query. Nothing was run. A \";\" may end it, or stand in a text such as "
        "'a;b', with no comment, \"\\\", \"$\" or \"#\" before it.");
}

// The SQL text without the comments before its first word, as databases differ in where a comment ends.
// Throws a DatabaseError if the first word doesn't begin a query.
std::string questionIn(const std::string& sql) {
    std::vector<SqlToken> tokens = tokenizeSql(sql);
    constexpr std::array beginnings = {"select", "with", "values",   "table",   "(",
                                       "show",   "desc", "describe", "explain", "pragma"};
    bool isQuery = !tokens.empty() && std::ranges::any_of(beginnings, [&](const char* word) {
        return tokens.front().IsWord(word) || tokens.front().In(sql) == word;
    });
    if (!isQuery) throw DatabaseError("The SQL text is no single query. Nothing was run.");
    requireSingleStatement(sql);
    return sql.substr(tokens.front().start);
}

std::string lateLogin(const std::string& place, int seconds) {
    return "The database let nobody in within " + std::to_string(seconds) + " s: " + place +
           ". It may be too busy, or something else answers there.";
}

// Drivers report that no server answers, but rarely which one.
std::string adviceOnSilence(const std::string& connectionName, const std::string& place) {
    constexpr std::size_t longestName = 60;
    const std::string connection =
        connectionName.empty() ? "" : ' ' + platform::onOneLine(connectionName, longestName);
    return "\nThe connection" + connection + " leads to " + place +
           ". Check that a server runs there, or change the connection in plinth with Edit > Connections.";
}

void openOrAdvise(Session& session, const ConnectionText& text, int seconds, const std::string& advice) try {
    session.Open(text, seconds);
} catch (const ConnectionLost& failure) {
    throw ConnectionLost(failure.what() + advice);
}

}  // namespace

Connection::Connection(const std::string& connectionText, const std::string& folder) : text(connectionText) {
    text.CompletePath(folder);
}

Connection::~Connection() {
    Close();
}

void Connection::UseName(const std::string& knownName) {
    name = knownName;
}

void Connection::UseAccount(const std::string& userName, const std::string& userPassword) {
    user = userName;
    password = userPassword;
}

void Connection::Open(int seconds) {
    if (isCancelled) throw ConnectionLost("The question to the database was stopped.");
    if (session) return;
    auto opening = std::make_shared<Session>();
    std::string driver = driverOf(text);
    if (std::string objection = text.Objection(installedDrivers()); !objection.empty())
        throw DatabaseError(objection);
    const ConnectionText complete = Complete(driver);
    const std::string place = placeOf(text);
    Use(opening);
    opening->Run([&used = *opening, complete, seconds, late = lateLogin(place, seconds),
                  advice = adviceOnSilence(name, place)] {
        used.SetTimeout(std::chrono::seconds(seconds), late);
        openOrAdvise(used, complete, seconds, advice);
    });
    session = std::move(opening);
}

// The connection string for the driver, with the file's address and the account.
ConnectionText Connection::Complete(const std::string& driver) const {
    ConnectionText complete = text;
    std::string file = text.DatabaseFile();
    requireFile(file);
    if (productNamed(driver).id == DatabaseProduct::Id::sqlite) {
        // The driver would create a missing file.
        if (file.empty() && text.Get("DSN").empty())
            throw DatabaseError("The connection names no database file.");
        if (!file.empty() && !isSqliteFile(file)) throw DatabaseError("This is no SQLite database: " + file);
        if (!file.empty()) complete.Set("DATABASE", fileToRead(file));
    }
    if (!user.empty()) complete.Set("UID", user);
    if (!password.empty()) complete.Set("PWD", password);
    return complete;
}

void Connection::Close() {
    std::shared_ptr<Session> last;  // may have failed to open
    {
        std::lock_guard guard(lock);
        last.swap(cancellable);
    }
    session.reset();
    if (last) last->Close();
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
    try {
        session->Run([&used = *session, answer, question] { *answer = question(used); });
    } catch (const DatabaseError& error) {
        if (isCancelled) throw ConnectionLost(error.what());
        throw;
    }
    return std::move(*answer);
}

ResultSet Connection::Read(const std::string& sql, const QueryLimits& limits,
                           std::vector<ResultColumn> columns) {
    return Ask<ResultSet>([sql = questionIn(sql), limits, columns = std::move(columns)](Session& used) {
        ReadOnlyTransaction transaction(used);
        Statement statement(used);
        auto start = [&](SQLHSTMT /*asked*/) {
            statement.Prepare(sql);  // refuses a statement that gives no rows
            used.ThrowIfCancelled();
            return statement.RunPrepared();
        };
        return statement.Read(start, limits, columns);
    });
}

// When preparing several statements, some drivers run all but the last.
std::vector<ResultColumn> Connection::Prepare(const std::string& sql) {
    if (platform::trimmed(sql).ends_with(';'))  // the text becomes part of other statements
        throw DatabaseError("Only a single statement is possible here, without \";\".");
    requireSingleStatement(sql);
    return Ask<std::vector<ResultColumn>>([sql](Session& used) {
        ReadOnlyTransaction transaction(used);  // PostgreSQL calls functions while it plans
        used.SetTimeout(std::chrono::minutes(10), "The database didn't read the SQL text within 10 minutes.");
        Statement statement(used);
        statement.Prepare(sql);
        return statement.Columns();
    });
}

ResultSet Connection::ReadCatalogue(const std::function<SQLRETURN(SQLHSTMT)>& ask) {
    return Ask<ResultSet>([ask](Session& used) {
        Statement statement(used);
        used.running.Set(nullptr);  // some drivers crash when a catalogue function is cancelled
        return statement.Read(ask, {}, {});
    });
}

const DatabaseProduct& Connection::Product() {
    Open();
    return *session->product;
}

std::string Connection::Information(SQLUSMALLINT kind) {
    return Ask<std::string>([kind](Session& used) { return used.Information(kind); });
}

std::uint32_t Connection::Number(SQLUSMALLINT kind) {
    return Ask<std::uint32_t>([kind](Session& used) {
        std::uint32_t answer = 0;  // drivers write two or four bytes
        SQLSMALLINT length;
        used.connection.Check(
            odbcFunctions().GetInfo(used.connection, kind, &answer, sizeof answer, &length));
        return answer;
    });
}

}  // namespace reporting
