/*
 * Runs queries on real databases to see how the type of an object changes the SQL, the comparison
 * and the text of the values. TypedObjects reads the tables of a connection into a universe, Add
 * puts objects into it, and Ask turns one condition on them into SQL, reads the rows and joins the
 * first column with commas. SqliteShop first makes a new SQLite file with the sqlite3 command, so
 * that tool has to be installed. Tests on MariaDB and PostgreSQL skip what they can't run when the
 * server isn't there.
 */
#include "reporting/databases/types/object_type.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "mariadb_server.h"
#include "postgres_server.h"
#include "reporting/databases/capabilities.h"
#include "reporting/databases/catalogue.h"
#include "reporting/databases/query/query_error.h"
#include "reporting/databases/query/query_sql.h"
#include "reporting/universe/sql_tables.h"

namespace reporting {
namespace {

// A universe with all tables of a database, and objects that are typed into it.
class TypedObjects {
public:
    TypedObjects(const std::string& connectionText, const std::string& folder)
        : connection(connectionText, folder) {
        // The catalogue reads through the connection, which therefore has to be open before the
        // universe can get its tables. Columns take their types from here, so what the catalogue
        // finds out decides what the tests see.
        Catalogue catalogue(connection);
        for (const CatalogueTable& table : catalogue.Tables())
            universe.Tables().Add({.name = table.name, .columns = catalogue.Columns(table)});
        universe.ModifyDefinition(
            [&](UniverseDefinition& definition) { definition.connectionText = connectionText; });
    }

    // Without a type, the database itself is asked through typeInDatabase; a given type wins even
    // if it doesn't fit the data, which several tests rely on. Without a name, the select serves
    // as one. A name of its own is needed when another object refers to this one, as
    // @Select(All\Revenue) does with the class "All" and the name "Revenue".
    ElementId Add(const std::string& select, std::optional<ColumnType> type = {},
                  const std::string& name = {}) {
        ObjectValues object{.name = name.empty() ? select : name, .select = select};
        object.type = type ? *type : typeInDatabase(universe, connection, object);
        return universe.AddObject(object, classId).Id();
    }

    // The values of the rows for which the condition holds, with commas between them.
    std::string Ask(ElementId result, ElementId compared, ConditionOperator comparison,
                    const std::string& value) {
        return Ask(result, compared, comparison, std::vector{value});
    }
    std::string Ask(ElementId result, ElementId compared, ConditionOperator comparison,
                    const std::vector<std::string>& values) {
        // The result is also the sort, so values come in their own order, whatever the order of
        // insertion. An expected "9,1500" thus shows that the database sorts by number, as 1500
        // would come first among texts.
        Query query;
        query.results = {result};
        query.sorts = {{.object = result}};
        query.conditions.Add({compared, false, comparison, {{OperandType::constant, values}}});
        QuerySurroundings surroundings;
        surroundings.asked = &connection.Product();
        // Both calls get the same universe and query, so that the described columns fit those that
        // the SQL selects.
        ResultSet rows =
            connection.Read(querySql(universe, {query}, surroundings), {}, queryColumns(universe, {query}));
        std::string found;
        // The comma depends on the row and not on what was found so far, so an empty first value
        // still leaves its comma. No rows at all give an empty string.
        for (std::size_t row = 0; row < rows.RowCount(); ++row)
            found += (row ? "," : "") + toText(rows.columns[0].At(row));
        return found;
    }

    Connection connection;
    Universe universe;
    // Has to stay below universe: members are initialised in the order of their declaration, and
    // this one calls AddClass on it.
    ElementId classId = universe.AddClass({.name = "All"}).Id();
};

// The same of a new database in a folder of its own.
struct SqliteShop : TemporaryFolder, TypedObjects {
    explicit SqliteShop(const std::string& statements)
        : TypedObjects("DRIVER=SQLite3;DATABASE=shop.db", FolderWith(statements)) {}

