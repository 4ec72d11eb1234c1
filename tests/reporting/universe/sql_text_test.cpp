/*
 * Checks how SQL is read and rewritten by the tables and objects of a universe: which tables it
 * names, what becomes of these names when they change, how references to objects turn into SQL and
 * which tables a join connects. The fixture gives its tables the same columns and adds objects
 * that refer to them or to each other. Its helpers turn ids into names and refusals into messages,
 * so that the tests can compare plain strings.
 */
#include "reporting/universe/sql_text.h"

#include <gtest/gtest.h>

#include <functional>

#include "reporting/universe/item_sql.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

namespace {

// Part of the shop, with names that need quotes.
class SqlTexts : public testing::Test {
protected:
    SqlTexts() {
        for (const char* name :
             {"orders", "order_line", "product", "region", "public.order items", "Sales (2019)"})
            universe.Tables().Add(
                {.name = name, .columns = {{.name = "id"}, {.name = "x"}, {.name = "unit price"}}});
        ElementId measures = universe.AddClass({.name = "Measures"}).Id();
        universe.AddObject({.name = "Revenue (net)", .select = "sum(order_line.x)-sum(product.x)"}, measures);
        // A and B select each other, so that neither select can ever be written out, while the
        // condition of A can.
        universe.AddObject({.name = "A", .select = "@Select(Measures\\B)", .where = "orders.x=1"}, measures);
        universe.AddObject({.name = "B", .select = "@Select(Measures\\A)"}, measures);
        universe.AddCondition({.name = "Late", .where = "orders.x>2 or orders.id=0"}, measures);
    }

    std::string TablesIn(std::string_view sql) {
        std::string names;
        for (ElementId id : tablesIn(universe, sql)) names += (*universe.Tables().Find(id))->name + ' ';
        return names;
    }

    std::string Refusal(const std::function<void()>& action) {
        try {
            action();
        } catch (const UniverseError& error) {
            return error.what();
        }
        return "";
    }

    Universe universe;
};

}  // namespace

TEST_F(SqlTexts, FindTheirTablesAndNothingElse) {
    // Names count neither in strings nor in comments, and an open quotation mark hides all behind
    // it. A call such as shop.region(1) names no table, though main.region.x does. Brackets hold a
    // name in [Sales (2019)] but an index in prices[orders.id]. A table named twice is listed
    // once, where it first stands.
    struct {
        const char *sql, *tables;
    } cases[] = {
        {"sum(order_line.x*product.x*(1-order_line.id))", "order_line product "},
        {"'orders.x' || region.x", "region "},
        {"'it''s orders.x' || region.x", "region "},
        {"region.x -- orders.x\n + /* product.x */ ORDERS.id", "region orders "},
        {"shop.region(1) + 1.5 + product.*", "product "},
        {R"("public"."order items"."unit price" + [Sales (2019)].x + `orders`.id)",
         "public.order items Sales (2019) orders "},
        {R"(main.region.x + "order items".x)", "region public.order items "},
        {"product.x(+) = region.x and region.id in (1, 2)", "product region "},
        {"'orders.x", ""},
        {"prices[orders.id]", "orders "},
    };
    for (const auto& one : cases) EXPECT_EQ(TablesIn(one.sql), one.tables) << one.sql;
}

