#pragma once

#include <array>
#include <string>
#include <string_view>

#include "reporting/universe/universe.h"

// The texts of joins: "customer.country_code=country.country_code", several such comparisons joined by "and",
// "rate.day between season.first_day and season.last_day", or a restriction of a single table.
namespace reporting {

// Reads the tables and columns of a join, in the order of the text. Throws a UniverseError for a table that
// the universe doesn't have. Columns may be missing there.
std::array<JoinEnd, 2> readJoinEnds(const Universe& universe, std::string_view text);

// Whether a text consists of comparisons of two columns each: a.x=b.x and a.y<b.y
bool comparesColumns(std::string_view text);

// The operator that all comparisons of columns have, such as "<". Empty: they differ, or the text has other
// parts. With isMirrored, it is that of the text with swapped sides.
std::string comparisonIn(std::string_view text, bool isMirrored);

// Texts of the same join have the same key, also when their sides are swapped.
std::string joinKey(const Universe& universe, std::string_view text);

// The join with this text or one that means the same; null: there is none besides `except`.
const Join* findJoin(const Universe& universe, std::string_view text, ElementId except = 0);

// Whether the end has a table, and the table has all joined columns.
bool hasJoinedColumns(const Universe& universe, const JoinEnd& end);

// A join with its ends read from the text, ready for Universe::Joins().
JoinValues makeJoin(const Universe& universe, std::string text,
                    Cardinality cardinality = Cardinality::unknown);

// The join with another text. If that names the tables in the other order, the cardinality is turned around.
JoinValues withText(const Universe& universe, JoinValues join, std::string text);

}  // namespace reporting
