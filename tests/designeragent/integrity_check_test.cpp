/*
 * Runs the integrity check on the shop universe, damaged in one way at a time, and compares the
 * report as text. Run opens a new connection for each check, so changes made to the database file
 * by Sql are seen. Only switches on a single check, which keeps other findings out of the expected
 * text. Some checks ask the database, while loops and contexts are worked out from the universe
 * alone. The last tests stop a check midway, by the progress callback, by a missing database file
 * or by a server that goes down.
 */
#include "designeragent/check/integrity_check.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "postgres_server.h"
#include "reporting/shop.h"
#include "reporting/universe/join_text.h"

using namespace reporting;

namespace {

class Integrity : public testing::Test {
protected:
    // The callback is asked before a step and can stop the check by returning false. Left empty,
    // the check runs through.
    IntegrityReport Run(CheckOptions options = {}, const CheckProgress& progress = {}) {
        Connection connection(universe.Definition().connectionText, shop.folder.Path(""));
        return checkIntegrity(universe, connection, options, progress);
    }
    std::string Only(Check check) {
        CheckOptions options;
        // The options that are on by default have to be cleared first, so that the report holds
        // this check alone.
        options.isOn.fill(false);
        options.isOn[std::size_t(check)] = true;
        return textOf(Run(options));
    }
    static void Sql(const std::string& text) {
        // The text stands in single quotes for the shell, so it can't contain any itself. The file
        // name is relative and depends on the current directory. A failed ASSERT leaves this
        // function but not the test that called it.
        ASSERT_EQ(std::system(("sqlite3 shop.db '" + text + "'").c_str()), 0);
    }

    Shop shop;
    // This refers into shop, which therefore has to be declared before it.
    Universe& universe = shop.Universe();
};

}  // namespace

TEST_F(Integrity, FindsNothingWrongInTheShop) {
    IntegrityReport report = Run({.isOn = CheckOptions().isOn, .isThorough = true});
    EXPECT_EQ(textOf(report),
              "Structure: nothing found\nObjects: nothing found\nJoins: nothing found\n"
              "Conditions: nothing found\nCardinalities: nothing found\nLoops: nothing found\n"
              "Contexts: nothing found\n  Loops inside contexts: nothing found\n");
    EXPECT_TRUE(report.isComplete);
}

TEST_F(Integrity, ComparesTablesWithTheDatabase) {
    // In a LIKE pattern an underscore matches any character, so order_line would also match
    // orderXline. The new table is there to show that its column isn't taken for one of
    // order_line.
    Sql("ALTER TABLE product ADD COLUMN weight; CREATE TABLE orderXline (other INTEGER)");
    // A name that differs only in upper and lower case is still the same table, so this adds no
    // finding.
    universe.Tables().Modify(universe.FindTable("orders")->Id(),
                             [](TableValues& values) { values.name = "ORDERS"; });
    EXPECT_EQ(Only(Check::structure), "Structure: 1 finding\n  product\n    weight: not in the universe\n");
    universe.Tables().Add({.name = "lost"});
    universe.Tables().Modify(universe.FindTable("region")->Id(), [](TableValues& values) {
        values.columns[1].type = ColumnType::date;
        values.columns.push_back({.name = "size"});
    });
    // The count is that of the entries at the first level: region with its two columns is one,
    // product is one, and lost has two. That makes 4, although five faults are told.
    EXPECT_EQ(Only(Check::structure),
              "Structure: 4 findings\n"
              "  region\n    region_name: other type\n    size: not in the database\n"
              "  product\n    weight: not in the universe\n"
              "  lost: not in the database\n  lost: no joins\n");
}

