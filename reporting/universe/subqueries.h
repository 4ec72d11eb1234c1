#pragma once

#include <cstddef>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/universe/sql_text.h"

namespace reporting {

// The length of the table in a column name such as public.orders.order_id.
std::size_t lengthOfTable(std::string_view name);

// The tokens of an SQL text with its subqueries, such as (select max(s.day) from sale s where
// s.ship=ship.id). FROM and JOIN name tables of the database, not of the universe. Their aliases hide tables
// of the universe: s.day is no column of a universe's table s.
class Subqueries {
public:
    explicit Subqueries(std::string_view tokenizedText);  // which must outlive this

    struct Source {
        std::vector<std::string> name;     // the table name or alias before its columns
        std::optional<std::size_t> table;  // the token behind FROM or JOIN, if there is no alias
    };

    const std::vector<SqlToken>& Tokens() const { return tokens; }
    bool IsTable(std::size_t token) const { return tables.contains(token); }  // behind FROM or JOIN
    // The source that a table name at this token means. Null: it is none of a subquery.
    const Source* SourceOf(const std::vector<std::string>& table, std::size_t token) const {
        return Find(table, token, false);
    }

private:
    struct Query {
        std::size_t around = 0;  // the query around it; 0: the text itself
        bool isWith = false;     // the sources are queries with names
        std::vector<Source> sources{};
    };
    enum class Place { values, namesOfQueries, table, behindTable, condition };
    struct Level {  // of parentheses
        std::size_t around = 0, query = 0;
        Place place = Place::values;
        bool isQuery = false;
    };

    void Read(std::size_t token);
    void ReadName(std::size_t token);
    void Open();
    void BeginQuery(bool isWith);
    void NameSource(std::size_t token);
    bool Is(std::size_t token, std::string_view symbol) const;
    bool IsWord(std::size_t token, std::string_view word) const;
    const Source* Find(const std::vector<std::string>& name, std::size_t token, bool onlyWith) const;

    std::string_view text;
    std::vector<SqlToken> tokens;
    std::vector<Query> queries{1};
    std::vector<Level> levels{1};
    std::vector<std::size_t> queryOf;  // for each token; empty: there are no subqueries
    std::set<std::size_t> tables;
};

}  // namespace reporting
