#pragma once

#include <array>
#include <string>
#include <string_view>

#include "reporting/universe/universe.h"

// The texts of joins: "customer.country_code=country.country_code", several such comparisons joined by "and",
// "rate.day between season.first_day and season.last_day", or a restriction of a single table.
namespace reporting {

// The tables and columns that a text compares, in the order in which they come. A table that the universe
// lacks is a UniverseError that tells it. Columns may be those that only the database knows.
std::array<JoinEnd, 2> readJoinEnds(const Universe& universe, std::string_view text);

// a.x=b.x and a.y<b.y ...: comparisons of two columns each, and nothing else.
bool comparesColumns(std::string_view text);

// "<", where all comparisons of columns have this sign; empty: they have others, or there is more in the
// text. Mirrored: as it reads from the other side.
std::string comparisonIn(std::string_view text, bool isMirrored);

// Two texts with one key are the same join, also when it is written the other way round.
std::string joinKey(const Universe& universe, std::string_view text);

// The join with this text or one that means the same; null: there is none besides `except`.
const Join* findJoin(const Universe& universe, std::string_view text, ElementId except = 0);

// Whether the end's table has all columns that are joined. The open end of a restriction has no table.
bool hasJoinedColumns(const Universe& universe, const JoinEnd& end);

// A join with its ends read from the text, ready for Universe::Joins().
JoinValues makeJoin(const Universe& universe, std::string text,
                    Cardinality cardinality = Cardinality::unknown);

// The join with another text. Each table keeps its rows, whichever is named first.
JoinValues withText(const Universe& universe, JoinValues join, std::string text);

}  // namespace reporting
