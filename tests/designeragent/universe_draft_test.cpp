/*
 * Checks how a draft grows into a universe. Tables added from the database become classes with
 * objects, measures go into a class of their own, Finish adds joins and clears out what is unused,
 * and TakeFinishBack returns to the state before it. Some tests first create further tables in
 * shop.db with the sqlite3 program, which must be installed, and only then read their columns
 * through the fixture's connection.
 */
#include "designeragent/wizard/universe_draft.h"

#include <gtest/gtest.h>

#include <set>

#include "reporting/databases/catalogue.h"
#include "reporting/shop.h"
#include "reporting/universe/open_loops.h"

using namespace reporting;

namespace {

class UniverseDraftTest : public testing::Test {
protected:
    UniverseDraftTest() { draft.Begin({.name = "Trade", .connectionText = text}); }

    // Reads the columns from the database at the time of the call, so the table must exist by
    // then.
    DraftTable TableOf(const std::string& name) {
        CatalogueTable table;
        table.name = name;
        return {name, Catalogue(connection).Columns(table)};
    }

    // The order of these members matters: text is taken from shop, connection needs both, and the
    // constructor passes text to the draft.
    Shop shop;
    std::string text = shop.Universe().Definition().connectionText;
    Connection connection{text, shop.folder.Path("")};
    UniverseDraft draft;
};

}  // namespace

TEST_F(UniverseDraftTest, GetsClassesAndJoinsOfItsTables) {
    std::vector<DraftTable> tables;
    for (const char* name : {"customer", "orders", "order_line", "product", "region"})
        tables.push_back(TableOf(name));
    draft.AddTables(tables);
    DraftTable product = TableOf("product");
    product.chosen = {2};  // which is there already
    draft.AddTables({product});
    const ElementId measure = draft.AddMeasure(Measure::count, product, product.columns[0]);
    // Leaves the class of measures empty, so that Finish has something to clear away.
    draft.Change([&](Universe& universe) { universe.Remove({{ElementKind::object, measure}}); });
    // This reference is read again after Change, Finish and TakeFinishBack, so the draft must keep
    // working on the same Universe object.
    const Universe& made = draft.Universe();
    // The objects are collected first and removed together, so the class's list does not change
    // while it is walked through.
    Selection region;
    for (ElementId object : (*made.Classes().FindByName("region"))->objects)
        region.insert({ElementKind::object, object});
    draft.Change([&](Universe& universe) { universe.Remove(region); });

    // Two things go: the empty class of measures and the table region, whose objects were removed
    // above. Three joins then connect the four tables that remain.
    draft.Finish(UniverseDraft::FindJoins(made, connection));
    EXPECT_EQ(made.Objects().Count(), 20u);
    EXPECT_FALSE(made.Classes().FindByName("Trade measures"));
    EXPECT_EQ(made.Tables().Count(), 4u);  // without region, which nothing uses
    EXPECT_EQ(made.Joins().Count(), 3u);
    EXPECT_TRUE(findOpenLoops(made).empty());
    auto document = draft.Result();
    // The finished document has nothing to undo but counts as modified.
    EXPECT_EQ(document->UndoName(), "");
    EXPECT_TRUE(document->IsModified());

    draft.TakeFinishBack();
    // Taking back restores the table region and the empty class as well as removing the joins.
    EXPECT_EQ(made.Tables().Count(), 5u);
    EXPECT_EQ(made.Joins().Count(), 0u);
    EXPECT_TRUE(made.Classes().FindByName("Trade measures"));
}

TEST_F(UniverseDraftTest, TakesBackWhatWasDoneBeforeTheFirstMeasure) {
    const DraftTable product = TableOf("product");
    draft.AddTables({product});
    draft.AddMeasure(Measure::count, product, product.columns[0]);
    // The first undo takes back the measure together with the class made for it, the second the
    // table's class.
    draft.Undo();
    EXPECT_EQ(draft.Universe().Classes().Count(), 1u);
    draft.Undo();
    EXPECT_EQ(draft.Universe().Classes().Count(), 0u);
    draft.Redo();
    draft.Redo();
    draft.AddMeasure(Measure::largest, product, product.columns[0]);
    // After undoing and redoing, the new measure must find the class that is there again and not
    // make another one.
    EXPECT_EQ((*draft.Universe().Classes().Find(draft.MeasuresClass()))->objects.size(), 2u);
}

