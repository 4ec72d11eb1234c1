#include "designeragent/joins/join_detection.h"

#include <gtest/gtest.h>

#include "designeragent/joins/join_proposals.h"
#include "reporting/databases/catalogue.h"
#include "reporting/shop.h"
#include "reporting/universe/join_text.h"

using namespace reporting;

namespace {

class JoinDetection : public testing::Test {
protected:
    ElementId Add(const char* name, const std::vector<TableColumn>& columns) {
        return universe.Tables().Add({.name = name, .columns = columns}).Id();
    }
    std::string Found(JoinSearch search) {
        if (search.tables.empty()) {
            for (const Table* table : universe.Tables()) search.tables.push_back(table->Id());
        }
        std::string texts;
        for (const JoinValues& join : detectJoins(universe, connection, search))
            texts += join.text +
                     (search.asksForCardinalities ? " " + std::to_string(int(join.cardinality)) : "") + '\n';
        return texts;
    }

    void AddFromDatabase(const std::vector<const char*>& tables) {
        for (const char* name : tables) {
            CatalogueTable table;
            table.name = name;
            Add(name, Catalogue(connection).Columns(table));
        }
    }

    Shop shop;
    Universe universe;
    Connection connection{shop.Universe().Definition().connectionText, shop.folder.Path("")};
};

}  // namespace

TEST_F(JoinDetection, GoesByNames) {
    Add("T1", {{"a"}, {"b"}});
    Add("T2", {{"a"}, {"b"}});
    ElementId third = Add("T3", {{"a"}, {"c", ColumnType::number}});
    universe.Tables().Add({.name = "T4", .aliasOf = third});
    universe.Joins().Add(makeJoin(universe, "T1.a=T2.a"));
    EXPECT_EQ(Found({.tables = {third}}), "T3.a=T1.a\nT3.a=T2.a\n");
    EXPECT_EQ(Found({.strategy = JoinStrategy::none}), "");

    Add("T5", {{"c", ColumnType::number}});
    EXPECT_EQ(Found({.tables = {third}, .strategy = JoinStrategy::numbersAlone}), "T3.c=T5.c\n");
}

TEST_F(JoinDetection, AsksOneOfTheColumnsToBeAKey) {
    using enum ColumnKey;
    Add("customer", {{"id", ColumnType::number, primary}, {"city", ColumnType::text, none}});
    Add("orders", {{"id", ColumnType::number, foreign}, {"city", ColumnType::text, none}});
    EXPECT_EQ(Found({}), "customer.id=orders.id\n");
    EXPECT_EQ(Found({.strategy = JoinStrategy::namesAlone}), "");  // two names are no sign
}

TEST_F(JoinDetection, LeavesOutWhatClosesACircle) {
    Add("region", {{"code"}});
    Add("country", {{"code"}, {"land"}});
    Add("city", {{"code"}, {"town"}});
    Add("lands", {{"land"}});
    Add("towns", {{"town"}});
    EXPECT_EQ(
        Found({}),
        "region.code=country.code\nregion.code=city.code\ncountry.land=lands.land\ncity.town=towns.town\n");
}

TEST_F(JoinDetection, FindsTheJoinsOfTheShopInItsDatabase) {
    AddFromDatabase({"customer", "orders", "order_line", "product"});
    // 2: one to many, 3: many to one
    EXPECT_EQ(Found({.strategy = JoinStrategy::sameNames, .asksForCardinalities = true}),
              "customer.customer_id=orders.customer_id 2\norders.order_id=order_line.order_id 2\n"
              "order_line.product_id=product.product_id 3\n");
    EXPECT_EQ(Found({.strategy = JoinStrategy::foreignKeys, .asksForCardinalities = true}),
              "orders.customer_id=customer.customer_id 3\norder_line.product_id=product.product_id 3\n"
              "order_line.order_id=orders.order_id 3\n");
}

TEST_F(JoinDetection, FindsTheKeysThatLeadToASingleTable) {
    AddFromDatabase({"customer", "orders", "order_line"});
    ElementId customer = universe.FindTable("customer")->Id();
    universe.ModifyDefinition([](UniverseDefinition& definition) { definition.joinStrategy = "None"; });
    EXPECT_EQ(countOverlookedKeys(universe, connection, {customer}, {}), 1u);
    universe.ModifyDefinition(
        [](UniverseDefinition& definition) { definition.joinStrategy = "Foreign keys"; });
    std::vector<JoinValues> proposals = proposeJoins(universe, connection, {customer});
    ASSERT_EQ(proposals.size(), 1u);
    EXPECT_EQ(proposals[0].text, "orders.customer_id=customer.customer_id");
}

