#include "reporting/universe/sql_marks.h"

#include <gtest/gtest.h>

using namespace reporting;

// What is refused here can't be stored, so that a right text must never be.
TEST(SqlMarks, AreMissingWhereNoDatabaseWouldTakeTheText) {
    const std::string bracket = "A closing ) is missing.", quote = "A closing ' is missing.";
    const std::pair<const char*, std::string> cases[] = {
        {"count(visit.id", bracket},
        {"sum(@Select(Measures\\Revenue)", bracket},
        {"@Select(Measures\\Revenue", bracket},
        {"visit.place='Oslo", quote},
        {"visit.place='it''s", quote},
        {"visit.\"place", "A closing \" is missing."},
        {"[visit].[place", "A closing ] is missing."},
        {"count(visit.id))", "There is a ) without a ( before it."},
        {"", ""},
        {"visit.place in ('(', 'it''s', \"a)\", [b(], `c(`)", ""},
        {"sum(@Select(Measures\\Revenue (net)))", ""},
        {"@Select(Measures\\John's)", ""},
        {"visit.id=owner.visit(+) and array[1,f(2)]", ""},
        {"visit.place='it\\'s'", ""},  // to MariaDB
        {"$$it's$$ || visit.place", ""},
        {"5--(-1)", ""},
        {"sum(visit.id) # isn't it", ""},
    };
    for (const auto& [sql, fault] : cases) EXPECT_EQ(faultOfMarks(sql), fault) << sql;

    checkNewMarks("count(visit.id", "sum(visit.id");  // whoever stored it so can still change the rest
    EXPECT_THROW(checkNewMarks("count(visit.id)", "count(visit.id"), std::runtime_error);
}