TEST_F(UniverseDraftTest, GoesByDeclaredKeysWhereThereAreAny) {
    // Only person and bill declare foreign keys. The key of good is called good_no, and stock has
    // a column of that name. The last column of stock has a name that looks like a function call,
    // and adding the table must cope with it.
    const char* tables =
        "CREATE TABLE person (id INT PRIMARY KEY, name TEXT, boss INT REFERENCES person(id));"
        "CREATE TABLE bill (id INT PRIMARY KEY, payer INT REFERENCES person(id), name TEXT);"
        "CREATE TABLE note (id INT, words TEXT);"  // about a person or a bill
        "CREATE TABLE good (good_no INT PRIMARY KEY, label TEXT);"
        "CREATE TABLE stock (id INT PRIMARY KEY, good_no INT, \"@Select(x\\y)\" INT)";
    // The shell gets the statements in single quotes, so they must not contain any themselves.
    ASSERT_EQ(std::system(("sqlite3 shop.db '" + std::string(tables) + "'").c_str()), 0);
    // Takes the end back after reading the joins, so that more tables can be added and it can be
    // called again.
    auto join = [&] {
        draft.Finish(UniverseDraft::FindJoins(draft.Universe(), connection));
        std::string texts;
        for (const Join* made : draft.Universe().Joins()) texts += (*made)->text + ' ';
        draft.TakeFinishBack();
        return texts;
    };
    draft.AddTables({TableOf("good"), TableOf("stock")});
    EXPECT_EQ(join(), "stock.good_no=good.good_no ");
    draft.AddTables({TableOf("person"), TableOf("bill"), TableOf("note")});
    // person.boss refers to its own table, so the join leads to an alias, boss. note gets no join,
    // as a column that is merely called id is no sign of one.
    EXPECT_EQ(join(), "stock.good_no=good.good_no person.boss=boss.id bill.payer=person.id ");
}

// Also where other keys lead to the same tables, but not for a column that has a key of its own.
TEST_F(UniverseDraftTest, GoesByNamesWhereKeysAreMissing) {
    // sale.good_no and sale.client_id have no declared key and are joined by their names, even
    // though price_id and seller_id already lead towards the same tables. labels gets no joins:
    // label.id is no primary key, and its client_id is a text while client.id is a number.
    const char* tables =
        "CREATE TABLE client (id INT PRIMARY KEY, name TEXT);"
        "CREATE TABLE good (good_no INT PRIMARY KEY, label TEXT);"
        "CREATE TABLE price (id INT PRIMARY KEY, good_no INT REFERENCES good(good_no));"
        "CREATE TABLE sale (id INT PRIMARY KEY, good_no INT, client_id INT,"
        " seller_id INT REFERENCES client(id), price_id INT REFERENCES price(id));"
        "CREATE TABLE label (id INT, code TEXT);"
        "CREATE TABLE labels (id INT PRIMARY KEY, label_id INT, client_id TEXT)";
    ASSERT_EQ(std::system(("sqlite3 shop.db '" + std::string(tables) + "'").c_str()), 0);
    for (const char* name : {"client", "good", "price", "sale", "label", "labels"})
        draft.AddTables({TableOf(name)});
    draft.Finish(UniverseDraft::FindJoins(draft.Universe(), connection));
    // A set, as the order of the joins does not matter here.
    std::set<std::string> joins;
    for (const Join* join : draft.Universe().Joins()) joins.insert((*join)->text);
    EXPECT_EQ(joins, (std::set<std::string>{"sale.good_no=good.good_no", "price.good_no=good.good_no",
                                            "sale.client_id=client.id", "sale.price_id=price.id",
                                            "sale.seller_id=client.id"}));
}

TEST_F(UniverseDraftTest, GivesAliasesOfKeysAClass) {
    const char* tables =
        "CREATE TABLE person (id INT PRIMARY KEY, name TEXT, boss_id INT REFERENCES person(id))";
    ASSERT_EQ(std::system(("sqlite3 shop.db '" + std::string(tables) + "'").c_str()), 0);
    draft.AddTables({TableOf("person")});
    draft.Finish(UniverseDraft::FindJoins(draft.Universe(), connection));
    // The alias is called boss, from boss_id without its ending. Its class gives access to the
    // name of the boss beside that of the person.
    ASSERT_TRUE(draft.Universe().FindObject("boss", "name"));
    EXPECT_EQ((*draft.Universe().FindObject("boss", "name"))->select, "boss.name");
}