TEST_F(SqlTexts, TakeNewTableNamesAndKeepTheRest) {
    ElementId orders = universe.FindTable("orders")->Id(), region = universe.FindTable("region")->Id();
    // All names change in one pass: the region that takes the place of orders isn't replaced again
    // by my orders. Blanks around the dot stay, as do strings and comments, and my orders gets
    // quotation marks for its blank.
    EXPECT_EQ(
        replaceTables(universe, "Orders.x  + 'orders.x' -- orders.x\n+region . id+\"orders\".\"unit price\"",
                      {{orders, "region"}, {region, "my orders"}}),
        "region.x  + 'orders.x' -- orders.x\n+\"my orders\". id+region.\"unit price\"");
    EXPECT_EQ(quoteTableName(joinTableName({"public", "a.\"b\"", "order"})), R"(public."a.""b"""."order")");
    EXPECT_EQ(quoteTableName("Index.in_dex"), "\"Index\".in_dex");
}

TEST_F(SqlTexts, GoOverToTheMarksOfAnotherDatabase) {
    const struct {
        const char *usual, *other;
    } cases[] = {{"orders.\"unit price\"=\"region\".id", "orders.`unit price`=`region`.id"},
                 {"product.x='\"x\".\"y\"'", "product.x='\"x\".\"y\"'"},
                 {"concat(orders.\"ID\",\"in words\")", "concat(orders.`ID`,\"in words\")"}};
    const ElementId object = universe.Objects()[0].Id();
    for (const auto& [usual, other] : cases) {
        universe.Objects().Modify(object, [&](ObjectValues& values) { values.select = usual; });
        // Names are rewritten within the stored object, there and back. Only a quoted word that is
        // tied to a table is taken for a name here: "in words" stays as it is, and so does what
        // stands in single quotes.
        useNamesOf(universe, {.quote = "`"});
        EXPECT_EQ((*universe.Objects().Find(object))->select, other);
        useNamesOf(universe, {});
        EXPECT_EQ((*universe.Objects().Find(object))->select, usual);
    }
}

// FROM has "Town" Home, which PostgreSQL calls home: "Home" with quotation marks would be another table.
TEST_F(SqlTexts, NameAliasesAsQueriesDo) {
    universe.ModifyDefinition(
        [](UniverseDefinition& definition) { definition.sqlNames.unquoted = LetterCase::lower; });
    const ElementId table = universe.Tables().Add({.name = "Town"}).Id(),
                    alias = universe.Tables().Add({.name = "Home", .aliasOf = table}).Id();
    EXPECT_EQ(replaceTables(universe, "\"Town\".\"Id\"", {{table, "Home"}}), "Home.\"Id\"");
    EXPECT_EQ(replaceTables(universe, "Home.\"Id\"", {{alias, "Town"}}), "\"Town\".\"Id\"");
    EXPECT_EQ(renameTablesIn(universe, "\"Town\".\"Id\"", {{table, "Birth"}}).text, "\"Birth\".\"Id\"");
}

TEST_F(SqlTexts, FollowRenamedTablesIntoTheirQueries) {
    const ElementId orders = universe.FindTable("orders")->Id(), region = universe.FindTable("region")->Id(),
                    items = universe.FindTable("public.order items")->Id(),
                    alias = universe.Tables().Add({.name = "home", .aliasOf = region}).Id(),
                    call = universe.Tables().Add({.name = "call"}).Id(),  // a word of some databases
        release = universe.Tables().Add({.name = "release"}).Id();
    const std::map<ElementId, std::string> names{{orders, "entry"},   {region, "my area"},
                                                 {items, "old.item"}, {alias, "place"},
                                                 {call, "visit"},     {release, "version"}};
    constexpr bool isUnsure = true;
    // In a query of its own, FROM decides what a name means. There orders can be another name for
    // product or a WITH query, and home a table of the database instead of the alias; such names
    // stay. Outside of it the name is that of the universe, so that only the second home.x becomes
    // place.x.
    struct {
        const char *sql, *renamed;
        // True where a name was left that may still mean the renamed table. In the last case
        // product is called entry, so that orders.x turned into entry.x would lead to product.
        bool mayNameFormer = false;
    } cases[] = {
        {"orders.x*100/(select sum(x) from orders)", "entry.x*100/(select sum(x) from entry)"},
        {"(SELECT 'from orders' FROM product p, (Orders o JOIN \"region\" ON o.x=region.x) /* orders */)",
         "(SELECT 'from orders' FROM product p, (entry o JOIN \"my area\" ON o.x=\"my area\".x) /* orders "
         "*/)"},
        {"(select max(orders.x) from product as orders where orders.id=region.id)",
         "(select max(orders.x) from product as orders where orders.id=\"my area\".id)"},
        {"(select home.x from home) + home.x", "(select home.x from home) + place.x"},  // not the alias
        {"(select x from orders union select orders.x from product, orders order by orders.x, region)",
         "(select x from entry union select entry.x from product, entry order by entry.x, region)"},
        {"(with orders(x) as (select x from region) select orders.x from orders)",
         "(with orders(x) as (select x from \"my area\") select orders.x from orders)"},
        {"(select extract(year from orders.x), orders from public.\"order items\" where x is distinct from "
         "orders)",
         "(select extract(year from entry.x), orders from old.item where x is distinct from orders)"},
        {"extract(year from orders.x)", "extract(year from entry.x)"},
        {"call.x+(select max(call.x) from call left join product release on release.x=call.x)",
         "visit.x+(select max(visit.x) from visit left join product release on release.x=visit.x)"},
        {"(select orders.x from archive.orders)", "(select orders.x from archive.orders)", isUnsure},
        {"(select entry.x from product entry where entry.x=orders.x)",
         "(select entry.x from product entry where entry.x=orders.x)", isUnsure},
    };
    for (const auto& one : cases) {
        const RenamedSql renamed = renameTablesIn(universe, one.sql, names);
        EXPECT_EQ(renamed.text, one.renamed);
        EXPECT_EQ(renamed.mayNameFormer, one.mayNameFormer) << one.sql;
    }
    const char* ofDatabase =
        "orders.x=(select max(orders.x) from orders)";  // and in the universe a role of it
    EXPECT_EQ(replaceTables(universe, ofDatabase, names), "entry.x=(select max(orders.x) from orders)");
}

TEST_F(SqlTexts, EndBeforeAClosingComment) {
    // The comment goes together with the blanks before it, so that it can't swallow what is
    // written behind the text. What MariaDB runs although it looks like a comment has to stay,
    // unless it stands itself in a comment, as in the third case.
    for (auto [sql, end] : {std::pair("a=1 -- b", "a=1"),
                            {"a=1 /* b */", "a=1"},
                            {"a=1 -- /*! b */", "a=1"},
                            {"a=1 /*! AND b=2 */", "a=1 /*! AND b=2 */"},  // which MariaDB runs
                            {"a=1 /*M!100100 AND b=2 */", "a=1 /*M!100100 AND b=2 */"},
                            {"a=1 -- b\n/* c--d */ /*! AND b=2 */", "a=1 -- b\n/* c--d */ /*! AND b=2 */"},
                            {"a=1 /*! AND b=2 */ -- c", "a=1 /*! AND b=2 */"}})
        EXPECT_EQ(withoutLastComment(sql), end);
}

TEST_F(SqlTexts, ReplaceReferencesBySql) {
    // The first closing parenthesis belongs to the name, the second ends the reference. The result
    // stands in parentheses, as 2 would otherwise multiply only the first sum.
    EXPECT_EQ(expandReferences(universe, "2*@select (Measures\\Revenue (net)) + 1"),
              "2*(sum(order_line.x)-sum(product.x)) + 1");
    EXPECT_EQ(expandReferences(universe, "@ Select(Measures\\Revenue (net))"),
              "(sum(order_line.x)-sum(product.x))");
    EXPECT_EQ(expandReferences(universe, "@Where(Measures\\A) and @Where(Measures\\Late)"),
              "(orders.x=1) and (orders.x>2 or orders.id=0)");
    for (const char* text : {"region.\"@Select(a\\b)\"", "'@Select(a\\b)' || @ @Where"})
        EXPECT_EQ(expandReferences(universe, text), text);
    // A leads to B and B back to A: the circle is refused, with a message that names B.
    // Measures\C, which doesn't exist, is refused by its name too.
    EXPECT_NE(Refusal([&] { expandReferences(universe, "@Select(Measures\\A)"); }).find("Measures\\B"),
              std::string::npos);
    EXPECT_NE(Refusal([&] { expandReferences(universe, "@Select(Measures\\C"); }).find("Measures\\C"),
              std::string::npos);

    ElementId region = universe.FindTable("region")->Id();
    ItemSql sql = sqlOf(universe, {.select = "@Select(Measures\\Revenue (net))", .tables = {region}});
    EXPECT_EQ(sql.tables.size(), 3u);
}

TEST_F(SqlTexts, EndWhereReferencesGrowWithoutEnd) {
    ElementId owner = universe.AddClass({.name = "C"}).Id();
    std::string text = "1";
    // Each object selects the one before it twice, so c holds 4 ones and z would hold 2 to the
    // power of 25. The text left behind the loop doubles that to 67108864, so it has to be refused
    // although no reference leads back to itself.
    for (char name = 'a'; name <= 'z'; name++) {
        universe.AddObject({.name = std::string(1, name), .select = text}, owner);
        text = std::string("@Select(C\\") + name + ")+@Select(C\\" + name + ')';
    }
    EXPECT_EQ(expandReferences(universe, "@Select(C\\c)"), "((1+1)+(1+1))");
    EXPECT_NE(Refusal([&] { expandReferences(universe, text); }), "");
}

TEST_F(SqlTexts, JoinTwoTables) {
    // Writes each end as its table and columns with a bar behind, and a dash for an end without a
    // table.
    auto describe = [&](std::string_view text) {
        std::string result;
        for (const JoinEnd& end : readJoinEnds(universe, text)) {
            result += end.table ? (*universe.Tables().Find(end.table))->name : "-";
            for (const std::string& column : end.columns) result += ' ' + column;
            result += '|';
        }
        return result;
    };
    EXPECT_EQ(describe("orders.id=region.X"), "orders id|region x|");
    // The ends come in the order in which their tables first appear, and a column goes to the end
    // of its own table: orders.x joins orders.id although it stands on the other side of its
    // comparison.
    EXPECT_EQ(describe("region.x = orders.id and orders.x = region.id"), "region x id|orders id x|");
    EXPECT_EQ(describe("product.x between region.id and region.x"), "product x|region id x|");
    EXPECT_EQ(describe("orders.id=orders.x"), "orders id|orders x|");
    // Conditions on one table alone leave the second end without a table, while a third table or
    // none at all is refused below.
    EXPECT_EQ(describe("orders.id=1 and orders.x='a'"), "orders id x|-|");
    EXPECT_NE(Refusal([&] { describe("ordrs.id=region.id"); }).find("ordrs"), std::string::npos);
    EXPECT_EQ(describe("orders.town=region.id"), "orders town|region id|");  // which the database may know
    EXPECT_NE(Refusal([&] { describe("orders.id=region.id and region.x=product.x"); }), "");
    EXPECT_NE(Refusal([&] { describe("1=1"); }), "");
}

TEST_F(SqlTexts, KnowAJoinThatExists) {
    ElementId join =
        universe.Joins().Add(makeJoin(universe, "orders.id=region.id and region.x>=orders.x")).Id();
    // The same join with its sides, comparison and conditions turned around and in other capitals.
    // A part of the conditions, or a comparison turned without its sides, makes another join.
    EXPECT_TRUE(findJoin(universe, "ORDERS.x <= region.x AND region.id=orders.id"));
    EXPECT_FALSE(findJoin(universe, "orders.id=region.id"));
    EXPECT_FALSE(findJoin(universe, "orders.id=region.id and region.x<=orders.x"));
    // The join given as the last argument is left out of the search, so that it doesn't find
    // itself.
    EXPECT_FALSE(findJoin(universe, "orders.id=region.id and region.x>=orders.x", join));
}