TEST_F(JoinDetection, JoinsOfAKeyOfSeveralColumnsHoldTogether) {
    const char* tables =
        "CREATE TABLE bill (firm INT, no INT, PRIMARY KEY (firm, no));"
        "CREATE TABLE bill_line (id INT PRIMARY KEY, firm INT, bill_no INT,"
        " FOREIGN KEY (firm, bill_no) REFERENCES bill(firm, no))";
    ASSERT_EQ(std::system(("sqlite3 shop.db '" + std::string(tables) + "'").c_str()), 0);
    AddFromDatabase({"bill", "bill_line"});
    EXPECT_EQ(Found({.strategy = JoinStrategy::foreignKeys, .asksForCardinalities = true}),
              "bill_line.firm=bill.firm 3\nbill_line.bill_no=bill.no 3\n");
}

TEST_F(JoinDetection, KnowsTablesThatKeysNameInOtherLetterCase) {
    const char* tables =
        "CREATE TABLE County (Id INTEGER PRIMARY KEY);"
        "CREATE TABLE town (id INTEGER PRIMARY KEY, area INT REFERENCES county(ID), land INT REFERENCES "
        "COUNTY)";
    ASSERT_EQ(std::system(("sqlite3 shop.db '" + std::string(tables) + "'").c_str()), 0);
    AddFromDatabase({"County", "town"});
    EXPECT_EQ(Found({.strategy = JoinStrategy::foreignKeys}), "town.land=County.Id\ntown.area=County.Id\n");
}

TEST_F(JoinDetection, JoinsATableThatRefersToItselfWithAnAlias) {
    const char* person = "CREATE TABLE person (id INTEGER PRIMARY KEY, boss INT REFERENCES person)";
    ASSERT_EQ(std::system(("sqlite3 shop.db '" + std::string(person) + "'").c_str()), 0);
    AddFromDatabase({"person"});
    EXPECT_TRUE(proposeJoins(universe, connection, {1}).empty());
    EXPECT_EQ(countOverlookedKeys(universe, connection, {1}, {}), 1u);

    universe.ModifyDefinition(
        [](UniverseDefinition& definition) { definition.joinStrategy = "Foreign keys"; });
    std::vector<JoinValues> proposals = proposeJoins(universe, connection, {1});
    ASSERT_EQ(proposals.size(), 1u);
    addJoins(universe, proposals);
    EXPECT_EQ((**universe.Joins().begin())->text, "person.boss=boss.id");
    EXPECT_TRUE((*universe.FindTable("boss"))->IsAlias());
    removeOutdatedProposals(universe, proposals);
    EXPECT_TRUE(proposals.empty());
    EXPECT_EQ(Found({.strategy = JoinStrategy::foreignKeys}), "");
}

TEST_F(JoinDetection, TellsLikelyJoinsFromNamesakes) {
    const char* tables =
        "CREATE TABLE visit (id INT PRIMARY KEY, film_id INT, language_id INT, code INT);"
        "CREATE TABLE film (film_id INT PRIMARY KEY);"
        "CREATE TABLE film_text (film_id INT, language_id INT, PRIMARY KEY (film_id, language_id));"
        "CREATE TABLE label (code INT PRIMARY KEY)";
    ASSERT_EQ(std::system(("sqlite3 shop.db '" + std::string(tables) + "'").c_str()), 0);
    AddFromDatabase({"visit", "film", "film_text", "label"});
    universe.Tables().Add({.name = "first_film", .aliasOf = universe.FindTable("film")->Id()});
    std::vector<ElementId> all;
    for (const Table* table : universe.Tables()) all.push_back(table->Id());
    std::vector<JoinValues> proposals = proposeJoins(universe, connection, all);
    std::string likely, others;
    std::vector<std::size_t> places = likelyAmong(proposals, universe, connection, all);
    for (std::size_t place = 0; place < proposals.size(); ++place)
        (std::ranges::count(places, place) ? likely : others) += proposals[place].text + ' ';
    EXPECT_EQ(likely, "visit.film_id=film.film_id film.film_id=film_text.film_id ");
    EXPECT_EQ(others, "label.code=visit.code first_film.film_id=visit.film_id ");
}

