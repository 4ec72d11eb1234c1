#include "reporting/databases/protection.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "platform/character_kinds.h"
#include "reporting/databases/database_error.h"
#include "reporting/databases/statement.h"

namespace reporting {

namespace {

// Functions of PostgreSQL that SQL texts may not call. Functions in C and other untrusted languages can reach
// files, settings and other servers, even in a read-only transaction. Those that do are volatile, so all
// volatile ones are refused except the harmless ones listed here. crosstab and similar functions run a text
// as SQL, which nothing checks.
constexpr const char* postgresFunctions = R"(
    SELECT DISTINCT lower(proname) FROM pg_catalog.pg_proc JOIN pg_catalog.pg_language l ON l.oid = prolang
    WHERE NOT lanpltrusted AND (provolatile = 'v'
        AND proname !~ '^(uuid_generate_.*|pg_.*_size|pg_sleep|gen_random_.*|gen_salt)$'
        AND proname NOT IN ('clock_timestamp', 'currval', 'random', 'random_normal', 'timeofday')
        OR proname ~ '^(crosstab[2-4]?|connectby|xpath_table)$'))";

SQLRETURN run(SQLHSTMT statement, const std::string& sql) {
    return odbcFunctions().ExecDirect(statement, platform::odbcText(sql), SQL_NTS);
}

std::vector<std::string> textsOf(Session& session, const std::string& sql) {
    ResultSet rows = Statement(session).Read([&](SQLHSTMT statement) { return run(statement, sql); }, {}, {});
    std::vector<std::string> texts;
    for (std::size_t row = 0; row < rows.RowCount(); ++row) texts.push_back(toText(rows.columns[0].At(row)));
    return texts;
}

// Functions that libraries add to a MariaDB server. Some accounts may not read their list.
std::vector<std::string> addedFunctions(Session& session) try {
    return textsOf(session, "SELECT lower(name) FROM mysql.func");
} catch (const DatabaseError&) {
    return {};
}

// Drivers without transactions refuse this attribute.
void commitAutomatically(Session& session, bool isWanted) {
    SQLULEN value = isWanted ? SQL_AUTOCOMMIT_ON : SQL_AUTOCOMMIT_OFF;
    odbcFunctions().SetConnectAttr(session.connection, SQL_ATTR_AUTOCOMMIT,
                                   reinterpret_cast<SQLPOINTER>(value), SQL_IS_UINTEGER);
}

bool isInName(char c) {
    return platform::isLetterOrDigit(c) || c == '_' || (c & 0x80);
}

// Finds the whole word, also in literals and comments: databases differ in where these begin and end.
bool hasWord(std::string_view text, std::string_view word) {
    for (std::size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1)) {
        const std::size_t end = at + word.size();
        const bool goesOnBefore = at > 0 && isInName(text[at - 1]) && isInName(word.front());
        const bool goesOnBehind = end < text.size() && isInName(text[end]) && isInName(word.back());
        if (!goesOnBefore && !goesOnBehind) return true;
    }
    return false;
}

// SQL Server takes "SELECT 1 EXEC a" for two statements, and a rollback can't undo all that these do. Returns
// the first word that only such a statement can have; empty: there is none.
std::string wordOfJoinedStatement(std::string_view sql) {
    constexpr auto statements = std::to_array<std::string_view>(
        {"alter", "backup", "commit", "create", "dbcc", "drop", "exec", "execute", "kill", "set",
         "opendatasource", "openquery", "openrowset", "reconfigure", "restore", "shutdown"});
    // If there are comments, words in quotes count too, as a comment may contain a quote.
    const bool hasComments = sql.find("--") != sql.npos || sql.find("/*") != sql.npos;
    std::string word;
    char quote = 0;  // closes the current literal or name; 0: there is none
    for (std::size_t at = 0; at <= sql.size(); ++at) {
        const char character = at < sql.size() ? sql[at] : ' ';
        if (quote) {
            if (character == quote) quote = 0;
            continue;
        }
        if (platform::isLetterOrDigit(character) ||
            std::string_view("_@#$").find(character) != std::string_view::npos) {
            word += character;
            continue;
        }
        for (std::string_view statement : statements) {
            const bool isBehindNumber = !word.empty() && platform::isDigit(word[word[0] == '$']);  // 1COMMIT
            if (word == statement || (isBehindNumber && word.ends_with(statement))) return word;
        }
        word.clear();
        if (!hasComments && (character == '\'' || character == '"')) quote = character;
        if (!hasComments && character == '[') quote = ']';
    }
    return "";
}

