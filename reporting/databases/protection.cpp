#include "reporting/databases/protection.h"

#include <algorithm>
#include <string_view>

#include "reporting/databases/database_error.h"
#include "reporting/databases/joined_statements.h"
#include "reporting/databases/statement.h"

namespace reporting {

namespace {

// What functions in C and other untrusted languages do isn't known to the server's read-only transactions. Of
// those that always answer anew, which all that reach files, settings and other servers are among, only these
// compute or look something up. The last ones run SQL texts, whose words nobody checks. Where a column has
// the name too, "(" marks it: queries can use the column. One that takes whole rows runs without "(" too.
constexpr const char* postgresFunctions = R"(
    SELECT DISTINCT lower(proname) || CASE WHEN proname IN
        (SELECT attname FROM pg_catalog.pg_attribute WHERE attnum > 0) AND NOT EXISTS
        (SELECT FROM pg_catalog.pg_type a WHERE a.oid = ANY (proargtypes) AND a.typtype IN ('c', 'd', 'p'))
        THEN '(' ELSE '' END
    FROM pg_catalog.pg_proc
    JOIN pg_catalog.pg_language l ON l.oid = prolang JOIN pg_catalog.pg_type t ON t.oid = prorettype
    WHERE NOT lanpltrusted AND typname !~ 'handler|internal|trigger'
    AND (provolatile = 'v' AND proname !~ '^(uuid_generate_|pg_.*_size$)'
    AND proname NOT IN ('clock_timestamp', 'current_query', 'currval', 'gen_random_bytes', 'gen_random_uuid',
        'gen_salt', 'lastval', 'normal_rand', 'pg_blocking_pids', 'pg_is_in_recovery',
        'pg_last_xact_replay_timestamp', 'pg_partition_ancestors', 'pg_partition_tree', 'pg_sleep',
        'pg_xact_commit_timestamp', 'random', 'random_normal', 'timeofday', 'txid_status')
        OR lanname = 'c' AND proname ~ '^(crosstab[2-4]?|connectby|xpath_table)$'))";

SQLRETURN run(SQLHSTMT statement, const std::string& sql) {
    return odbcFunctions().ExecDirect(statement, platform::odbcText(sql), SQL_NTS);
}

std::vector<std::string> textsOf(Session& session, const std::string& sql) {
    ResultSet rows = Statement(session).Read([&](SQLHSTMT statement) { return run(statement, sql); }, {}, {});
    std::vector<std::string> texts;
    for (std::size_t row = 0; row < rows.RowCount(); ++row) texts.push_back(toText(rows.columns[0].At(row)));
    return texts;
}

// What libraries bring to a server of MariaDB. Not every account may know.
std::vector<std::string> addedFunctions(Session& session) try {
    return textsOf(session, "SELECT lower(name) FROM mysql.func");
} catch (const DatabaseError&) {
    return {};
}

// Drivers without transactions refuse that.
void commitAutomatically(Session& session, bool isWanted) {
    SQLULEN value = isWanted ? SQL_AUTOCOMMIT_ON : SQL_AUTOCOMMIT_OFF;
    odbcFunctions().SetConnectAttr(session.connection, SQL_ATTR_AUTOCOMMIT,
                                   reinterpret_cast<SQLPOINTER>(value), SQL_IS_UINTEGER);
}

bool isInName(char c) {
    return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_' || (c & 0x80);
}

// A comment may stand before the arguments.
bool isCalled(std::string_view textBehindName) {
    const std::size_t next = textBehindName.find_first_not_of("\" \t\n\v\f\r");
    if (next == textBehindName.npos) return false;
    const std::string_view rest = textBehindName.substr(next);
    return rest.starts_with('(') || rest.starts_with("--") || rest.starts_with("/*");
}

// As a whole word, wherever it stands: databases differ in where a text ends and a comment begins. One with
// "(" at its end counts where it is called.
bool hasWord(std::string_view text, std::string_view word) {
    const bool mustBeCalled = word.ends_with('(');
    if (mustBeCalled) word.remove_suffix(1);
    for (std::size_t place = text.find(word); place != text.npos; place = text.find(word, place + 1)) {
        std::size_t end = place + word.size();
        bool goesOnBefore = place > 0 && isInName(text[place - 1]) && isInName(word.front());
        bool goesOnBehind = end < text.size() && isInName(text[end]) && isInName(word.back());
        if (!goesOnBefore && !goesOnBehind && (!mustBeCalled || isCalled(text.substr(end)))) return true;
    }
    return false;
}

}  // namespace

void Protection::Begin(Session& session, bool isHeldBySqlite) {
    using enum DatabaseProduct::Id;
    const DatabaseProduct::Id product = session.product->id;
    joinsStatements = session.product->joinsStatements;
    means = Means::readOnlyTransactions;
    if (product == postgres) {
        refusedWords = textsOf(session, postgresFunctions);
        refusedWords.emplace_back("u&\"");  // a name whose letters are written as numbers
    } else if (product == mariaDb) {
        refusedWords = addedFunctions(session);
        refusedWords.insert(refusedWords.end(),
                            {"load_file", "outfile", "dumpfile", "get_lock", "sys_eval", "sys_exec", "/*!",
                             "/*m!"});  // the last are comments that run
    } else if (product != sqlite) {
        means = Means::rollback;
    } else if (isHeldBySqlite) {
        means = Means::sqlite;
        textsOf(session, "PRAGMA schema_version");  // a file that can't be read would seem to have no tables
    } else {
        throw DatabaseError(
            "The driver brings an SQLite of its own, which can't be kept from changing files. Use the driver "
            "of "
            "the package libsqliteodbc.");
    }
}

void Protection::RequireHarmless(std::string sql) const {
    auto refuse = [](const std::string& word) {
        throw DatabaseError("The SQL text uses " + word +
                            ", which can do more than read the database. Nothing was run.");
    };
    if (const std::size_t place = sql.find('\0'); place != sql.npos)  // what follows, drivers leave out
        throw DatabaseError("The SQL text has a zero character at its place " + std::to_string(place + 1) +
                            ". Nothing was run.");
    if (joinsStatements) {
        if (const std::string word = wordOfJoinedStatement(sql); !word.empty()) refuse(word);
    }
    std::ranges::transform(sql, sql.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    for (const std::string& word : refusedWords) {
        if (hasWord(sql, word)) refuse(word.ends_with('(') ? word + ')' : word);
    }
}

ReadOnlyTransaction::ReadOnlyTransaction(Session& askedSession) : session(askedSession) {
    if (session.protection.means == Protection::Means::readOnlyTransactions) {
        statement = std::make_unique<OdbcHandle>(SQL_HANDLE_STMT, session.connection);
        statement->Check(run(*statement, "START TRANSACTION READ ONLY"));
    } else if (session.protection.means == Protection::Means::rollback) {
        commitAutomatically(session, false);
    }
}

// What fails here does so because the session is lost, which ends the transaction too.
ReadOnlyTransaction::~ReadOnlyTransaction() {
    if (statement) {
        run(*statement, "ROLLBACK");
    } else if (session.protection.means == Protection::Means::rollback) {
        odbcFunctions().EndTran(SQL_HANDLE_DBC, session.connection, SQL_ROLLBACK);
        commitAutomatically(session, true);
    }
}

}  // namespace reporting