TEST_F(JoinDetection, OffersNoJoinOfKeysThatLeadToAThirdTable) {
    const char* tables =
        "CREATE TABLE vet (vet_id INT PRIMARY KEY);"
        "CREATE TABLE skill (vet_id INT PRIMARY KEY REFERENCES vet, name TEXT);"
        "CREATE TABLE visit (id INT PRIMARY KEY, vet_id INT REFERENCES vet, person_id INT);"
        "CREATE TABLE passport (person_id INT PRIMARY KEY);"
        "CREATE TABLE person (no INT PRIMARY KEY)";
    ASSERT_EQ(std::system(("sqlite3 shop.db '" + std::string(tables) + "'").c_str()), 0);
    AddFromDatabase({"vet", "skill", "visit", "passport", "person"});
    for (JoinStrategy strategy : {JoinStrategy::sameNames, JoinStrategy::namesAlone})
        EXPECT_EQ(Found({.strategy = strategy}), "vet.vet_id=skill.vet_id\nvet.vet_id=visit.vet_id\n");
}

TEST_F(JoinDetection, TellsWhichProposalsRepeatRows) {
    const char* tables =
        "CREATE TABLE skill (vet_id INT, name TEXT, PRIMARY KEY (vet_id, name));"
        "CREATE TABLE visit (id INT PRIMARY KEY, vet_id INT, room_id INT);"
        "CREATE TABLE room (room_id INT PRIMARY KEY);"
        "CREATE TABLE room_text (room_id INT PRIMARY KEY)";
    ASSERT_EQ(std::system(("sqlite3 shop.db '" + std::string(tables) + "'").c_str()), 0);
    AddFromDatabase({"skill", "visit", "room", "room_text"});
    std::string texts;
    for (const JoinValues& join : proposeJoins(universe, connection, {1, 2, 3, 4}))
        texts += join.text + (join.cardinality == Cardinality::manyToMany ? " repeats\n" : "\n");
    EXPECT_EQ(
        texts,
        "skill.vet_id=visit.vet_id repeats\nvisit.room_id=room.room_id\nroom.room_id=room_text.room_id\n");
}

TEST_F(JoinDetection, LetsNamesLeadToTheTablesThatTheyAreAbout) {
    using enum ColumnKey;
    using enum ColumnType;
    Add("film", {{"film_id", number, primary}, {"key", text, none}});
    Add("film_text", {{"film_id", number, primary}, {"story", text, none}});
    Add("copy", {{"id", number, primary}, {"film_id", number, foreign}});
    Add("note", {{"id", number, none}, {"key", text, primary}});
    EXPECT_EQ(Found({.strategy = JoinStrategy::namesOfKeys}),
              "film.film_id=film_text.film_id\nfilm.film_id=copy.film_id\n");
    EXPECT_EQ(Found({.tables = {2}, .strategy = JoinStrategy::namesOfKeys}),
              "film_text.film_id=film.film_id\n");
    EXPECT_NE(Found({}).find("film.\"key\"=note.\"key\""), std::string::npos);  // for who wants them
}

TEST_F(JoinDetection, LetsNamesTellTheKeysOfImportedTables) {
    using enum ColumnKey;
    using enum ColumnType;
    Add("members", {{"Member No", text, none}, {"Name", text, none}});
    Add("fees", {{"Fee No", text, none}, {"Member No", text, none}, {"team_id", text, none}});
    Add("teams", {{"ID", text, none}, {"Name", text, none}});
    EXPECT_EQ(Found({.strategy = JoinStrategy::namesOfKeys}),
              "members.\"Member No\"=fees.\"Member No\"\nfees.team_id=teams.ID\n");
    Add("member", {{"Member No", text, primary}});  // a declared key counts more
    EXPECT_EQ(Found({.tables = {2}, .strategy = JoinStrategy::namesOfKeys}),
              "fees.\"Member No\"=member.\"Member No\"\nfees.team_id=teams.ID\n");
}

