#pragma once

#include <set>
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

    // Whether the link leads to what only some rows are, and other tables refer to: from persons to students.
    // Somebody who teaches may study too, but the exams by student aren't those of his courses.
    bool IsRole(const TableLink& link, ElementId table) const {
        return roles.contains({link.joins.front(), table});
    }
    bool HasRoles() const { return !roles.empty(); }

private:
    void FindRoles(const Universe& universe, const std::vector<TableLink>& links);

    struct Rows {
        std::vector<std::pair<const Join*, SubjectKey>> keys;
        bool hasAmounts;
    };

    std::unordered_map<ElementId, Rows> rowsOf;
    std::set<std::pair<const Join*, ElementId>> roles;
};

}  // namespace reporting
