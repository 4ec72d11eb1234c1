/*
 * Keeps a description of tables, joins and objects and, beside it, the SQL script that makes the
 * same tables in SQLite, so that a test can ask a query and compare the rows as text. Tables come
 * first, since aliases, joins and objects refer to them. Names are turned into ids when a query is
 * built, and the script runs only once rows are asked for.
 */
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/databases/query/query_error.h"
#include "reporting/databases/query/query_sql.h"
#include "reporting/universe/join_text.h"
#include "temporary_folder.h"

namespace reporting {

using Lines = std::vector<std::string>;

// A universe over a database of its own. Tables are written as "client(id,name)", with rows as SQL has them.
class SmallUniverse {
public:
    // The same text names the columns here and goes into CREATE TABLE, so a blank or a column type
    // would become part of a name: "client(id,name)" gives "id" at the comma and "name" at the
    // closing bracket.
    void AddTable(const std::string& text, const std::string& rows) {
        std::size_t columnsStart = text.find('(');
        TableValues table{.name = text.substr(0, columnsStart)};
        std::string column;
        for (char c : text.substr(columnsStart + 1)) {
            if (c != ',' && c != ')') {
                column += c;
            } else {
                table.columns.push_back({.name = std::exchange(column, "")});
            }
        }
        universe.Tables().Add(table);
        script += "CREATE TABLE " + text + ";\nINSERT INTO " + table.name + " VALUES " + rows + ";\n";
    }
    // The table must have been added before, as its id is read without a check. Nothing goes into
    // the script, for an alias has no table of its own in the database.
    void AddAlias(const std::string& name, const std::string& table) {
        universe.Tables().Add({.name = name, .aliasOf = universe.FindTable(table)->Id()});
    }
    ElementId Join(const std::string& text, Cardinality cardinality = Cardinality::manyToOne,
                   std::uint8_t optionalEnd = 0) {
        JoinValues join = makeJoin(universe, text, cardinality);
        join.optionalEnd = optionalEnd;
        return universe.Joins().Add(join).Id();
    }
    ElementId Object(const std::string& name, const std::string& select, const std::string& where = "",
                     ColumnType type = ColumnType::text) {
        // Any bracket makes a measure, so "sum(sale.amount)" becomes a number whatever type was
        // passed.
        bool isMeasure = select.find('(') != select.npos;
        return universe
            .AddObject({.name = name,
                        .select = select,
                        .where = where,
                        .type = isMeasure ? ColumnType::number : type,
                        .qualification = isMeasure ? Qualification::measure : Qualification::dimension},
                       classId)
            .Id();
    }
    ElementId Find(const std::string& name) const {
        const reporting::Object* object = universe.FindObjectIn(classId, name);
        // An unknown name gives 0, which Ask and Where put into the query as it is.
        return object ? object->Id() : 0;
    }

    Query Ask(const std::vector<std::string>& results) const {
        Query query;
        for (const std::string& name : results) query.results.push_back(Find(name));
        return query;
    }
    QueryCondition Where(const std::string& name, ConditionOperator comparison,
                         const std::vector<std::string>& first = {},
                         const std::vector<std::string>& second = {}) const {
        return {Find(name),
                false,
                comparison,
                {{OperandType::constant, first},
                 {second.empty() ? OperandType::none : OperandType::constant, second}}};
    }

    // One line for each row, ordered by its text, or why there are none.
    Lines Rows(const Query& query, const QuerySurroundings& surroundings = {}) {
        // Has to come before reading; RowsOf alone expects a database that is already filled.
        WriteDatabase();
        return RowsOf("DRIVER=SQLite3;DATABASE=small.db", query, surroundings);
    }
    Lines RowsOf(const std::string& connectionText, const Query& query,
                 const QuerySurroundings& surroundings = {}) const {
        Connection database(connectionText, folder.Path(""));
        try {
            ResultSet rows =
                database.Read(querySql(universe, {query}, surroundings), {}, queryColumns(universe, {query}));
            Lines lines(rows.RowCount());
            for (std::size_t row = 0; row < lines.size(); ++row) {
                for (const ResultColumn& column : rows.columns)
                    lines[row] += (lines[row].empty() ? "" : " ") +
                                  (column.IsMissing(row) ? "?" : toText(column.At(row)));
            }
            // Makes the result independent of the order the database chose. Text order puts "10"
            // before "9".
            std::ranges::sort(lines);
            return lines;
        } catch (const std::runtime_error& error) {
            return {error.what()};
        }
    }

    Universe universe;
    // Needs the universe, so it must stay declared after it.
    ElementId classId = universe.AddClass({.name = "All"}).Id();
    TemporaryFolder folder;

private:
    // ASSERT_EQ needs a function without a result, and on failure it leaves only this one: Rows
    // goes on to read.
    void WriteDatabase() {
        if (script.empty()) return;
        folder.Write("small.sql", script);
        ASSERT_EQ(std::system("sqlite3 small.db < small.sql"), 0);
        // Without this a second call of Rows would create the same tables again; tables added in
        // between still reach the database.
        script.clear();
    }

    std::string script;
};

}  // namespace reporting
