/*
 * Checks the type that typeOfSql derives from the text of an expression and the columns of the
 * shop's universe. No database is asked: useDatabase only writes a driver and a quotation mark
 * into the universe, and the same SQL can get another type after that. The tests cover what
 * databases agree on, where they differ, and texts that are broken or very long.
 */
#include "reporting/databases/types/sql_type.h"

#include <gtest/gtest.h>

#include "reporting/shop.h"

namespace reporting {
namespace {

constexpr auto unknown = ColumnType::other;
constexpr auto number = ColumnType::number;
constexpr auto text = ColumnType::text;
constexpr auto date = ColumnType::date;

// Changes the universe in place, so the setting lasts until the next call and has to be made
// before typeOfSql.
void useDatabase(Universe& universe, const char* driver, const char* mark) {
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        definition.connectionText = std::string("DRIVER=") + driver;
        definition.sqlNames.mark = mark;
    });
}

TEST(SqlType, FollowsColumnsFunctionsAndSigns) {
    Shop shop;
    // These types hold for both drivers below. NULL is ignored beside a typed value, but text
    // mixed with a number is unknown. Unfinished SQL is no error: "sum(" is still a number because
    // the function decides.
    struct {
        const char* sql;
        ColumnType type;
    } cases[] = {
        {"customer.city", text},
        {"customer.nothing", unknown},
        {"product.unit_price", number},
        {"orders.order_date", date},
        {"product.unit_price/60", number},
        {"-(product.unit_price)*-2", number},
        {"max(orders.order_date)", date},
        {"max( distinct upper(customer.city) )", text},
        {"sum(order_line.quantity) over (partition by customer.city)", number},
        {"lag(orders.order_date, 1) over (order by orders.order_id)", date},
        {"count(*) filter (where customer.city='Lyon')", number},
        {"coalesce(NULL, orders.order_date)", date},
        {"coalesce(customer.city, 0)", unknown},
        {"NULL", unknown},
        {"CASE WHEN customer.city='Lyon' THEN 1 WHEN (1=1) THEN (2) ELSE NULL END", number},
        {"case customer.city when 'Lyon' then case when 1>0 then 'a' end else customer.city end", text},
        {"CAST(product.unit_price AS VARCHAR(20))", text},
        {"cast(customer.city as int)+1", number},
        {"'year: '||product.unit_price", text},
        {"(select max(order_date) from orders)", date},
        {"(SELECT count(*) FROM orders)", number},
        {"{fn YEAR(orders.order_date)}", number},
        {"{d '2024-01-02'}", date},
        {"current_date", date},
        {"date_trunc('month', orders.order_date)", date},
        {"orders.order_date + interval '1 day'", date},
        {"made_by_somebody(customer.city)", unknown},
        {"", unknown},
        {"sum(", number},
        {"case when (", unknown},
    };
    for (const char* driver : {"SQLite3", "PostgreSQL Unicode"}) {
        useDatabase(shop.Universe(), driver, "\"");
        for (auto [sql, type] : cases) EXPECT_EQ(typeOfSql(shop.Universe(), sql).type, type) << sql;
    }
}

TEST(SqlType, EndsForAnyText) {
    Shop shop;
    // Each text opens something new up to 200000 characters and closes nothing, so a parser that
    // goes one call deeper each time could run out of stack. The types don't matter, only that the
    // calls return.
    for (std::string part : {"(", "case when ", "(select ", "max(", "1+-", "1/", "a::", "cast("}) {
        std::string sql;
        while (sql.size() < 200'000) sql += part;
        typeOfSql(shop.Universe(), sql);
    }
}

TEST(SqlType, DependsOnTheDatabaseWhereThatDecides) {
    Shop shop;
    // A comparison is 1 or 0 in SQLite and MariaDB but a boolean in PostgreSQL. By default, ||
    // means "or" in MariaDB. SQLite knows no DATE type, so its CAST turns '2024-01-05' into the
    // number 2024.
    struct {
        const char* sql;
        ColumnType sqlite, mariaDb, postgres;
    } cases[] = {
        {"product.unit_price > 3", number, number, unknown},
        {"not customer.city like 'L%'", number, number, unknown},
        {"customer.city || 'x'", text, unknown, text},
        {"orders.order_date - orders.shipped_date", number, number, unknown},
        {"CAST(orders.order_date AS DATE)", number, date, date},
    };
    for (auto [sql, sqlite, mariaDb, postgres] : cases) {
        useDatabase(shop.Universe(), "SQLite3", "\"");
        EXPECT_EQ(typeOfSql(shop.Universe(), sql).type, sqlite) << sql;
        useDatabase(shop.Universe(), "MariaDB Unicode", "`");
        EXPECT_EQ(typeOfSql(shop.Universe(), sql).type, mariaDb) << sql;
        useDatabase(shop.Universe(), "PostgreSQL Unicode", "\"");
        EXPECT_EQ(typeOfSql(shop.Universe(), sql).type, postgres) << sql;
    }
}

}  // namespace
}  // namespace reporting