    std::string FolderWith(const std::string& statements) {
        Write("shop.sql", statements);
        // A failed command doesn't stop the test, since the fatal ASSERT macros of gtest can't be
        // used in a function that returns a value.
        EXPECT_EQ(std::system("sqlite3 shop.db < shop.sql"), 0);
        return Path("");
    }
};

using enum ConditionOperator;

// The amounts are 40*2=80, 9*1=9 and 500*3=1500. They come from expressions, for which SQLite
// declares no type in a view or in a table made by a SELECT.
TEST(ObjectType, ComparesWhatSqliteHasNoTypeFor) {
    SqliteShop shop(
        "CREATE TABLE line(id INTEGER, day DATE, price DECIMAL(10,2), quantity INTEGER, note TEXT);"
        "INSERT INTO line VALUES(1, '2024-01-05', 40, 2, 'a'), (2, '2024-02-05', 9, 1, 'b'),"
        "(3, '2024-03-05', 500, 3, 'c');"
        "CREATE VIEW amounts AS SELECT id, max(day) AS day, sum(price*quantity) AS amount, NULL AS none "
        "FROM line GROUP BY id;"
        "CREATE VIEW again AS SELECT id, amount*1 AS amount FROM amounts;"
        "CREATE TABLE copy AS SELECT id, day, price*quantity AS amount, note FROM line;"
        "CREATE TABLE empty AS SELECT * FROM copy WHERE 0;");
    // A column that holds nothing but NULL gives no hint of a type and stays other, while the view
    // on a view still gets its number.
    for (auto [table, column, type] : {std::tuple{"amounts", "day", ColumnType::date},
                                       {"amounts", "amount", ColumnType::number},
                                       {"amounts", "none", ColumnType::other},
                                       {"again", "amount", ColumnType::number},
                                       {"copy", "day", ColumnType::date},
                                       {"copy", "amount", ColumnType::number},
                                       {"copy", "note", ColumnType::text}}) {
        const Table& known = *shop.universe.FindTable(table);
        EXPECT_EQ(shop.universe.FindColumn(known, column)->type, type) << table << '.' << column;
    }
    // Universes of former versions, and those of empty tables, don't know the types.
    for (std::string table : {"amounts", "again", "copy"}) {
        // With the type other, the comparison still has to go by number. SQLite puts numbers
        // before texts, so an amount without a declared type that is compared with the text '100'
        // would be smaller even when it is 1500, and row 3 would be found too.
        ElementId id = shop.Add(table + ".id"), amount = shop.Add(table + ".amount", ColumnType::other);
        EXPECT_EQ(shop.Ask(id, amount, lessThan, "100"), "1,2") << table;
        EXPECT_EQ(shop.Ask(amount, id, greaterThan, "1"), "9,1500") << table;
    }
    // A condition as an object is 1 or 0 in SQLite. Only row 3, with 500 and 3, fails it, so
    // asking for 0 finds that row.
    ElementId isCheap = shop.Add("line.price<100 and line.quantity<3");
    EXPECT_EQ(shop.Ask(shop.Add("line.id"), isCheap, equalTo, "0"), "3");
    // The type says text, but the halves are numbers, and that of 500 is 250, which must stay out.
    ElementId id = shop.Add("line.id"), wrong = shop.Add("line.price/2", ColumnType::text);
    EXPECT_EQ(shop.Ask(id, wrong, lessThan, "100"), "1,2") << "as other databases compare it";
}

TEST(ObjectType, TakesTextsAsNumbersWhereAUserSaysSo) {
    SqliteShop shop(
        "CREATE TABLE imported(id INTEGER, amount TEXT);"
        "INSERT INTO imported VALUES(1, '9.5'), (2, '88'), (3, '500'), (4, ''), (5, '-7');");
    // As texts, '9.5' and '88' would both come after '100'. As numbers, 9.5, 88 and -7 are below
    // it, and the empty text of row 4 is left out instead of counting as 0. In the list, 9.50 has
    // to find '9.5', which a comparison of texts would miss.
    ElementId id = shop.Add("imported.id"), amount = shop.Add("imported.amount", ColumnType::number);
    EXPECT_EQ(shop.Ask(id, amount, lessThan, "100"), "1,2,5");
    EXPECT_EQ(shop.Ask(id, amount, inList, std::vector<std::string>{"9.50", "88"}), "1,2");
    // A condition can convert the texts, but here the column itself is the result and the sort.
    // The maximum of rows 1 and 2 would be '9.5' by the order of texts although 88 is larger, so
    // the query is refused with a QueryError.
    for (const char* select : {"imported.amount", "max(imported.amount)"})
        EXPECT_THROW(shop.Ask(shop.Add(select, ColumnType::number), id, lessThan, "3"), QueryError)
            << "88 would come before 9.5";
}

// A DECIMAL column of SQLite keeps a text such as 'n/a' that it can't convert, so both columns
// hold texts among their numbers, and both have to give the same answers.
TEST(ObjectType, TakesNoOtherTextOfSqliteForANumber) {
    SqliteShop shop(
        "CREATE TABLE fee(id INTEGER, paid DECIMAL(10,2), listed TEXT);"
        "INSERT INTO fee VALUES(1, 0, '0'), (2, 1, '1.0'), (3, 'n/a', 'n/a'), (4, '1,234', '1,234'),"
        "(5, '', ''), (6, NULL, NULL), (7, 12, '12');");
    ElementId id = shop.Add("fee.id");
    for (const char* column : {"fee.paid", "fee.listed"}) {
        ElementId amount = shop.Add(column, ColumnType::number);
        // Rows 3 to 6 appear in none of these lists, not even for differentFrom or notInList: what
        // isn't a number is neither equal to 1 nor different from it. Only 0, 1 and 12 are left to
        // compare.
        for (auto [comparison, found] : {std::pair{equalTo, "2"},
                                         {differentFrom, "1,7"},
                                         {lessThan, "1"},
                                         {lessThanOrEqualTo, "1,2"},
                                         {greaterThan, "7"},
                                         {greaterThanOrEqualTo, "2,7"},
                                         {inList, "2"},
                                         {notInList, "1,7"}}) {
            EXPECT_EQ(shop.Ask(id, amount, comparison, "1"), found) << column << int(comparison);
        }
        EXPECT_EQ(shop.Ask(id, amount, notBetween, std::vector<std::string>{"1", "2"}), "1,7") << column;
        // An empty text counts as null, but 'n/a' and '1,234' don't, so rows 3 and 4 are found
        // neither here nor by the comparisons above.
        EXPECT_EQ(shop.Ask(id, amount, isNull, std::vector<std::string>{}), "5,6") << column;
        ElementId total = shop.Add("sum(" + std::string(column) + ')'),
                  average = shop.Add("avg(" + std::string(column) + ')');
        // SQLite alone would add 'n/a' as 0 and return 1; the query has to fail rather than show a
        // total that hides a wrong value.
        EXPECT_THROW(shop.Ask(total, id, lessThan, "4"), DatabaseError) << "of 0, 1 and n/a";
        // Rows 5 to 7 hold an empty text, NULL and 12. If the empty text were taken as 0, the
        // average would be 6.
        EXPECT_EQ(shop.Ask(average, id, greaterThan, "4"), "12") << "an empty text is no 0";
    }
}

TEST(ObjectType, LeavesTheNoiseOfBinaryNumbersOut) {
    SqliteShop shop(
        "CREATE TABLE invoice(region TEXT, total NUMERIC(10,2), weight REAL);"
        "INSERT INTO invoice SELECT 'North', 0.1, 0.125 FROM generate_series(1, 1000);"
        "INSERT INTO invoice VALUES('South', 100, 1), ('West', 0.125, 1), ('East', 10, 0.1),"
        "('East', 0, 0.1), ('East', 0, 0.1);"
        "CREATE VIEW totals AS SELECT region, sum(total) AS total FROM invoice GROUP BY region;");
    ElementId region = shop.Add("invoice.region"), total = shop.Add("sum(invoice.total)");
    // Binary numbers can't hold 0.1 exactly, so adding it a thousand times may end slightly beside
    // 100. The total has to equal 100 in the condition as well as in the result, or North would be
    // missing here and turn up in the next question instead.
    EXPECT_EQ(shop.Ask(region, total, equalTo, "100"), "North,South");
    EXPECT_EQ(shop.Ask(region, total, lessThan, "100"), "East,West");
    EXPECT_EQ(shop.Ask(total, region, equalTo, "North"), "100");
    // Rounding to the two declared decimals would spoil this value, so the declaration can't
    // decide how many digits are kept.
    EXPECT_EQ(shop.Ask(total, region, equalTo, "West"), "0.125") << "SQLite keeps more digits than declared";
    // The average of 10, 0 and 0 has no last digit, so just its beginning is compared.
    EXPECT_TRUE(
        shop.Ask(shop.Add("avg(invoice.total)"), region, equalTo, "East").starts_with("3.3333333333"));
    // In binary, 0.1+0.1+0.1 gives 0.30000000000000004, and a REAL column declares no decimals to
    // round to.
    EXPECT_EQ(shop.Ask(shop.Add("sum(invoice.weight)"), region, equalTo, "East"), "0.3");
    // The same question once more through a view, where the total is a column and no longer a sum
    // in the object's select.
    ElementId inView = shop.Add("totals.region");
    EXPECT_EQ(shop.Ask(inView, shop.Add("totals.total"), equalTo, "100"), "North,South");
}

// Sale 1 has 30000 rows. Their fixed part adds up to 30000*91000.07=2730002100, and the remainders
// of value%7 to 90000 hundredths, or 900, which makes 2730003000. Sale 2 puts a large number next
// to a small one, so that rounding which is too coarse loses the small one.
TEST(ObjectType, LeavesTheNoiseOfLargeTotalsOut) {
    SqliteShop shop(
        "CREATE TABLE sale(id INTEGER, price REAL, rate REAL, total DECIMAL(10,2), pieces INTEGER);"
        "CREATE TABLE account(id INTEGER, total DECIMAL(10,2), cents INTEGER);"
        "INSERT INTO account SELECT 1, (value*7919%100003)/100.0, value*7919%100003 "
        "FROM generate_series(1, 3000);"
        "INSERT INTO sale SELECT 1, round(91000.07+value%7/100.0, 2), 0.5, "
        "round(91000.07+value%7/100.0, 2), 1 FROM generate_series(1, 30000);"
        "INSERT INTO sale VALUES(2, 1e9, 0.123456789, 1e9, 1), (2, 0.25, 0, 0.125, 1),"
        "(3, 7, 0.1, 'n/a', 1);");
    ElementId id = shop.Add("sale.id");
    // The sums of sale 2 show what has to survive: 1e9 and 0.125 keep all three decimals although
    // two are declared, and the last case keeps fifteen significant digits of 2000000.0112233444.
    for (auto [select, of, value] : {std::tuple{"sum(sale.price)", "1", "2730003000"},
                                     {"sum(sale.price*sale.pieces)", "1", "2730003000"},
                                     {"sum(sale.total)", "1", "2730003000"},
                                     {"sum(sale.total)", "2", "1000000000.125"},
                                     {"sum(sale.price)", "2", "1000000000.25"},
                                     {"sum(sale.rate)", "2", "0.123456789"},
                                     {"sum(sale.rate/11+1000000)", "2", "2000000.01122334"}}) {
        EXPECT_EQ(shop.Ask(shop.Add(select), id, equalTo, of), value) << select;
    }
    // Both sums are the same amount, one in units and one in hundredths. Their difference has to
    // be a plain 0, not the tiny remainder that two large binary sums can leave.
    EXPECT_EQ(shop.Ask(shop.Add("sum(account.total)-sum(account.cents)/100.0"), shop.Add("account.id"),
                       equalTo, "1"),
              "0");
    // The row is added after the universe was built, by another process, and gets an id of its
    // own. The average of one row has to equal the stored number, so rounding must not move it.
    ASSERT_EQ(std::system("sqlite3 shop.db \"INSERT INTO account VALUES(2, 22966533, 7)\""), 0);
    EXPECT_EQ(shop.Ask(shop.Add("account.id"), shop.Add("avg(account.total)"), equalTo, "22966533"), "2");
    // Sale 3 has only 'n/a' as its total. A maximum of 0 would look like a real amount, so an
    // error is expected.
    EXPECT_THROW(shop.Ask(shop.Add("max(sale.total)"), id, equalTo, "3"), DatabaseError) << "it is no 0";
}

TEST(ObjectType, ComputesWithOtherMeasures) {
    SqliteShop shop(
        "CREATE TABLE sale(id INTEGER, price NUMERIC(10,2), cost NUMERIC(10,2));"
        "INSERT INTO sale VALUES(1, 60, 20), (1, 40, 10);");
    ElementId id = shop.Add("sale.id");
    // The order matters, since each select after the first refers to objects that were added
    // before it. Revenue is 60+40=100 and the cost 30, so Profit is 70 and Margin 0.7. The 1.0 in
    // Margin keeps SQLite from dividing whole numbers, where 70/100 would be 0; the later
    // quotients build on Margin and stay fractions.
    for (auto [name, select, value] : {std::tuple{"Revenue", "sum(sale.price)", "100"},
                                       {"Profit", "@Select(All\\Revenue)-sum(sale.cost)", "70"},
                                       {"Margin", "1.0*@Select(All\\Profit)/@Select(All\\Revenue)", "0.7"},
                                       {"Percent", "100*@Select(All\\Margin)", "70"},
                                       {"Bonus", "@Select(All\\Percent)/@Select(All\\Revenue)", "0.7"},
                                       {"Share", "@Select(All\\Bonus)*@Select(All\\Revenue)", "70"},
                                       {"Index", "@Select(All\\Share)/@Select(All\\Revenue)", "0.7"}}) {
        EXPECT_EQ(shop.Ask(shop.Add(select, ColumnType::number, name), id, equalTo, "1"), value) << name;
    }
}

TEST(ObjectType, ComparesDatesAsSqliteKeepsThem) {
    SqliteShop shop(
        "CREATE TABLE visit(id INTEGER, at DATETIME, day INTEGER);"
        "INSERT INTO visit VALUES(1, '2024-03-01T09:00:00', 20240301), (2, '2024-03-01T18:00:00', "
        "20230105), (3, '2024-03-02 08:00:00', NULL), (4, NULL, '');");
    ElementId id = shop.Add("visit.id"), last = shop.Add("max(visit.day)", ColumnType::date);
    // By the order of texts, 'T' comes after a blank, so '2024-03-01T09:00:00' would wrongly be
    // later than '2024-03-01 12:00:00' and row 1 would be found.
    EXPECT_EQ(shop.Ask(id, shop.Add("visit.at"), greaterThan, "2024-03-01 12:00:00"), "2,3");
    // The days are whole numbers such as 20240301. With this format, the date in a condition has
    // to be compared in the same form; the NULL of row 3 and the empty text of row 4 are found on
    // neither side.
    shop.universe.Objects().Modify(last, [](ObjectValues& object) { object.databaseFormat = "yyyymmdd"; });
    EXPECT_EQ(shop.Ask(id, last, greaterThan, "2024-01-01"), "1");
    EXPECT_EQ(shop.Ask(id, last, lessThan, "2024-01-01"), "2");
    // The id of row 1 divided by 7 is 0.142857142..., which has to keep its digits although whole
    // numbers are summed.
    EXPECT_TRUE(
        shop.Ask(shop.Add("CAST(sum(visit.id)/7.0 AS REAL)"), id, equalTo, "1").starts_with("0.142857142"));
}

// Rows 2 to 4 write the same midnight in three ways: as a day alone, with a blank and with a T and
// milliseconds. Row 5 is one second later and has to count as greater, and row 7 has no date and
// is found by no comparison.
TEST(ObjectType, TakesADayOfSqliteAsItsMidnight) {
    SqliteShop shop(
        "CREATE TABLE bill(id INTEGER, due DATE, note TEXT);"
        "INSERT INTO bill VALUES(1, '2024-03-01', ''), (2, '2024-03-02', '2024-03-02 00:00:00'),"
        "(3, '2024-03-02 00:00:00', '2024-03-02'), (4, '2024-03-02T00:00:00.000', ''),"
        "(5, '2024-03-02T00:00:01', ''), (6, '2024-03-03', ''), (7, NULL, NULL);");
    ElementId id = shop.Add("bill.id"), due = shop.Add("bill.due");
    for (auto [comparison, found] : {std::pair{equalTo, "2,3,4"},
                                     {differentFrom, "1,5,6"},
                                     {lessThan, "1"},
                                     {lessThanOrEqualTo, "1,2,3,4"},
                                     {greaterThan, "5,6"},
                                     {greaterThanOrEqualTo, "2,3,4,5,6"}}) {
        EXPECT_EQ(shop.Ask(id, due, comparison, "2024-03-02 00:00:00"), found) << int(comparison);
    }
    // A value without a time stands for the whole day, so the second after midnight in row 5
    // belongs to it too.
    EXPECT_EQ(shop.Ask(id, due, equalTo, "2024-03-02"), "2,3,4,5") << "all of the day";
    // In a TEXT column nothing is read as a date: row 3 holds '2024-03-02' and doesn't match.
    EXPECT_EQ(shop.Ask(id, shop.Add("bill.note"), equalTo, "2024-03-02 00:00:00"), "2") << "a text";
}

// Rows 2 to 6 all count as 08:30:00: missing seconds are zero, and fractions such as the .25 of
// row 6 are ignored. Rows 8 and 9, with NULL and an empty text, are found by none of the
// comparisons.
TEST(ObjectType, FindsMomentsHoweverSqliteKeepsThem) {
    SqliteShop shop(
        "CREATE TABLE visit(id INTEGER, at DATETIME, due TIME);"
        "INSERT INTO visit VALUES(1, '2024-03-02 08:29:59', '08:29'), (2, '2024-03-02 08:30', '08:30'),"
        "(3, '2024-03-02 08:30:00.000000', '08:30:00.000'), (4, '2024-03-02T08:30:00.000Z', '08:30:00'),"
        "(5, '2024-03-02T08:30:00Z', '08:30:00'), (6, '2024-03-02 08:30:00.25', '08:30:00.250'),"
        "(7, '2024-03-02 08:31', '08:31'), (8, NULL, NULL), (9, '', '');");
    ElementId id = shop.Add("visit.id"), at = shop.Add("visit.at"), due = shop.Add("visit.due");
    for (auto [comparison, found] : {std::pair{equalTo, "2,3,4,5,6"},
                                     {differentFrom, "1,7"},
                                     {lessThan, "1"},
                                     {lessThanOrEqualTo, "1,2,3,4,5,6"},
                                     {greaterThan, "7"},
                                     {greaterThanOrEqualTo, "2,3,4,5,6,7"}}) {
        EXPECT_EQ(shop.Ask(id, at, comparison, "2024-03-02 08:30"), found) << int(comparison);
        EXPECT_EQ(shop.Ask(id, due, comparison, "08:30:00"), found) << int(comparison);
    }
    // The list has 1201 values but only two different ones. A long list must follow the same rules
    // as a single value, so every way of writing 08:30 is found and the negation leaves row 1
    // alone.
    std::vector<std::string> moments(1200, "2024-03-02 08:30");
    moments.push_back("2024-03-02 08:31");
    EXPECT_EQ(shop.Ask(id, at, inList, moments), "2,3,4,5,6,7");
    EXPECT_EQ(shop.Ask(id, at, notInList, moments), "1");
}

TEST(ObjectType, KeepsTheZonesOfTimesInSqlite) {
    SqliteShop shop(
        "CREATE TABLE call(id INTEGER, at DATETIME);"
        "INSERT INTO call VALUES(1, '2026-12-24 10:00:00Z'), (2, '2026-12-24 10:00:00+01:00'),"
        "(3, '2026-12-24 10:00:00+05:00'), (4, '2026-12-25T10:00:00.5-03:30');");
    ElementId id = shop.Add("call.id"), at = shop.Add("call.at");
    // A final Z is dropped from the shown value, whereas other zones stay, since without them the
    // time would be a different one.
    EXPECT_EQ(shop.Ask(at, id, equalTo, "1"), "2026-12-24 10:00:00");
    EXPECT_EQ(shop.Ask(at, id, greaterThan, "1"),
              "2026-12-24 10:00:00+01:00,2026-12-24 10:00:00+05:00,2026-12-25T10:00:00.5-03:30");
    // Rows 1 to 3 show the same clock time and differ only in the zone, so the zone has to take
    // part in the comparison.
    EXPECT_EQ(shop.Ask(id, at, equalTo, "2026-12-24 10:00:00+05:00"), "3");
    EXPECT_EQ(shop.Ask(id, at, inList,
                       std::vector<std::string>{"2026-12-25T10:00:00.5-03:30", "2026-12-24 10:00:00+01:00"}),
              "2,4");
    // The day is taken as it is written, whatever the zone behind it.
    EXPECT_EQ(shop.Ask(id, at, equalTo, "2026-12-24"), "1,2,3") << "all of the day";
    EXPECT_EQ(shop.Ask(id, at, equalTo, "2026-12-24 10:00:00Z"), "1");
    // In UTC, row 2 is at 09:00 and row 3 at 05:00 of the same day, both before the 10:00 asked
    // for, and row 1 is equal to it.
    EXPECT_EQ(shop.Ask(id, at, greaterThan, "2026-12-24T10:00:00+00:00"), "4") << "others are earlier";
}

// The one small amount comes after 1500 rows of 0.5, so a look at the first rows wouldn't show how
// many digits are needed. It must neither be rounded to 0 nor be written with an exponent.
TEST(ObjectType, KeepsTheDigitsOfSmallAndLongNumbers) {
    SqliteShop shop(
        "CREATE TABLE dose(id INTEGER, amount REAL, parts INTEGER, whole INTEGER);"
        "INSERT INTO dose SELECT value, 0.5, 3, 100000 FROM generate_series(1, 1500);"
        "INSERT INTO dose VALUES(2000, 0.0000123, 3, 100000);"
        "CREATE VIEW doses AS SELECT id, amount FROM dose;"
        "CREATE TABLE patient(id INTEGER, number NUMERIC);"
        "CREATE TABLE parcel(id INTEGER, bits FLOAT(53), whole NUMERIC(5), money DECIMAL(10,2));"
        "INSERT INTO parcel VALUES(1, 0.0123456, 0.0123456, 0.0123456);"
        "INSERT INTO patient VALUES(1, 12345678901234567), (2, 12345678901234568);");
    ElementId id = shop.Add("dose.id"), inView = shop.Add("doses.id");
    EXPECT_EQ(shop.Ask(shop.Add("sum(dose.amount)"), id, equalTo, "2000"), "0.0000123");
    EXPECT_EQ(shop.Ask(shop.Add("sum(doses.amount)"), inView, equalTo, "2000"), "0.0000123");
    // The CAST makes it a division of fractions, 3/100000; whole numbers would give 0.
    ElementId share =
        shop.Add("coalesce(CAST(sum(dose.parts) AS REAL)/sum(dose.whole), 0.0)", ColumnType::number);
    EXPECT_EQ(shop.Ask(share, id, equalTo, "2000"), "0.00003");
    // Both numbers are above 2^53, where a double can't hold every whole number. Read as doubles,
    // they would both end in 568.
    EXPECT_EQ(shop.Ask(shop.Add("patient.number"), shop.Add("patient.id"), lessThan, "3"),
              "12345678901234567,12345678901234568");
    ElementId parcel = shop.Add("parcel.id");
    // SQLite doesn't enforce the declared digits: NUMERIC(5) and DECIMAL(10,2) both hold
    // 0.0123456, so twice that has to come out in full for each declaration.
    for (const char* weight : {"parcel.bits", "parcel.whole", "parcel.money"})
        EXPECT_EQ(shop.Ask(shop.Add(weight + std::string("*2")), parcel, equalTo, "1"), "0.0246912")
            << weight;
}

// To MariaDB, "first name" is a text.
TEST(ObjectType, NamesColumnsAsItsDatabaseDoes) {
    MariaDbServer server(
        "CREATE TABLE client (`first name` TEXT);\nINSERT INTO client VALUES ('Ana'), ('Bo');\n");
    if (!server.IsRunning()) GTEST_SKIP() << "MariaDB isn't installed";
    TypedObjects shop(server.ConnectionText(), "");
    const ElementId name = shop.Add("client.\"first name\"", ColumnType::text);
    // The select quotes the column with double quotes, but MariaDB marks names with backticks, as
    // the CREATE TABLE does. The names that are found through the connection have to be set before
    // Ask writes the SQL.
    useNamesOf(shop.universe, namesFor(shop.universe, shop.connection));
    EXPECT_EQ(shop.Ask(name, name, differentFrom, "Bo"), "Ana");
}

TEST(ObjectType, TakesTypesFromServers) {
    // Each case is an object whose type the server decides. The values show the form expected in a
    // result: a UUID in capitals, a truth value as 1, a CHAR(10) without the blanks that fill it
    // up, and bits as a number.
    struct {
        const char* sql;
        const char* value;  // of the object, for the row with id 1
    } postgresCases[] = {{"thing.key", "D4C1E0AA-1111-4222-8333-ABCDEFABCDEF"},
                         {"thing.price > 3", "1"},
                         {"thing.code", "Rake"},
                         {"CAST(thing.data AS TEXT)", "{\"a\": [1]}"},
                         {"thing.started - date '2024-01-01'", "9"}},
      mariaDbCases[] = {{"thing.sold", "1"},
                        {"max(thing.sold)", "1"},
                        {"thing.flags", "50"},
                        {"nullif(thing.flags, 0)+0", "50"},
                        {"concat(thing.id, 'x')", "1x"}};
    PostgresServer postgres(
        "CREATE TABLE thing(id INT, key UUID, price NUMERIC(10,2), started DATE, size REAL, code CHAR(10), "
        "data JSON, cost MONEY);\n"
        "INSERT INTO thing VALUES(1, 'd4c1e0aa-1111-4222-8333-abcdefabcdef', 12.5, '2024-01-10', 0.35, "
        "'Rake', "
        "'{\"a\": [1]}', 1234.5);\n"
        "CREATE TABLE part(id INT);\nINSERT INTO part VALUES(1);\n");
    if (postgres.IsRunning()) {
        TypedObjects things(postgres.ConnectionText(), "");
        ElementId id = things.Add("thing.id");
        for (auto [sql, value] : postgresCases)
            EXPECT_EQ(things.Ask(things.Add(sql), id, equalTo, "1"), value) << sql;
        ElementId days = things.Add("thing.started - date '2024-01-01'");
        // As texts, '9' would come after '10' and nothing would be found.
        EXPECT_EQ(things.Ask(id, days, lessThan, "10"), "1") << "days are compared as numbers";
        // PostgreSQL counts the trailing blanks of a CHAR(10) when it matches a pattern, so they
        // have to be gone for "%ke" to fit "Rake".
        EXPECT_EQ(things.Ask(id, things.Add("thing.code"), matchesPattern, "%ke"), "1");
        // The operator ->> needs the JSON column itself, so the reference must bring in the plain
        // select even though the object is typed as text.
        things.Add("thing.data", ColumnType::text, "Data");
        EXPECT_EQ(things.Ask(things.Add("@Select(All\\Data)->>'a'", ColumnType::text), id, equalTo, "1"),
                  "[1]");
        // What the database can't compare, and amounts with a currency, need a CAST.
        for (const char* select : {"thing.data", "thing.cost", "sum(thing.cost)"})
            EXPECT_THROW(things.Ask(things.Add(select), id, equalTo, "1"), DatabaseError) << select;
        EXPECT_THROW(things.Ask(id, things.Add("thing.cost"), greaterThan, "1234.4"), DatabaseError);
        ElementId cost = things.Add("CAST(thing.cost AS NUMERIC)");
        EXPECT_EQ(things.Ask(cost, cost, greaterThan, "1234.4"), "1234.5");
    }
    MariaDbServer mariaDb(
        "CREATE TABLE thing(id INT, sold BIT(1), flags BIT(8), size FLOAT, note TEXT, code VARBINARY(9));\n"
        "INSERT INTO thing VALUES(1, 1, 50, 0.35, repeat('a', 300), x'4142ff'), "
        "(2, 0, 9, 0.5, repeat('b', 9000), 'AB');\n");
    if (mariaDb.IsRunning()) {
        TypedObjects things(mariaDb.ConnectionText(), "");
        ElementId id = things.Add("thing.id");
        for (auto [sql, value] : mariaDbCases)
            EXPECT_EQ(things.Ask(things.Add(sql), id, equalTo, "1"), value) << sql;
        // The same bits work in the cases above once +0 turns them into a number.
        for (const char* select : {"nullif(thing.flags, 0)", "max(thing.flags)"})
            EXPECT_THROW(things.Ask(things.Add(select), id, equalTo, "1"), DatabaseError) << select;
        EXPECT_EQ(things.Ask(id, things.Add("thing.sold"), equalTo, "0"), "2");
        EXPECT_EQ(things.Ask(id, things.Add("thing.flags"), lessThan, "10"), "2");
        // The texts of 300 and 9000 characters have to arrive whole, however long they are.
        EXPECT_EQ(things.Ask(things.Add("thing.note"), id, lessThan, "3"),
                  std::string(300, 'a') + ',' + std::string(9000, 'b'));
        // A FLOAT holds 0.35 only roughly; widening it to a double must not bring out the extra
        // digits.
        EXPECT_EQ(things.Ask(things.Add("thing.size", ColumnType::other), id, lessThan, "3"), "0.35,0.5");
        // The bytes 41 42 are the letters AB and are shown as such, but 4142ff isn't readable text
        // and appears as its hexadecimal digits. It sorts second because it begins with the same
        // two bytes.
        EXPECT_EQ(things.Ask(things.Add("thing.code"), id, lessThan, "3"), "AB,4142ff")
            << "as macros read it";
    }
    // Stands at the end so that a server that does run is still tested; a skip at the start would
    // leave out both.
    if (!postgres.IsRunning() || !mariaDb.IsRunning()) GTEST_SKIP() << "a server isn't installed";
}

}  // namespace
}  // namespace reporting