TEST_F(UniverseDraftTest, KeepsTheLastStepWhenItsEndChangedNothing) {
    draft.AddTables({TableOf("region")});
    std::size_t objects = draft.Universe().Objects().Count();
    // With a single table and no joins there is nothing to change. TakeFinishBack must notice
    // that, or it would undo the adding of the table instead.
    draft.Finish({});
    draft.TakeFinishBack();
    EXPECT_EQ(draft.Universe().Objects().Count(), objects);
}

TEST_F(UniverseDraftTest, MeasuresColumns) {
    DraftTable product = TableOf("product"), customer = TableOf("customer");
    // The name must be among the table's columns, as what is found is dereferenced at once.
    auto column = [](const DraftTable& table, const std::string& name) {
        return *std::ranges::find(table.columns, name, &TableColumn::name);
    };
    EXPECT_TRUE(draft.AddMeasure(Measure::sum, product, column(product, "unit_price")));
    // Refused because the same measure is there already, and the next one because category cannot
    // be summed up.
    EXPECT_FALSE(draft.AddMeasure(Measure::sum, product, column(product, "unit_price")));
    EXPECT_FALSE(draft.AddMeasure(Measure::sum, product, column(product, "category")));
    EXPECT_TRUE(draft.AddMeasure(Measure::count, customer, column(customer, "city")));
    const Universe& made = draft.Universe();
    ASSERT_TRUE(made.FindObject("Trade measures", "Sum of unit_price"));
    EXPECT_EQ((*made.FindObject("Trade measures", "Sum of unit_price"))->select, "sum(product.unit_price)");
    EXPECT_EQ((*made.FindObject("Trade measures", "Number of city"))->select,
              "count(distinct customer.city)");

    // The connection text is the same, so the draft keeps its contents and takes over the new
    // parameter. From here on a count is made without distinct.
    draft.Begin({.name = "Trade", .connectionText = text, .connectionParameters = {{"NO_DISTINCT", "Yes"}}});
    // Borrows the columns of customer for another table name. "Number of city" is taken, so the
    // new measure gets the name of its table added.
    EXPECT_TRUE(draft.AddMeasure(Measure::count, {"supplier", customer.columns}, column(customer, "city")));
    EXPECT_EQ((*made.FindObject("Trade measures", "Number of city in supplier"))->select,
              "count(supplier.city)");
    EXPECT_TRUE(made.FindObject("Trade measures", "Number of city"));
}

TEST_F(UniverseDraftTest, QuotesWhatIsNoPlainName) {
    ASSERT_EQ(std::system("sqlite3 shop.db 'CREATE TABLE \"order items\" (\"unit price\" DECIMAL(9,2))'"), 0);
    DraftTable items = TableOf("order items");
    draft.AddTables({items});
    draft.AddMeasure(Measure::sum, items, items.columns[0]);
    for (const char* name : {"unit price", "Sum of unit price"}) {
        // The column's object is in class 1, made for the table, and the measure in class 2.
        const Object* object = draft.Universe().Objects().FindByName(name, name[0] == 'u' ? 1 : 2);
        ASSERT_TRUE(object) << name;
        // Running the query shows that the names are quoted in a way that the database accepts.
        EXPECT_NO_THROW(connection.Read("SELECT " + (*object)->select + " FROM \"order items\"")) << name;
    }
}

TEST_F(UniverseDraftTest, LosesItsContentsWithItsConnection) {
    // An empty draft has nothing to lose, whatever the connection.
    EXPECT_FALSE(draft.LosesContentsBy({.name = "Trade", .connectionText = "DSN=other"}));
    draft.AddTables({TableOf("region")});
    EXPECT_FALSE(draft.LosesContentsBy({.name = "Sales", .connectionText = text}));
    // LosesContentsBy only answers the question. It takes Begin with the other connection to empty
    // the draft.
    EXPECT_TRUE(draft.LosesContentsBy({.name = "Trade", .connectionText = "DSN=other"}));
    draft.Begin({.name = "Trade", .connectionText = "DSN=other"});
    EXPECT_EQ(draft.Universe().Tables().Count(), 0u);
}
