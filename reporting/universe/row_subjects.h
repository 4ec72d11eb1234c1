#pragma once

#include <unordered_map>
#include <utility>
#include <vector>

#include "reporting/universe/table_links.h"

namespace reporting {

// What a key of rows leads to that are about those of another table: texts of a dish have the dish for their
// subject, the language tells those of the same dish apart, and the clerk who translated them is a mere
// remark.
enum class SubjectKey { none, subject, distinction, remark };

// Which table the rows of another one are about: the texts of a dish are about the dish, and the authors of a
// work about the work. So are those
//   - whose own key consists of references to others, as that of authors does,
//   - that are called after the other table, whatever their own key is: dish_text,
//   - that have nothing but keys and texts: translation.
// The last two aren't if other keys lead to them. It depends on no context, so it is found for a whole
// universe.
class RowSubjects {
public:
    explicit RowSubjects(const Universe& universe);

    SubjectKey KindOf(const TableLink& link) const;

    // Whether it is such a key of rows that have nothing to add up, and so stand for nothing else.
    bool Describes(const TableLink& link, SubjectKey kind) const;

private:
    struct Rows {
        std::vector<std::pair<const Join*, SubjectKey>> keys;
        bool hasAmounts;
    };

    std::unordered_map<ElementId, Rows> rowsOf;
};

}  // namespace reporting
