/*
 * Checks that withoutEscapes turns the escapes of ODBC, written in braces, into the SQL of
 * PostgreSQL. Each case pairs a text with what it has to become, and texts that can't be read come
 * back as they were.
 */
#include "reporting/databases/odbc_escapes.h"

#include <gtest/gtest.h>

namespace reporting {
namespace {

TEST(OdbcEscapes, BecomeWordsOfPostgres) {
    // Braces in strings and comments stay, while nested escapes are all replaced. LOCATE swaps its
    // arguments for strpos, so a comma or bracket in a string mustn't split them.
    const struct {
        const char *text, *read;
    } cases[] = {
        {"SELECT '{d}' -- {x", "SELECT '{d}' -- {x"},
        {"a >= {ts '2023-01-31 10:00:00.5'} -- late\n AND b={ d '2023-01-31' }",
         "a >= '2023-01-31 10:00:00.5'::timestamp -- late\n AND b='2023-01-31'::date"},
        {"{fn year({fn TimestampAdd(SQL_TSI_DAY, -1, day)})}",
         "cast(extract(year from (day + make_interval(days := -1))) as integer)"},
        {"{fn LOCATE('(,', name)} + {fn locate('b', f(a, b), 2)}",
         "strpos(name, '(,') + (strpos(substring(f(a, b) from 2), 'b') + 2 - 1)"},
        {"{fn CURDATE()} > {fn greatest(a, {fn IFNULL(b, c)})}",
         "current_date > greatest(a, coalesce(b, c))"},
        {"FROM {oj a LEFT OUTER JOIN b ON a.x=b.x} WHERE c LIKE '/%' {escape '/'}",
         "FROM (a LEFT OUTER JOIN b ON a.x=b.x) WHERE c LIKE '/%' escape '/'"},
        {"SELECT {fn YEAR(day), {unknown x}, {}", "SELECT {fn YEAR(day), {unknown x}, {}"},
    };
    for (const auto& [text, read] : cases) EXPECT_EQ(withoutEscapes(text), read);
    // So many open braces would exhaust the stack if each one took a call of its own.
    const std::string deep(100'000, '{');
    EXPECT_EQ(withoutEscapes(deep), deep);
}

}  // namespace
}  // namespace reporting