TEST_F(Integrity, LetsTheDatabaseReadSqlWithoutRunningIt) {
    universe.Objects().Modify(shop.Object("City"),
                              [](ObjectValues& values) { values.select = "customer.town"; });
    std::string objects = Only(Check::objects);
    // The rest of the message comes from the database and may be worded differently, so only the
    // start and the name of the wrong column are compared.
    EXPECT_TRUE(objects.starts_with("Objects: 1 finding\n  Customers/City: ")) << objects;
    EXPECT_NE(objects.find("town"), objects.npos) << objects;
    universe.Objects().Modify(shop.Object("City"), [](ObjectValues& values) {
        values.select = "upper(@Selct(Geography\\Region))";
    });
    // A misspelt function gets a message that names it, instead of whatever the database would say
    // about the @ sign.
    objects = Only(Check::objects);
    EXPECT_TRUE(objects.starts_with("Objects: 1 finding\n  Customers/City: @Selct is neither @Select("))
        << objects;

    // The text is valid up to the semicolon. It has to be reported without the second statement
    // being carried out.
    universe.Conditions().Modify(shop.Condition("Not shipped"),
                                 [](ConditionValues& values) { values.where = "1=1; drop table region"; });
    EXPECT_TRUE(Only(Check::conditions).starts_with("Conditions: 1 finding\n  Not shipped: "));
    // Had the table been dropped, sqlite3 would fail here and return something other than 0.
    Sql("SELECT 1/count(*) FROM region");

    universe.Joins().Modify(universe.Joins()[0].Id(), [](JoinValues& values) { values.text += " and"; });
    EXPECT_TRUE(
        Only(Check::joins).starts_with("Joins: 1 finding\n  country.region_id=region.region_id and: "));
    // This is well formed, but an aggregate can't stand in a join condition. The report explains
    // that and proposes a subquery, where an SQL error would leave the user guessing.
    universe.Joins().Modify(universe.Joins()[0].Id(), [](JoinValues& values) {
        values.text = "country.region_id=region.region_id and max(region.region_id)>0";
    });
    EXPECT_EQ(Only(Check::joins),
              "Joins: 1 finding\n  country.region_id=region.region_id and max(region.region_id)>0: A join "
              "compares single rows, which have no max(region.region_id). Write a query in parentheses: "
              "(SELECT max(region.region_id) FROM ...).\n");
}

TEST_F(Integrity, ComparesCardinalities) {
    auto set = [&](std::size_t join, auto change) {
        universe.Joins().Modify(universe.Joins()[join].Id(), change);
    };
    set(0, [](JoinValues& values) { values.cardinality = Cardinality::unknown; });
    set(1, [](JoinValues& values) { values.cardinality = Cardinality::oneToOne; });
    // A comparison by > gives no key to count matches by, so its cardinality can't be detected. It
    // is also a second join to manager, which leads to the fourth finding, one about a table and
    // not a join.
    JoinValues second = makeJoin(universe, "employee.salary>manager.salary", Cardinality::manyToMany);
    universe.Joins().Add(second);
    EXPECT_EQ(Only(Check::cardinalities),
              "Cardinalities: 4 findings\n  country.region_id=region.region_id: no cardinality\n"
              "  customer.country_code=country.country_code: other cardinality\n"
              "  employee.salary>manager.salary: cannot be detected\n"
              "  manager: optional by one join and not by another\n");
}

TEST_F(Integrity, KnowsMeasuresByWhatTheyCompute) {
    universe.Objects().Modify(shop.Object("Quantity"),
                              [](ObjectValues& values) { values.qualification = Qualification::dimension; });
    // count(*) mentions no column, so nothing tells which table the rows are to be counted in.
    universe.AddObject({.name = "Rows", .select = "count(*)", .type = ColumnType::number},
                       universe.Classes()[0].Id());
    // The plain column can't be a total and is reported. The call of round is let through, because
    // the check can't tell what a function computes.
    for (const char* text :
         {"product.unit_price", "round(product.unit_price)"})  // functions may compute totals
        universe.AddObject({.name = text,
                            .select = text,
                            .type = ColumnType::number,
                            .qualification = Qualification::measure},
                           universe.Classes()[0].Id());
    // The second place is that of the objects. Places that aren't listed are false, so the other
    // checks stay off.
    CheckOptions objects{.isOn = {false, true}, .isThorough = true};
    EXPECT_EQ(textOf(Run(objects)),
              "Objects: 3 findings\n"
              "  Geography/Rows: It counts rows, but names no table. Choose one under Tables.\n"
              "  Geography/product.unit_price: it is a measure, but computes no total, such as "
              "sum(sale.amount)\n"
              "  Measures/Quantity: it computes totals, but isn't a measure\n");
}