// PostgreSQL's driver reads "pg_{fn read_file('a')}" as a call of pg_read_file.
bool hasEscapeInName(std::string_view text) {
    for (std::size_t at = text.find('{', 1); at < text.size() - 1; at = text.find('{', at + 1))
        if (isInName(text[at - 1]) && !platform::isDigit(text[at + 1])) return true;
    return false;
}

}  // namespace

void Protection::Begin(Session& session, bool isHeldBySqlite) {
    using enum DatabaseProduct::Id;
    product = session.product;
    means = Means::readOnlyTransactions;
    if (product->id == postgres) {
        refusedWords = textsOf(session, postgresFunctions);
        refusedWords.emplace_back("u&\"");  // a name with Unicode escapes
    } else if (product->id == mariaDb) {
        refusedWords = addedFunctions(session);
        refusedWords.insert(refusedWords.end(),
                            {"load_file", "outfile", "dumpfile", "get_lock", "sys_eval", "sys_exec", "/*!",
                             "/*m!"});  // the last two begin comments that are executed
    } else if (product->id != sqlite) {
        means = Means::rollback;
    } else if (isHeldBySqlite) {
        means = Means::sqlite;
        textsOf(session, "PRAGMA schema_version");  // fails for a file that can't be read
    } else {
        throw DatabaseError(
            "The driver brings an SQLite of its own, which can't be kept from changing files. Use the driver "
            "of the package libsqliteodbc.");
    }
}

void Protection::RequireHarmless(std::string sql) const {
    auto refuse = [](const std::string& word) {
        throw DatabaseError("The SQL text uses " + word +
                            ", which can do more than read the database. Nothing was run.");
    };
    if (const std::size_t at = sql.find('\0'); at != sql.npos)  // drivers ignore what follows
        throw DatabaseError("The SQL text has a zero character at its place " + std::to_string(at + 1) +
                            ". Nothing was run.");
    std::ranges::transform(sql, sql.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    if (product->joinsStatements) {
        if (const std::string word = wordOfJoinedStatement(sql); !word.empty()) refuse(word);
    }
    for (const std::string& word : refusedWords) {
        if (hasWord(sql, word)) refuse(word);
    }
    if (product->id == DatabaseProduct::Id::postgres && hasEscapeInName(sql)) refuse("a \"{\" within a name");
}

ReadOnlyTransaction::ReadOnlyTransaction(Session& askedSession) : session(askedSession) {
    if (session.protection.means == Protection::Means::readOnlyTransactions) {
        statement = std::make_unique<OdbcHandle>(SQL_HANDLE_STMT, session.connection);
        statement->Check(run(*statement, "START TRANSACTION READ ONLY"));
    } else if (session.protection.means == Protection::Means::rollback) {
        commitAutomatically(session, false);
    }
}

// A failure means that the session is lost, which ends the transaction too.
ReadOnlyTransaction::~ReadOnlyTransaction() {
    if (statement) {
        run(*statement, "ROLLBACK");
    } else if (session.protection.means == Protection::Means::rollback) {
        odbcFunctions().EndTran(SQL_HANDLE_DBC, session.connection, SQL_ROLLBACK);
        commitAutomatically(session, true);
    }
}

}  // namespace reporting