TEST_F(JoinDetection, PrefersWholeKeysToPartsOfThem) {
    const char* tables =
        "CREATE TABLE bill (bill_id INT PRIMARY KEY);"
        "CREATE TABLE bill_line (bill_id INT REFERENCES bill, line INT, PRIMARY KEY (bill_id, line));"
        "CREATE TABLE bill_line_note (bill_id INT, line INT, words TEXT, PRIMARY KEY (bill_id, line));"
        "CREATE TABLE parcel (id INT PRIMARY KEY, bill_id INT, line INT);"
        "CREATE TABLE refund_line (refund_no INT, line INT, bill_id INT, PRIMARY KEY (refund_no, line));"
        "CREATE TABLE bill_text (bill_id INT, language_id INT, PRIMARY KEY (bill_id, language_id));"
        "CREATE TABLE visit (id INT PRIMARY KEY, bill_id INT, language_id INT);"
        "CREATE TABLE dish_text (id INT, language_id INT, PRIMARY KEY (id, language_id));"
        "CREATE VIEW guest AS SELECT id, language_id FROM visit;"
        "CREATE TABLE bill_fee (bill_id INT, number INT, PRIMARY KEY (bill_id, number));"
        "CREATE TABLE payment (payment_id INT PRIMARY KEY, bill_id INT, number INT);"
        "CREATE VIEW revenue AS SELECT bill_id, line, 1 AS amount FROM bill_line;"
        "INSERT INTO bill VALUES (1), (2); INSERT INTO bill_line VALUES (1, 1), (1, 2), (2, 1)";
    ASSERT_EQ(std::system(("sqlite3 shop.db '" + std::string(tables) + "'").c_str()), 0);
    AddFromDatabase({"bill", "bill_line", "revenue"});
    const std::string whole = "revenue.bill_id=bill_line.bill_id and revenue.line=bill_line.line";
    EXPECT_EQ(joinByNamesOfKeys(universe, 1, 3), "bill.bill_id=revenue.bill_id");
    EXPECT_EQ(joinByNamesOfKeys(universe, 2, 3), whole);
    EXPECT_EQ(Found({}), "bill.bill_id=bill_line.bill_id\nbill.bill_id=revenue.bill_id\n" + whole + '\n');
    EXPECT_EQ(Found({.tables = {2, 3}, .strategy = JoinStrategy::namesOfKeys, .asksForCardinalities = true}),
              whole + " 1\nbill_line.bill_id=bill.bill_id 3\nrevenue.bill_id=bill.bill_id 3\n");

    AddFromDatabase({"bill_line_note", "parcel", "refund_line", "bill_text", "visit", "dish_text", "guest",
                     "bill_fee", "payment"});
    JoinSearch search{.strategy = JoinStrategy::namesOfKeys};
    for (const Table* table : universe.Tables()) search.tables.push_back(table->Id());
    std::string joined;
    for (const JoinValues& join : detectJoins(universe, connection, search)) {
        if (join.ends[0].columns.size() > 1)
            joined += (*universe.Tables().Find(join.ends[0].table))->name + ' ';
    }
    EXPECT_EQ(joined, "revenue bill_line_note parcel ");
}

TEST_F(JoinDetection, GivesAliasesOnlyToTablesThatReferToThemselves) {
    const std::string tables =
        "CREATE TABLE team (id INTEGER PRIMARY KEY, manager_id INT REFERENCES worker(id));"
        "CREATE TABLE worker (id INTEGER PRIMARY KEY, team_id INT REFERENCES team(id));"
        "CREATE TABLE part (firm INT, no INT, whole_no INT, PRIMARY KEY (firm, no),"
        " FOREIGN KEY (firm, whole_no) REFERENCES part(firm, no))";
    ASSERT_EQ(std::system(("sqlite3 shop.db '" + tables + "'").c_str()), 0);
    AddFromDatabase({"team", "worker", "part"});
    JoinSearch search{.strategy = JoinStrategy::foreignKeys, .asksForCardinalities = true};
    for (const Table* table : universe.Tables()) search.tables.push_back(table->Id());
    addJoins(universe, detectJoins(universe, connection, search));
    std::string texts;
    for (const Join* join : universe.Joins())
        texts += (*join)->text + ' ' + std::to_string(int((*join)->cardinality)) + '\n';
    EXPECT_EQ(texts,
              "team.manager_id=worker.id 3\nworker.team_id=team.id 3\n"
              "part.firm=part2.firm and part.whole_no=part2.no 3\n");
}
