/*
 * Reads the first row of a query as texts, one for each column; a query without rows and one that
 * the database refuses both give an empty list.
 */
#include "reporting/databases/types/side_question.h"

namespace reporting {

std::vector<std::string> firstRow(Connection& connection, const std::string& sql, int mostSeconds) {
    return askAside(connection, [&] {
        ResultSet rows =
            connection.Read(sql, {.secondsToAnswer = mostSeconds, .secondsToFetch = mostSeconds});
        std::vector<std::string> texts;
        for (const ResultColumn& column : rows.columns) {
            if (rows.RowCount() > 0) texts.push_back(toText(column.At(0)));
        }
        return texts;
    });
}

}  // namespace reporting