TEST_F(Integrity, TellsLoopsAndWhatContextsMakeOfThem) {
    // This join closes a ring through six tables, because customer and supplier now both lead to
    // country.
    universe.Joins().Add(makeJoin(universe, "supplier.country_code=country.country_code"));
    std::string path = "customer>>country>>supplier>>product>>order_line>>orders>>customer",
                alias = "    ends with an alias of country for customer.country_code=country.country_code\n";
    // The proposed alias gives customer a country of its own. Then supplier and customer no longer
    // meet in one table and the ring is open.
    EXPECT_EQ(Only(Check::loops), "Loops: 1 finding\n  Loop 1:" + path + "\n    in no context\n" + alias);
    std::vector<ElementId> joins;
    for (const Join* join : universe.Joins()) joins.push_back(join->Id());
    // A context that has every join still contains the whole ring, so it solves nothing and is
    // named below the loop.
    universe.Contexts().Add({.name = "All", .joins = joins});
    EXPECT_EQ(Only(Check::loops),
              "Loops: 1 finding\n  Loop 1:" + path + "\n    not solved by its contexts\n      All\n" + alias);
    // Both contexts contain the same loop. It is told once with both names, not once for each
    // context.
    universe.Contexts().Add({.name = "Again", .joins = joins});
    EXPECT_EQ(Only(Check::contexts),
              "Contexts: 1 finding\n  Loops inside contexts: 1 finding\n    All, Again, loop 1:" + path +
                  "\n  Joins in no context: nothing found\n");
    // Who chooses a context that leaves a single way gets an answer, whatever the others have.
    joins.pop_back();
    universe.Contexts().Add({.name = "Customers", .joins = joins});
    EXPECT_EQ(Only(Check::loops), "Loops: nothing found\n");
    EXPECT_TRUE(Only(Check::contexts).starts_with("Contexts: nothing found\n"));
}

TEST_F(Integrity, ProposesAnAliasForTwoRolesOfATable) {
    // A second join between the same two tables is a loop as well, with just two tables in it.
    universe.Joins().Add(makeJoin(universe, "orders.customer_id=employee.employee_id"));
    EXPECT_EQ(Only(Check::loops),
              "Loops: 1 finding\n  Loop 1:orders>>employee>>orders\n    in no context\n"
              "    ends with an alias of employee for orders.customer_id=employee.employee_id\n");
}

TEST_F(Integrity, SaysWhatItLeftOut) {
    // Returning false for City stops the check there. Structure was finished and has a result,
    // while Objects stands without one, so that nobody reads it as free of faults.
    IntegrityReport stopped =
        Run({}, [](const std::string& task, const IntegrityReport&) { return task != "Checking City"; });
    EXPECT_EQ(textOf(stopped), "Structure: nothing found\nObjects\nStopped\n");
    EXPECT_FALSE(stopped.isComplete);
    // Without the database file, five checks can't be made and are listed with the reason. The
    // loops need only the universe and are still reported.
    std::filesystem::remove("shop.db");
    std::string text = textOf(Run());
    EXPECT_TRUE(
        text.starts_with("Not checked: Structure, Objects, Joins, Conditions, Cardinalities\n  There is no"))
        << text;
    EXPECT_NE(text.find("\nLoops: nothing found\n"), text.npos);
}

TEST_F(Integrity, EndsWhenTheDatabaseIsLost) {
    auto server = std::make_unique<PostgresServer>("CREATE TABLE a (x INT)\n");
    if (!server->IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    Universe small;
    // The table is described just as the server has it, so the structure check finds nothing and
    // the report gets as far as the objects.
    small.Tables().Add({.name = "a", .columns = {{"x", ColumnType::number}}});
    ElementId owner = small.AddClass({.name = "Class"}).Id();
    for (const char* name : {"First", "Second", "Third"})
        small.AddObject({.name = name, .select = "a.x"}, owner);
    Connection connection(server->ConnectionText(), "");
    IntegrityReport report =
        checkIntegrity(small, connection, {}, [&](const std::string& task, const IntegrityReport&) {
            // The server goes down after First was checked. The callback still returns true, so it
            // is the lost connection that ends the check and not the user.
            if (task == "Checking Second") server.reset();
            return true;
        });
    // The colon is followed by a reason, unlike after a stop by the callback. Second isn't listed
    // as a faulty object, since the fault lies with the connection.
    EXPECT_TRUE(textOf(report).starts_with("Structure: nothing found\nObjects\nStopped: ")) << textOf(report);
    EXPECT_FALSE(report.isComplete);
}
