#pragma once

#include <cstddef>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/universe/sql_text.h"

namespace reporting {

// Where the table ends in a name such as public.orders.order_id: before the dot of the column.
std::size_t lengthOfTable(std::string_view name);

// The pieces of an SQL text that may hold queries, such as (select max(s.day) from sale s where
// s.ship=ship.id). Behind FROM and JOIN stand tables of the database, not of a universe. What a query calls
// them there are its own names: s.day is no column of a universe's table s.
class InnerQueries {
public:
    explicit InnerQueries(std::string_view textToCut);  // which must outlive this

    struct Source {
        std::vector<std::string> name;     // that columns have before them
        std::optional<std::size_t> table;  // the piece behind FROM or JOIN, if it has no other name there
    };

    const std::vector<SqlPiece>& Pieces() const { return pieces; }
    bool IsTable(std::size_t piece) const { return tables.contains(piece); }  // one of the database
    // Where the columns of a table that is named in this piece come from. Null: from outside of the queries.
    const Source* SourceOf(const std::vector<std::string>& table, std::size_t piece) const {
        return Find(table, piece, false);
    }

private:
    struct Query {
        std::size_t around = 0;  // the first one is the text itself
        bool isWith = false;     // its sources are queries to which WITH gives names
        std::vector<Source> sources{};
    };
    enum class Place { values, namesOfQueries, table, behindTable, condition };
    struct Level {  // of parentheses
        std::size_t around = 0, query = 0;
        Place place = Place::values;
        bool isQuery = false;
    };

    void Read(std::size_t piece);
    void ReadName(std::size_t piece);
    void Open();
    void BeginQuery(bool isWith);
    void NameSource(std::size_t piece);
    bool Is(std::size_t piece, std::string_view symbol) const;
    bool IsWord(std::size_t piece, std::string_view word) const;
    const Source* Find(const std::vector<std::string>& name, std::size_t piece, bool onlyWith) const;

    std::string_view text;
    std::vector<SqlPiece> pieces;
    std::vector<Query> queries{1};
    std::vector<Level> levels{1};
    std::vector<std::size_t> queryOf;  // of each piece; empty: there is none
    std::set<std::size_t> tables;
};

}  // namespace reporting
