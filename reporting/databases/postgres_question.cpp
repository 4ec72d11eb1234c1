#include "reporting/databases/postgres_question.h"

#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

// In hexadecimal digits, nothing in it can end the text around it.
std::string valueOf(const std::string& text) {
    constexpr char digits[] = "0123456789abcdef";
    std::string value = "convert_from(decode('";
    for (unsigned char c : text) value.append({digits[c >> 4], digits[c & 15]});
    return value + "', 'hex'), 'UTF8')";
}

// Opening it as a cursor refuses what is no single query. That runs nothing yet.
void read(const OdbcHandle& statement, const std::string& sql, const std::string& before,
          const std::string& after) {
    const std::string work = "DO $$ DECLARE asked text := " + valueOf(sql) +
                             "; question refcursor := 'question'; BEGIN " + before +
                             "OPEN question FOR EXECUTE asked; " + after + "END $$";
    statement.Check(odbcFunctions().ExecDirect(statement, platform::odbcText(work), SQL_NTS));
}

}  // namespace

void readByPostgres(const OdbcHandle& statement, const std::string& sql) {
    read(statement, sql, "", "CLOSE question; ");
}

void describeByPostgres(const OdbcHandle& statement, const std::string& sql) {
    static const std::string noRows = "FETCH 0 FROM described";
    read(statement, sql, "question := 'described'; ", "");
    statement.Check(odbcFunctions().ExecDirect(statement, platform::odbcText(noRows), SQL_NTS));
}

std::string keptByPostgres(const OdbcHandle& statement, const std::string& sql) {
    const std::vector<SqlPiece> pieces = cutSql(sql);
    const bool isAboutServer = !pieces.empty() && (pieces[0].IsWord("show") || pieces[0].IsWord("explain"));
    if (isAboutServer) return "FETCH ALL FROM described";  // it can't be prepared, and may have run already
    // Several processes work on what is prepared, but not on a cursor.
    read(statement, sql,
         "IF EXISTS (SELECT FROM pg_prepared_statements WHERE name = 'question') THEN DEALLOCATE question; "
         "END IF; ",
         "CLOSE question; EXECUTE 'PREPARE question AS ' || asked; ");
    return "EXECUTE question";
}

}  // namespace reporting
