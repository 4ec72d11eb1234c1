#pragma once

#include <map>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

// Rows that have all columns of another table's key, under the same names, belong to a row of it: those of a
// view with order_id and line, to a line of an order. By the order alone, each would have all lines of it.

// A single join with all columns. Empty: neither table has the whole key of the other one. A film has that of
// its texts only by chance when its own is a part of theirs.
std::string joinByWholeKey(const reporting::Universe& universe, const reporting::Table& table,
                           const reporting::Table& other);

// Without anybody's wish, only tables are joined so that most likely belong together: views, which have no
// keys of their own, and what refers to rows that are numbered within another one, as the lines of an order
// are.
class WholeKeySearch {
public:
    explicit WholeKeySearch(const reporting::Universe& universe);

    std::vector<std::string> JoinsOf(const reporting::Table& table) const;

private:
    std::map<reporting::ElementId, std::vector<std::string>> joinsOf;
};
