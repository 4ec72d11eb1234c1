/*
 * Tests which joins a query takes between its tables where several ways lead from one to another.
 * A test fills a small database with rows chosen so that a wrong way gives other lines, declares
 * joins, names objects, and compares the lines that Rows returns. A refusal comes back as a line
 * too, so it is compared like a row or by a part of its text. Contexts, aliases and the answer to
 * the question for a context then narrow the choice. Some tests pick joins and contexts by their
 * position, so the order of the Join and Add calls matters there.
 */
#include <gtest/gtest.h>

#include "reporting/universe/open_loops.h"
#include "small_universe.h"

namespace reporting {
namespace {

// As they are read from a database: what is in two keys counts as a foreign one.
void markKeys(Universe& universe) {
    for (const Table* table : universe.Tables()) {
        // Tables that are added later stay unmarked, so the call belongs after the last AddTable.
        // The name "id" doesn't end with "_id", so the two checks don't overlap. A link table such
        // as train_wagon gets foreign keys and no primary one.
        universe.Tables().Modify(table->Id(), [](TableValues& values) {
            for (TableColumn& column : values.columns)
                column.key = column.name == "id"            ? ColumnKey::primary
                             : column.name.ends_with("_id") ? ColumnKey::foreign
                                                            : ColumnKey::none;
        });
    }
}

// Each table has a key to its organization, as in systems that many firms share.
TEST(Routes, FollowKeysRatherThanShorterWaysOverASharedTable) {
    SmallUniverse universe;
    universe.AddTable("organization(id,name)", "(1,'Acme')");
    universe.AddTable("provider(id,organization_id,name)", "(1,1,'Card'),(2,1,'Bank')");
    universe.AddTable("method(id,provider_id)", "(1,1),(2,2)");
    // Fees 2 and 3 are both for method 2, which belongs to the bank: 20 + 5 = 25. By the
    // organization, both providers would get 10 + 20 + 5 = 35.
    universe.AddTable("fee(id,organization_id,method_id,amount)", "(1,1,1,10),(2,1,2,20),(3,1,2,5)");
    universe.AddTable("contact(provider_id,person)", "(1,'Ann'),(1,'Bob'),(2,'Cid')");
    universe.AddTable("refund(organization_id,method_id,amount)", "(1,1,1)");
    // Joins are picked by position below, from 0 for this one to 6 for the method of a refund, so
    // new ones belong at the end.
    universe.Join("provider.organization_id=organization.id");
    universe.Join("method.provider_id=provider.id");
    universe.Join("fee.organization_id=organization.id");
    universe.Join("fee.method_id=method.id");
    universe.Join("contact.provider_id=provider.id");
    universe.Join("refund.organization_id=organization.id");
    universe.Join("refund.method_id=method.id");
    universe.Object("Organization", "organization.name");
    universe.Object("Provider", "provider.name");
    universe.Object("Person", "contact.person");
    universe.Object("Fee", "fee.id");
    universe.Object("Amount", "sum(fee.amount)");
    universe.Object("Refunded", "sum(refund.amount)");
    // A missing total shows as "?": the one refund is for method 1, so the bank has none. Ann and
    // Bob are contacts of the same provider, so both stand beside the same 10.
    const std::pair<std::vector<std::string>, Lines> cases[] = {
        {{"Provider", "Amount"}, {"Bank 25", "Card 10"}},
        {{"Organization", "Provider", "Amount"}, {"Acme Bank 25", "Acme Card 10"}},
        {{"Provider", "Amount", "Refunded"}, {"Bank 25 ?", "Card 10 1"}},
        {{"Person", "Amount"}, {"Ann 10", "Bob 10", "Cid 25"}},  // each with the fees of his provider
        {{"Fee", "Provider"}, {"1 Card", "2 Bank", "3 Bank"}},
        {{"Organization", "Person"}, {"Acme Ann", "Acme Bob", "Acme Cid"}},
    };
    for (const auto& [results, rows] : cases) EXPECT_EQ(universe.Rows(universe.Ask(results)), rows);

    // Over their organization alone, each provider would have all fees.
    auto& joins = universe.universe.Joins();
    // This context has just the keys to the organization, the next one just those that lead over
    // the method. Neither has the whole way from a fee to its provider and on to the organization.
    ElementId context =
        universe.universe.Contexts().Add({.name = "Fees", .joins = {joins[0].Id(), joins[2].Id()}}).Id();
    universe.universe.Contexts().Add({.name = "Methods", .joins = {joins[1].Id(), joins[3].Id()}});
    EXPECT_EQ(
        universe.Rows(universe.Ask({"Provider", "Organization", "Amount"})),
        Lines{"No context has all joins that lead from \"fee\" to \"provider\", \"organization\". In the "
              "universe, put them into one."});
    // The first context goes by its saved id, the second by its position, so what follows starts
    // without contexts.
    universe.universe.Contexts().Remove({context, universe.universe.Contexts()[1].Id()});

    universe.AddAlias("payer", "provider");
    // Methods now lead to the alias, while "Provider" still names the table itself. That table
    // could be reached over the organization, but not as the provider of a fee, so the query is
    // refused and the message names the alias.
    universe.universe.Joins().Modify(universe.universe.Joins()[1].Id(), [&](JoinValues& join) {
        join = makeJoin(universe.universe, "method.provider_id=payer.id", Cardinality::manyToOne);
    });
    universe.Object("Providers", "count(provider.id)");
    auto expectAliasNamed = [&](const std::vector<std::string>& results) {
        EXPECT_TRUE(universe.Rows(universe.Ask(results))[0].starts_with(
            "The rows of \"fee\" don't lead to \"provider\", but to \"payer\""))
            << results.back();
    };
    expectAliasNamed({"Provider", "Amount"});
    // A count of providers is treated like their name.
    expectAliasNamed({"Fee", "Providers"});
    // Contexts don't change the message: one has the way to the alias, the other joins the
    // provider to its organization and contacts.
    universe.universe.Contexts().Add({.name = "Fees", .joins = {joins[1].Id(), joins[3].Id()}});
    universe.universe.Contexts().Add({.name = "Providers", .joins = {joins[0].Id(), joins[4].Id()}});
    expectAliasNamed({"Provider", "Amount"});
}

// A column must not change its meaning with what is asked beside it. The sale is in region 2, but
// its client in region 1, so the two ways to a region give different names.
TEST(Routes, GiveAColumnOneMeaningWhateverIsAskedBesideIt) {
    SmallUniverse universe;
    universe.AddTable("region(id,name)", "(1,'North'),(2,'South')");
    universe.AddTable("client(id,region_id,name)", "(1,1,'Ann'),(2,1,'Bob')");
    universe.AddTable("sale(id,client_id,region_id,amount)", "(1,1,2,7)");
    universe.Join("client.region_id=region.id");
    universe.Join("sale.client_id=client.id");
    universe.Join("sale.region_id=region.id");
    universe.Object("Region", "region.name");
    universe.Object("Client", "client.name");
    universe.Object("Amount", "sum(sale.amount)");
    EXPECT_EQ(universe.Rows(universe.Ask({"Region", "Amount"})), Lines{"South 7"});
    // With the client shown, his own key leads straight to a region and would say North. It must
    // remain the region of the sale.
    EXPECT_EQ(universe.Rows(universe.Ask({"Client", "Region", "Amount"})), Lines{"Ann South 7"});

    // Somebody else complains about the sale to Ann.
    universe.AddTable("claim(client_id,sale_id,reason)", "(2,1,'late')");
    universe.Join("claim.client_id=client.id");
    universe.Join("claim.sale_id=sale.id");
    universe.Object("Reason", "claim.reason");
    Query query = universe.Ask({"Client", "Amount"});
    query.conditions.Add(universe.Where("Reason", ConditionOperator::equalTo, {"late"}));
    // The claim comes from client 2 but is about the sale to client 1. Reaching the client by the
    // claim's own key would give "Bob 7", so the condition must not change whose sale it is.
    EXPECT_EQ(universe.Rows(query), Lines{"Ann 7"});
}

// Claims belong to their freight and to a company, which owns wagons too, and freight to the wagons that it
// is loaded on.
TEST(Routes, KeepTheMeaningOfMeasuresWhateverConditionsThereAre) {
    SmallUniverse universe;
    universe.AddTable("company(id,name)", "(1,'A'),(2,'B')");
    universe.AddTable("station(id,name)", "(1,'X'),(2,'Y')");
    universe.AddTable("train(id,station_id)", "(1,1),(2,2)");
    universe.AddTable("freight(id,station_id,booked)", "(1,1,'Mon'),(2,2,'Tue')");
    universe.AddTable("wagon(id,company_id)", "(1,1),(2,2)");
    universe.AddTable("train_wagon(train_id,wagon_id,freight_id,place)", "(1,1,1,'front'),(2,2,2,'front')");
    // The claim of 1000 is for freight 1 but names company 2, while freight 1 is on wagon 1 of
    // company 1. So the way from claims to wagons by the freight finds other rows than the way by
    // the company.
    universe.AddTable("claim(freight_id,company_id,amount)", "(1,2,1000),(2,1,5),(2,1,7)");
    // Marks the tables that exist by now, so it stands after the last AddTable.
    markKeys(universe.universe);
    for (const char* join :
         {"train.station_id=station.id", "freight.station_id=station.id", "wagon.company_id=company.id",
          "train_wagon.train_id=train.id", "train_wagon.wagon_id=wagon.id",
          "train_wagon.freight_id=freight.id", "claim.freight_id=freight.id", "claim.company_id=company.id"})
        universe.Join(join);
    universe.Object("Booked", "freight.booked");
    universe.Object("Place", "train_wagon.place");
    universe.Object("Claimed", "sum(claim.amount)");
    // Freight 2 has two claims, 5 + 7 = 12.
    const Lines rows{"Mon 1000", "Tue 12"};
    Query query = universe.Ask({"Booked", "Claimed"});
    EXPECT_EQ(universe.Rows(query), rows);
    // Both places are "front", so the condition would exclude nothing. But it brings in a table
    // that claims reach by their freight or by the wagons of their company, so a refusal is
    // expected and not a total with another meaning.
    query.conditions.Add(universe.Where("Place", ConditionOperator::equalTo, {"front"}));
    EXPECT_TRUE(universe.Rows(query)[0].starts_with("Two ways lead"));
}

// A loan reaches a county by the library, in Kent, or by the reader, in Essex, so the question is
// refused. An alias of the town doesn't help where a county was asked for, so the message must not
// name it.
TEST(Routes, AdviseAliasesOfWhatWasAskedFor) {
    SmallUniverse universe;
    universe.AddTable("county(id,name)", "(1,'Kent'),(2,'Essex')");
    universe.AddTable("town(id,county_id,name)", "(1,1,'Dover'),(2,2,'Harlow')");
    universe.AddTable("library(id,town_id)", "(1,1)");
    universe.AddTable("reader(id,town_id)", "(1,2)");
    universe.AddTable("loan(library_id,reader_id,days)", "(1,1,7)");
    universe.AddAlias("library_town", "town");
    universe.AddAlias("library_county", "county");
    for (const char* join :
         {"loan.library_id=library.id", "loan.reader_id=reader.id", "library.town_id=town.id",
          "reader.town_id=town.id", "town.county_id=county.id", "library.town_id=library_town.id"})
        universe.Join(join);
    universe.Object("County", "county.name");
    universe.Object("Town", "library_town.name");
    universe.Object("Days", "sum(loan.days)");
    auto refusal = [&] { return universe.Rows(universe.Ask({"County", "Days"}))[0]; };
    EXPECT_EQ(refusal().find("library_town"), std::string::npos) << refusal();
}

// The sales join stores, customers and days, which also have days of their own.
TEST(Routes, StartFromTheTableWhoseKeysLeadToAll) {
    // Stores and customers have a key to a day each, so a shared day could link them. Sales have
    // keys to all three tables, and their rows tell which store, customer and day belong together.
    SmallUniverse universe;
    universe.AddTable("day(id,year)", "(1,2000),(2,2001),(3,2002)");
    universe.AddTable("store(id,name,closed)", "(1,'North',3),(2,'South',NULL)");
    universe.AddTable("customer(id,name,first)", "(1,'Ann',1),(2,'Bob',2),(3,'Cid',3)");
    universe.AddTable("sale(store_id,customer_id,day_id)", "(1,1,1),(1,2,2),(2,1,2),(2,3,3)");
    universe.AddTable("visit(store_id,customer_id)", "(1,3)");
    universe.Join("store.closed=day.id");
    universe.Join("customer.first=day.id");
    std::vector<ElementId> sales;
    for (const char* text : {"sale.store_id=store.id", "sale.customer_id=customer.id", "sale.day_id=day.id"})
        sales.push_back(universe.Join(text));
    universe.Object("Year", "day.year");
    universe.Object("Store", "store.name");
    universe.Object("Customer", "customer.name");
    universe.Object("Customers", "count(customer.id)");
    // In the second case the year is that of the sale: North has 2002 as its own day, but sales in
    // 2000 and 2001. The last case asks for no store, so the customer's own key counts; by the
    // sales, 2001 would have 2, Ann and Bob.
    const std::pair<std::vector<std::string>, Lines> cases[] = {
        {{"Store", "Customer"}, {"North Ann", "North Bob", "South Ann", "South Cid"}},
        {{"Store", "Year", "Customers"}, {"North 2000 1", "North 2001 1", "South 2001 1", "South 2002 1"}},
        {{"Store", "Customers"}, {"North 2", "South 2"}},
        {{"Year", "Customers"}, {"2000 1", "2001 1", "2002 1"}},  // of their first purchases
    };
    for (const auto& [results, rows] : cases) EXPECT_EQ(universe.Rows(universe.Ask(results)), rows);

    // Visits now have keys to stores and customers as well. Their one row, North with Cid, isn't
    // among the sales, so the two ways can be told apart by their rows.
    std::vector<ElementId> visits{universe.Join("visit.store_id=store.id"),
                                  universe.Join("visit.customer_id=customer.id")};
    EXPECT_EQ(
        universe.Rows(universe.Ask({"Store", "Customer"})),
        Lines{"Two ways lead between the tables of this query, and they find other rows: as rows of "
              "\"sale\", or of \"visit\". In the universe, an alias or a context tells which is meant."});
    // The context gets a copy of the list, so the join that is added to it below doesn't become
    // part of "Sales".
    universe.universe.Contexts().Add({.name = "Sales", .joins = sales});
    universe.universe.Contexts().Add({.name = "Visits", .joins = visits});
    const Lines choice{
        "This can be asked in several contexts: \"Sales\", \"Visits\". Give the variable "
        "\"Context\" the name of one."};
    EXPECT_EQ(universe.Rows(universe.Ask({"Store", "Customer"})), choice);
    universe.AddTable("refund(sale_id)", "(1)");
    // "Refunds" has the joins of "Sales" and this one. For stores and customers the extra join
    // isn't needed, so the choice still names two contexts.
    sales.push_back(universe.Join("refund.sale_id=sale.store_id"));
    universe.universe.Contexts().Add({.name = "Refunds", .joins = sales});
    EXPECT_EQ(universe.Rows(universe.Ask({"Store", "Customer"})), choice) << "refunds would add nothing";
    QuerySurroundings surroundings;
    // Gives the same answer whatever is asked; here the question is for the context.
    surroundings.answerTo = [](const std::string&) { return std::string("Visits"); };
    EXPECT_EQ(universe.Rows(universe.Ask({"Store", "Customer"}), surroundings), Lines{"North Cid"});
    // The one visit has one customer. By the sales it would be North 2 and South 2.
    EXPECT_EQ(universe.Rows(universe.Ask({"Store", "Customers"}), surroundings), Lines{"North 1"});
}

// Courses have codes in common with entries and students, which tells nothing of them.
TEST(Routes, PreferRowsThatJoinTablesToCodesInCommon) {
    // The courses share code 1 as their level, and the entries have it as their status. Joined by
    // that code, each title would get all hours, 5 + 7 = 12.
    SmallUniverse universe;
    universe.AddTable("code(id,name)", "(1,'open')");
    universe.AddTable("language(id,name)", "(1,'English'),(2,'German')");
    universe.AddTable("course(id,level_id)", "(1,1),(2,1)");
    universe.AddTable("title(course_id,language_id,name)", "(1,1,'Law'),(1,2,'Recht'),(2,1,'Art')");
    universe.AddTable("lesson(id,course_id)", "(1,1),(2,2)");
    universe.AddTable("entry(lesson_id,status_id,hours)", "(1,1,5),(2,1,7)");
    for (const char* key :
         {"course.level_id=code.id", "title.course_id=course.id", "title.language_id=language.id",
          "lesson.course_id=course.id", "entry.lesson_id=lesson.id", "entry.status_id=code.id"})
        universe.Join(key);
    universe.Object("Title", "title.name");
    universe.Object("Language", "language.name");
    universe.Object("Hours", "sum(entry.hours)");
    Query query = universe.Ask({"Title", "Hours"});
    query.conditions.Add(universe.Where("Language", ConditionOperator::equalTo, {"English"}));
    // Law belongs to course 1, whose lesson has 5 hours, and Art to course 2 with 7. The condition
    // leaves out Recht, the German title of course 1, which would repeat the 5.
    EXPECT_EQ(universe.Rows(query), Lines({"Art 7", "Law 5"}));

    universe.AddTable("student(id,name,gender_id)", "(1,'Ann',1),(2,'Bob',1)");
    // Bob has marks in both lessons, Ann just in the first. By the code of their gender, which is
    // the same, both students would stand beside both titles.
    universe.AddTable("mark(student_id,lesson_id)", "(1,1),(2,1),(2,2)");
    for (const char* key :
         {"student.gender_id=code.id", "mark.student_id=student.id", "mark.lesson_id=lesson.id"})
        universe.Join(key);
    universe.Object("Student", "student.name");
    universe.Object("Students", "count(student.id)");
    for (const auto& [name, rows] : {std::pair("Student", Lines{"Art Bob", "Law Ann", "Law Bob"}),
                                     std::pair("Students", Lines{"Art 1", "Law 2"})}) {
        // Replaces the results alone, so the condition on the language still holds.
        query.results = universe.Ask({"Title", name}).results;
        EXPECT_EQ(universe.Rows(query), rows);
    }
}

// Clients have a language too. An alias tells that of the titles from it.
TEST(Routes, NeedAnAliasForTheLanguagesOfTitles) {
    SmallUniverse universe;
    universe.AddTable("language(id,name)", "(1,'English'),(2,'German')");
    universe.AddTable("product(id)", "(1)");
    universe.AddTable("title(product_id,language_id,name)", "(1,1,'pot'),(1,2,'Topf')");
    universe.AddTable("client(id,language_id,name)", "(1,1,'Ann'),(2,2,'Bob')");
    universe.AddTable("sale(client_id,product_id,amount)", "(1,1,5),(2,1,7)");
    universe.AddAlias("title_language", "language");
    for (const char* key : {"title.product_id=product.id", "client.language_id=language.id",
                            "sale.client_id=client.id", "sale.product_id=product.id"})
        universe.Join(key);
    // The id is kept because this join is changed below. Until then a sale reaches titles by its
    // product, which gives pot and Topf, or by the language of its client, which gives Ann the pot
    // alone.
    const ElementId key = universe.Join("title.language_id=language.id");
    universe.Object("Title", "title.name");
    // No join leads to the alias before the change below, and the questions asked until then don't
    // contain this object.
    universe.Object("Language", "title_language.name");
    universe.Object("Client", "client.name");
    universe.Object("Amount", "sum(sale.amount)");
    for (const char* other : {"Amount", "Client"})
        EXPECT_TRUE(universe.Rows(universe.Ask({"Title", other}))[0].starts_with("Two ways lead")) << other;
    // Once titles point to the alias, the table language serves the clients alone, and the product
    // is the one way left. Both sales are of product 1, so the English title gets 5 + 7 = 12.
    universe.universe.Joins().Modify(key, [&](JoinValues& join) {
        join = makeJoin(universe.universe, "title.language_id=title_language.id", Cardinality::manyToOne);
    });
    for (const auto& [other, rows] :
         {std::pair("Amount", Lines{"pot 12"}), std::pair("Client", Lines{"pot Ann", "pot Bob"})}) {
        Query query = universe.Ask({"Title", other});
        query.conditions.Add(universe.Where("Language", ConditionOperator::equalTo, {"English"}));
        EXPECT_EQ(universe.Rows(query), rows) << other;
    }
}

// What tables, columns and their types are doesn't matter.
TEST(Routes, StayTheSameUnderOtherNames) {
    // The table of texts is named after the dish in the first round and not in the second. Both
    // rounds expect the same rows, so the choice of joins must not hang on the name.
    for (const std::string text : {"dish_text", "x"}) {
        SmallUniverse universe;
        universe.AddTable("dish(id,price)", "(1,7),(2,8)");
        universe.AddTable(text + "(dish_id,language_id,name)", "(1,1,'soup'),(1,2,'Suppe'),(2,1,'fish')");
        universe.AddTable("language(id,name)", "(1,'English'),(2,'German')");
        universe.AddTable("visit(id,dish_id,amount)", "(1,1,10),(2,2,20)");
        for (const std::string& key : {text + ".dish_id=dish.id", text + ".language_id=language.id",
                                       std::string("visit.dish_id=dish.id")})
            universe.Join(key);
        universe.Object("Dish", text + ".name");
        universe.Object("Amount", "sum(visit.amount)");
        // Dish 1 has two texts, so its 10 stands beside both. Capitals sort before small letters,
        // which puts Suppe first.
        EXPECT_EQ(universe.Rows(universe.Ask({"Dish", "Amount"})), (Lines{"Suppe 10", "fish 20", "soup 10"}));
    }
}

// Customers have a favourite product and a list of wishes too. Both are nearer to their towns than what they
// got.
TEST(Routes, KeepToAChosenContextWhereOtherJoinsLeadOn) {
    SmallUniverse universe;
    universe.AddTable("county(id,name)", "(1,'Kent'),(2,'Essex')");
    universe.AddTable("town(id,name,county_id)", "(1,'Dover',1),(2,'Harlow',2)");
    universe.AddTable("product(id,name)", "(1,'pot'),(2,'rake'),(3,'seed')");
    // Favourites differ from deliveries: Ann likes the pot and got the rake, Bob likes the seed
    // and got the pot. The birth towns are the two towns swapped. So a wrong key shows in the
    // rows.
    universe.AddTable("customer(id,name,town_id,birth_town_id,favourite_id)",
                      "(1,'Ann',1,2,1),(2,'Bob',2,1,3)");
    universe.AddTable("delivery(id,customer_id)", "(1,1),(2,2)");
    universe.AddTable("line(delivery_id,product_id,pieces)", "(1,2,10),(2,1,20)");
    universe.AddTable("wish(customer_id,product_id,since)", "(1,3,2001),(2,3,2002)");
    universe.AddTable("note(id,delivery_id,text)", "(1,1,'late'),(2,2,'wet')");
    universe.AddTable("sale(town_id,product_id,price)", "(1,3,7)");
    universe.AddAlias("birth_town", "town");
    // These joins are in neither context. Some are still needed to lead on from the chosen one,
    // such as that from a customer to his town. The favourite and the wishes are shorter ways from
    // customers to products than the deliveries, but must not replace them.
    for (const char* key :
         {"town.county_id=county.id", "customer.town_id=town.id", "customer.birth_town_id=birth_town.id",
          "customer.favourite_id=product.id", "wish.customer_id=customer.id", "wish.product_id=product.id",
          "note.delivery_id=delivery.id"})
        universe.Join(key);
    std::vector<ElementId> deliveries, sales;
    for (const char* key :
         {"delivery.customer_id=customer.id", "line.delivery_id=delivery.id", "line.product_id=product.id"})
        deliveries.push_back(universe.Join(key));
    for (const char* key : {"sale.town_id=town.id", "sale.product_id=product.id"})
        sales.push_back(universe.Join(key));
    // "Sales" joins towns and products too, by a single row: Dover with the seed. If this context
    // were taken for products and towns, the seed would appear in place of the rake and the pot.
    universe.universe.Contexts().Add({.name = "Sales", .joins = sales});
    universe.universe.Contexts().Add({.name = "Deliveries", .joins = deliveries});
    universe.Object("County", "county.name");
    universe.Object("Town", "town.name");
    universe.Object("Born in", "birth_town.name");
    universe.Object("Product", "product.name");
    universe.Object("Customer", "customer.name");
    universe.Object("Note", "note.text");
    universe.Object("Since", "wish.since");
    universe.Object("Products", "count(product.id)");
    universe.Object("Pieces", "sum(line.pieces)");
    universe.Object("Price", "sum(sale.price)");
    QuerySurroundings chosen;
    chosen.answerTo = [](const std::string&) { return std::string("Deliveries"); };
    // Price is a total of a table outside the chosen context, yet it is answered beside Pieces;
    // Harlow has no sale, hence the "?". Since is a column of the wishes, so there the product is
    // the one wished for, the seed, and not the one delivered.
    const std::pair<std::vector<std::string>, Lines> cases[] = {
        {{"Product", "Customer"}, {"pot Bob", "rake Ann"}},
        {{"Product", "Town"}, {"pot Harlow", "rake Dover"}},
        {{"Product", "County"}, {"pot Essex", "rake Kent"}},
        {{"Product", "Born in"}, {"pot Dover", "rake Harlow"}},
        {{"Customer", "Product", "Town"}, {"Ann rake Dover", "Bob pot Harlow"}},
        {{"Town", "Products"}, {"Dover 1", "Harlow 1"}},
        {{"Town", "Pieces", "Price"}, {"Dover 10 7", "Harlow 20 ?"}},
        {{"Note", "Product"}, {"late rake", "wet pot"}},
        {{"Note", "Town"}, {"late Dover", "wet Harlow"}},
        {{"Since", "Product", "Town"}, {"2001 seed Dover", "2002 seed Harlow"}},
        {{"Customer", "Town"}, {"Ann Dover", "Bob Harlow"}},
    };
    // The names asked for are printed on failure, as the rows don't tell which case it was.
    for (const auto& [results, rows] : cases)
        EXPECT_EQ(universe.Rows(universe.Ask(results), chosen), rows) << testing::PrintToString(results);
    Query query = universe.Ask({"Product"});
    // Here the condition alone brings in the town. Ann lives in Dover and got the rake.
    query.conditions.Add(universe.Where("Town", ConditionOperator::equalTo, {"Dover"}));
    EXPECT_EQ(universe.Rows(query, chosen), Lines{"rake"});
}

// The towns of the coach and of the player are as near to a lesson.
TEST(Routes, AreRefusedWhereAChosenContextHasTwo) {
    SmallUniverse universe;
    universe.AddTable("county(id,name)", "(1,'Kent'),(2,'Essex'),(3,'Devon')");
    universe.AddTable("town(id,name,county_id)", "(1,'Dover',1),(2,'Harlow',2),(3,'Exeter',3)");
    universe.AddTable("coach(id,name,town_id,favourite_town_id)", "(1,'Ann',1,2)");
    universe.AddTable("player(id,name,town_id)", "(1,'Bob',2)");
    // The lesson's own town and the coach's favourite one get no join below, so Exeter is no
    // candidate. Dover by the coach and Harlow by the player remain.
    universe.AddTable("lesson(id,coach_id,player_id,town_id)", "(7,1,1,3)");
    universe.AddTable("match(id,player_id)", "(1,1)");
    // This join is in neither context, so a county is reached by leading on from a town.
    universe.Join("town.county_id=county.id");
    std::vector<ElementId> lessons;
    for (const char* key : {"lesson.coach_id=coach.id", "lesson.player_id=player.id", "coach.town_id=town.id",
                            "player.town_id=town.id"})
        lessons.push_back(universe.Join(key));
    universe.universe.Contexts().Add({.name = "Lessons", .joins = lessons});
    universe.universe.Contexts().Add(
        {.name = "Matches", .joins = {universe.Join("match.player_id=player.id")}});
    universe.Object("Lesson", "lesson.id");
    universe.Object("Town", "town.name");
    universe.Object("County", "county.name");
    universe.Object("Lessons", "count(lesson.id)");
    QuerySurroundings chosen;
    // The chosen context has the keys of both the coach and the player to a town, so the choice
    // settles nothing.
    chosen.answerTo = [](const std::string&) { return std::string("Lessons"); };
    // The doubt about the town carries over to the county behind it, and to counts as well as to
    // plain columns.
    const std::vector<std::string> questions[] = {
        {"Lesson", "Town"}, {"Lesson", "County"}, {"Town", "Lessons"}, {"County", "Lessons"}};
    for (const auto& results : questions)
        EXPECT_TRUE(universe.Rows(universe.Ask(results), chosen)[0].starts_with("Two ways lead"));
}

// A bill leads to the founder of its firm, and farther away to the guard of the gate that it came through.
TEST(Routes, StayTheNearestWhereAChosenContextHasNone) {
    SmallUniverse universe;
    // Three persons stand for three ways: Ann is the founder, Bob the contact of the firm, Cid the
    // guard. The name in the answer tells which way was taken.
    universe.AddTable("person(id,name)", "(1,'Ann'),(2,'Bob'),(3,'Cid')");
    universe.AddTable("firm(id,founder_id)", "(1,1)");
    universe.AddTable("contact(firm_id,person_id,since)", "(1,2,2001)");
    universe.AddTable("guard(id,person_id)", "(1,3)");
    universe.AddTable("gate(id,guard_id)", "(1,1)");
    universe.AddTable("bill(id,firm_id,gate_id)", "(7,1,1)");
    for (const char* key : {"firm.founder_id=person.id", "guard.person_id=person.id",
                            "gate.guard_id=guard.id", "bill.firm_id=firm.id", "bill.gate_id=gate.id"})
        universe.Join(key);
    ElementId firm = universe.Join("contact.firm_id=firm.id");
    universe.universe.Contexts().Add(
        {.name = "Contacts", .joins = {firm, universe.Join("contact.person_id=person.id")}});
    universe.Object("Bill", "bill.id");
    universe.Object("Person", "person.name");
    QuerySurroundings chosen;
    chosen.answerTo = [](const std::string&) { return std::string("Contacts"); };
    // The founder is two joins away from the bill, the guard three. The chosen context has no join
    // of the bill itself, just a detour from the firm over its contacts, so Bob must not appear.
    EXPECT_EQ(universe.Rows(universe.Ask({"Bill", "Person"}), chosen), Lines{"7 Ann"});
}

// Shops and clubs share towns and owners, but no context has both.
TEST(Routes, AreKeptApartByContexts) {
    SmallUniverse universe;
    for (const char* table : {"town(id)", "owner(id)"}) universe.AddTable(table, "(1)");
    for (const char* table : {"shop(name,town_id,owner_id)", "club(name,town_id,owner_id)"})
        universe.AddTable(table, "('Ann',1,1)");
    universe.Object("Shop", "shop.name");
    universe.Object("Club", "club.name");
    // The town and the owner stand in both contexts, but the shop in one and the club in the
    // other. Their rows would match by either key, so it is the contexts that forbid the query.
    for (const std::string table : {"shop", "club"}) {
        std::vector<ElementId> joins{universe.Join(table + ".town_id=town.id"),
                                     universe.Join(table + ".owner_id=owner.id")};
        universe.universe.Contexts().Add({.name = table, .joins = joins});
    }
    EXPECT_EQ(universe.Rows(universe.Ask({"Shop", "Club"})),
              Lines{"\"Shop\" and \"Club\" have no common context. Ask for each in a query of its own."});
    // Conditions are held to the same rule as results, but the message says that "Club" is a
    // condition.
    Query query = universe.Ask({"Shop"});
    query.conditions.Add(universe.Where("Club", ConditionOperator::equalTo, {"Ann"}));
    EXPECT_EQ(universe.Rows(query), Lines{"\"Shop\" and the condition \"Club\" have no common context. "
                                          "Ask for each in a query of its own."});
}

// Contracts have a customer and a carrier, with a country each, whose keys stand in different contexts.
TEST(Routes, LeadOverATableThatIsAskedForWhateverContextsThereAre) {
    SmallUniverse universe;
    universe.AddTable("country(id,name)", "(1,'Chad'),(2,'Peru')");
    universe.AddTable("customer(id,trade,country_id)", "(1,'toys',1)");
    universe.AddTable("carrier(id,country_id)", "(1,2)");
    universe.AddTable("contract(id,carrier_id,customer_id)", "(1,1,1)");
    for (const std::string table : {"carrier", "customer"}) {
        // This join is in no context, just the one to the country below. The carrier's context
        // comes first, so simply taking the first one would lead to Peru.
        universe.Join("contract." + table + "_id=" + table + ".id");
        universe.universe.Contexts().Add(
            {.name = table, .joins = {universe.Join(table + ".country_id=country.id")}});
    }
    universe.Object("Country", "country.name");
    universe.Object("Trade", "customer.trade");
    universe.Object("Contracts", "count(contract.id)");
    // The trade brings in the customer, so the country is his, Chad, and not that of the carrier.
    EXPECT_EQ(universe.Rows(universe.Ask({"Country", "Trade", "Contracts"})), Lines{"Chad toys 1"});
}

// Visits and vets, whose own join is missing, are joined by what vets can do; but Cid can do nothing.
TEST(Routes, LoseNoRowsOnADetourOverASharedKey) {
    SmallUniverse universe;
    universe.AddTable("vet(id,name)", "(1,'Ann'),(2,'Cid')");
    universe.AddTable("skill(vet_id,title)", "(1,'cut'),(1,'sew')");
    universe.AddTable("visit(vet_id,fee)", "(1,10),(2,100)");
    universe.Join("skill.vet_id=vet.id");
    // Many to many, as vet_id isn't unique among the skills: a visit to vet 1 matches two of them,
    // one to vet 2 matches none.
    universe.Join("visit.vet_id=skill.vet_id", Cardinality::manyToMany);
    universe.Object("Vet", "vet.name");
    universe.Object("Skill", "skill.title");
    universe.Object("Fee", "sum(visit.fee)");
    universe.Object("Paid", "visit.fee");
    // Skills are asked for themselves here, so the 10 rightly stands beside both, and the 100 of
    // Cid has no skill to stand beside.
    EXPECT_EQ(universe.Rows(universe.Ask({"Skill", "Fee"})), Lines({"cut 10", "sew 10"}));
    // Over the skills, Cid's 100 would be lost and Ann's visit met twice. So the missing join is
    // reported, although a chain of joins exists.
    EXPECT_EQ(universe.Rows(universe.Ask({"Vet", "Fee"})),
              Lines{"No join leads from the table \"vet\" to \"visit\"."});
    universe.Join("visit.vet_id=vet.id");
    EXPECT_EQ(universe.Rows(universe.Ask({"Vet", "Fee"})), Lines({"Ann 10", "Cid 100"}));
}

// The country is that of the airport which is shown beside it, whether or not this is an alias.
TEST(Routes, LeadOnFromAliasesAsFromTheirTable) {
    SmallUniverse universe;
    universe.AddTable("country(id,name)", "(1,'Chad'),(2,'Peru')");
    universe.AddTable("airport(id,name,country_id)", "(1,'Sarh',1),(2,'Cusco',2)");
    // By their start, Sarh has 10 + 5 = 15 and Cusco 20; by their end, Cusco has 10 and Sarh 20 +
    // 5 = 25. The last route starts and ends at the same airport.
    universe.AddTable("route(start_id,end_id,price)", "(1,2,10),(2,1,20),(1,1,5)");
    for (const char* key :
         {"route.start_id=airport.id", "route.end_id=airport.id", "airport.country_id=country.id"})
        universe.Join(key);
    universe.Object("Country", "country.name");
    universe.Object("Start", "airport.name");
    universe.Object("Price", "sum(route.price)");
    // The loops are looked for once, before the aliases are added, so a loop that arises from a
    // new alias is left to the next call. The first call makes airport2 for the end of a route;
    // the second makes the aliases of the country.
    auto createAliases = [&] {
        for (const OpenLoop& loop : findOpenLoops(universe.universe)) {
            for (const LoopAlias& alias : loop.aliases) addLoopAlias(universe.universe, alias);
        }
    };
    createAliases();
    // Has to follow the first createAliases, which makes airport2.
    universe.Object("End", "airport2.name");
    const std::pair<std::vector<std::string>, Lines> cases[] = {
        {{"End", "Country"}, {"Cusco Peru", "Sarh Chad"}},
        {{"End", "Country", "Price"}, {"Cusco Peru 10", "Sarh Chad 25"}},
        {{"Start", "Country", "Price"}, {"Cusco Peru 20", "Sarh Chad 15"}},
    };
    for (const auto& [results, rows] : cases) EXPECT_EQ(universe.Rows(universe.Ask(results)), rows);
    const std::string refusal =
        "Two ways lead between the tables of this query, and they find other rows: one by "
        "route.start_id=airport.id, the other by route.end_id=airport2.id. ";
    // No airport is shown here, so nothing tells whether the country of the start or of the end is
    // meant.
    const Query query = universe.Ask({"Country", "Price"});
    EXPECT_EQ(universe.Rows(query),
              Lines{refusal + "In the universe, an alias or a context tells which is meant."});
    // More aliases change the advice in the refusal, but not the rows of the questions that could
    // be answered before.
    createAliases();
    EXPECT_EQ(universe.Rows(query),
              Lines{refusal + "Ask for objects of \"country2\" or \"country3\" in their place."});
    for (const auto& [results, rows] : cases) EXPECT_EQ(universe.Rows(universe.Ask(results)), rows);
}

// Hotels of rooms and of bookings have an alias each.
TEST(Routes, AdviseAliasesForEachRole) {
    SmallUniverse universe;
    universe.AddTable("brand(id,name)", "(1,'Royal'),(2,'Budget')");
    universe.AddTable("hotel(id,name,brand_id)", "(1,'Adler',1),(2,'Dorset',2)");
    universe.AddTable("room(id,hotel_id)", "(1,1),(2,2)");
    // Both bookings are for hotel 1, while room 2 is in hotel 2. By the rooms, the prices are 10
    // and 100; by the bookings, Adler would have 110.
    universe.AddTable("booking(id,hotel_id)", "(1,1),(2,1)");
    universe.AddTable("stay(id,room_id,booking_id,price)", "(1,1,1,10),(2,2,2,100)");
    for (const char* key : {"hotel.brand_id=brand.id", "room.hotel_id=hotel.id", "booking.hotel_id=hotel.id",
                            "stay.room_id=room.id", "stay.booking_id=booking.id"})
        universe.Join(key);
    // The joins to the table hotel remain beside those to its aliases, so asking for "Hotel" still
    // leaves two ways.
    for (const char* rows : {"room", "booking"}) {
        universe.AddAlias(std::string(rows) + "_hotel", "hotel");
        universe.Join(std::string(rows) + ".hotel_id=" + rows + "_hotel.id");
    }
    universe.Object("Hotel", "hotel.name");
    universe.Object("Room in", "room_hotel.name");
    universe.Object("Price", "sum(stay.price)");
    universe.Object("Room", "room.id");
    EXPECT_EQ(universe.Rows(universe.Ask({"Room in", "Price"})), Lines({"Adler 10", "Dorset 100"}));

    // Conditions don't decide which hotel is meant, but a context that lacks one of the keys can.
    Query query = universe.Ask({"Hotel", "Price"});
    const std::string advice = "Ask for objects of \"room_hotel\" or \"booking_hotel\" in their place.";
    query.conditions.Add(universe.Where("Room", ConditionOperator::equalTo, {"1"}));
    EXPECT_TRUE(universe.Rows(query)[0].ends_with(advice)) << universe.Rows(query)[0];
    // By the order of the Join calls above, position 1 is the key of the room to its hotel and
    // position 2 that of the booking.
    const auto& joins = universe.universe.Joins();
    universe.universe.Contexts().Add({.name = "Rooms", .joins = {joins[1].Id()}});
    // This context has both keys and so doesn't settle which hotel is meant. That is why the list
    // in the message ends after "Rooms".
    universe.universe.Contexts().Add({.name = "Bookings", .joins = {joins[1].Id(), joins[2].Id()}});
    EXPECT_TRUE(universe.Rows(universe.Ask({"Hotel", "Price"}))[0].starts_with(
        "This can be asked in several contexts: \"Rooms\"."));
}

// Where conditions are joined by "or", a table that one of them brings in doesn't help to find the
// way for another. The town is clear beside a shown player, but not in an alternative of its own.
TEST(Routes, AskForEachAlternativeByItself) {
    SmallUniverse universe;
    universe.AddTable("town(id,name)", "(1,'Ulm'),(2,'Bonn')");
    universe.AddTable("coach(id,town_id)", "(1,1)");
    universe.AddTable("player(id,name,town_id)", "(1,'Ann',1),(2,'Bob',2)");
    universe.AddTable("lesson(id,coach_id,player_id)", "(1,1,1),(2,1,2)");
    universe.Join("coach.town_id=town.id");
    universe.Join("player.town_id=town.id");
    universe.Join("lesson.coach_id=coach.id");
    universe.Join("lesson.player_id=player.id");
    universe.Object("Town", "town.name");
    universe.Object("Coach", "coach.id");
    universe.Object("Player", "player.name");
    universe.Object("Lessons", "count(lesson.id)");
    // Beside the player, the town is the player's: Bonn for Bob, though the coach of both lessons
    // is from Ulm.
    EXPECT_EQ(universe.Rows(universe.Ask({"Player", "Town", "Lessons"})), Lines({"Ann Ulm 1", "Bob Bonn 1"}));
    Query query = universe.Ask({"Lessons"});
    query.conditions.Add(universe.Where("Player", ConditionOperator::equalTo, {"Bob"}));
    query.conditions.Add(universe.Where("Town", ConditionOperator::equalTo, {"Ulm"}));
    // The player is Bob or the town is Ulm. The numbers 0 and 1 are the places of the conditions
    // in the order in which they were added.
    query.conditions.Arrange(
        {ConditionNode::Kind::any,
         0,
         {{ConditionNode::Kind::condition, 0, {}}, {ConditionNode::Kind::condition, 1, {}}}});
    // For the town by itself, the way by the coach finds both lessons in Ulm, the way by the
    // player just that of Ann.
    const std::string advice =
        "Two ways lead between the tables of this query, and they find other rows: one "
        "by coach.town_id=town.id, the other by player.town_id=town.id. ";
    EXPECT_EQ(universe.Rows(query),
              Lines{advice + "In the universe, an alias or a context tells which is meant."});
    // The joins to the table town stay, so the query is still refused, but the advice can now name
    // the aliases.
    for (const char* name : {"coach", "player"}) {
        universe.AddAlias(std::string(name) + "_town", "town");
        universe.Join(std::string(name) + ".town_id=" + name + "_town.id");
        universe.Object(std::string("Town of the ") + name, std::string(name) + "_town.name");
    }
    EXPECT_EQ(universe.Rows(query),
              Lines{advice + "Ask for objects of \"coach_town\" or \"player_town\" in their place."});
}

// Departments have a key to their manager, employees one to their department, so the same two
// tables are joined in opposite directions. What is counted decides which key is meant.
TEST(Routes, TellKeysInOppositeDirectionsApart) {
    SmallUniverse universe;
    universe.AddTable("department(id,name,manager_id)", "(1,'Sales',1),(2,'Lab',4)");
    universe.AddTable("employee(id,name,department_id)",
                      "(1,'Ann',1),(2,'Bob',1),(3,'Cid',1),(4,'Dan',2),(5,'Eve',2)");
    universe.Join("department.manager_id=employee.id");
    universe.Join("employee.department_id=department.id");
    universe.Object("Department", "department.name");
    universe.Object("Employee", "employee.name");
    universe.Object("Employees", "count(employee.id)");
    universe.Object("Departments", "count(department.id)");
    // Employees are counted by their own key, three in Sales and two in Lab. By the managers it
    // would be 1 for both.
    EXPECT_EQ(universe.Rows(universe.Ask({"Department", "Employees"})), Lines({"Lab 2", "Sales 3"}));
    // Departments are counted by their own key, so just the managers appear. By the other key, all
    // five employees would have 1.
    EXPECT_EQ(universe.Rows(universe.Ask({"Employee", "Departments"})), Lines({"Ann 1", "Dan 1"}));
    // Without a total, neither table comes first and both keys are possible.
    EXPECT_EQ(universe.Rows(universe.Ask({"Employee", "Department"})),
              Lines{"Two ways lead between the tables of this query, and they find other rows: as rows of "
                    "\"department\", or of \"employee\". In the universe, an alias or a context tells which "
                    "is meant."});

    // With an alias for managers, departments still have their employees, whatever else restricts them.
    universe.AddAlias("manager", "employee");
    // Position 0 is the key to the manager, which was joined first.
    universe.universe.Joins().Modify(universe.universe.Joins()[0].Id(), [&](JoinValues& join) {
        join = makeJoin(universe.universe, "department.manager_id=manager.id", Cardinality::manyToOne);
    });
    // Sales has two laser printers. Joined straight to the employees, they would double the count
    // from 3 to 6.
    universe.AddTable("printer(department_id,kind)", "(1,'laser'),(1,'laser'),(2,'ink')");
    universe.Join("printer.department_id=department.id");
    universe.Object("Printer", "printer.kind");
    Query query = universe.Ask({"Department", "Employees"});
    query.conditions.Add(universe.Where("Printer", ConditionOperator::equalTo, {"laser"}));
    EXPECT_EQ(universe.Rows(query), Lines{"Sales 3"});
}

// The keys run in a circle: from the firm to its head, from an employee to the department, and
// from there to the firm. A count gives the direction, plain names don't.
TEST(Routes, AskWhichWayRoundIsMeant) {
    SmallUniverse universe;
    universe.AddTable("firm(id,name,head_id)", "(1,'Acme',1)");
    universe.AddTable("department(id,firm_id)", "(1,1)");
    universe.AddTable("employee(id,name,department_id)", "(1,'Ann',1),(2,'Bob',1)");
    universe.Join("firm.head_id=employee.id");
    universe.Join("department.firm_id=firm.id");
    universe.Join("employee.department_id=department.id");
    universe.Object("Firm", "firm.name");
    universe.Object("Employee", "employee.name");
    universe.Object("Employees", "count(employee.id)");
    // Counted employees lead to the firm by their department, which gives 2. By the head it would
    // be 1.
    EXPECT_EQ(universe.Rows(universe.Ask({"Firm", "Employees"})), Lines{"Acme 2"});
    // As head, Ann alone would be shown; as staff, Ann and Bob.
    EXPECT_TRUE(universe.Rows(universe.Ask({"Firm", "Employee"}))[0].starts_with("Two ways lead"));
}

// Teachers and students are persons, with at most one row for each of them, so rows with the same
// key are the same person. Tutors and visits join teachers and students in other senses, which
// must not take the place of this one.
TEST(Routes, TakeTablesWithOneRowForEachOtherAsOne) {
    SmallUniverse universe;
    universe.AddTable("person(id,name)", "(1,'Ann'),(2,'Bob'),(3,'Cid')");
    universe.AddTable("teacher(person_id,title)", "(1,'Dr'),(2,'Prof')");
    universe.AddTable("student(person_id,degree,tutor_id)", "(2,'BSc',1),(3,'MSc',1)");
    universe.AddTable("course(id,name,teacher_id)", "(1,'Greek',1),(2,'Latin',2)");
    universe.AddTable("visit(course_id,student_id)", "(1,2),(1,3),(2,3)");
    // Marks person_id as a foreign key in teacher and student. That a person has at most one row
    // there is told by oneToOne in the joins below.
    markKeys(universe.universe);
    universe.Join("teacher.person_id=person.id", Cardinality::oneToOne);
    universe.Join("student.person_id=person.id", Cardinality::oneToOne);
    universe.Join("student.tutor_id=teacher.person_id");
    universe.Join("course.teacher_id=teacher.person_id");
    universe.Join("visit.course_id=course.id");
    universe.Join("visit.student_id=student.person_id");
    universe.Object("Person", "person.name");
    universe.Object("Title", "teacher.title");
    universe.Object("Degree", "student.degree");
    universe.Object("Course", "course.name");
    universe.Object("Courses", "count(course.id)");
    universe.Object("Persons", "count(person.id)");
    // Bob teaches Latin and is a student with a BSc, so the first case has one row; by the visits
    // it would be Greek BSc, Greek MSc and Latin MSc. By the tutors, Cid would have the title Dr,
    // and by the visits, he would stand beside both courses.
    const std::pair<std::vector<std::string>, Lines> cases[] = {
        {{"Course", "Degree"}, {"Latin BSc"}},  // that of its teacher, who is the same person
        {{"Degree", "Courses"}, {"BSc 1"}},
        {{"Course", "Title"}, {"Greek Dr", "Latin Prof"}},
        {{"Person", "Title"}, {"Ann Dr", "Bob Prof"}},  // not that of a student's tutor
        {{"Title", "Persons"}, {"Dr 1", "Prof 1"}},
        {{"Person", "Degree"}, {"Bob BSc", "Cid MSc"}},
        {{"Person", "Course"}, {"Ann Greek", "Bob Latin"}},
    };
    for (const auto& [results, rows] : cases) EXPECT_EQ(universe.Rows(universe.Ask(results)), rows);
}

// An order is invoiced and delivered, whether or not something came back.
TEST(Routes, LeadFromInvoicesToDeliveriesByTheirOrder) {
    SmallUniverse universe;
    universe.AddTable("orders(id,name)", "(1,'A'),(2,'B')");
    universe.AddTable("invoice(id,order_id,number)", "(10,1,'I1'),(20,2,'I2')");
    universe.AddTable("delivery(id,order_id,day)", "(100,1,'Mon'),(200,2,'Tue')");
    universe.AddTable("line(id,invoice_id,quantity)", "(1,10,5),(2,10,7),(3,20,11)");
    // Just one of the three lines came back. A way over this table would lose I2, and leave Mon
    // with 5 in place of 5 + 7 = 12.
    universe.AddTable("returned(id,line_id,delivery_id)", "(1,1,100)");
    markKeys(universe.universe);
    // With one invoice and one delivery for an order, the way over it neither repeats nor mixes up
    // rows.
    universe.Join("invoice.order_id=orders.id", Cardinality::oneToOne);
    universe.Join("delivery.order_id=orders.id", Cardinality::oneToOne);
    universe.Join("line.invoice_id=invoice.id");
    universe.Join("returned.line_id=line.id");
    universe.Join("returned.delivery_id=delivery.id");
    universe.Object("Number", "invoice.number");
    universe.Object("Day", "delivery.day");
    universe.Object("Quantity", "sum(line.quantity)");
    EXPECT_EQ(universe.Rows(universe.Ask({"Number", "Day"})), Lines({"I1 Mon", "I2 Tue"}));
    EXPECT_EQ(universe.Rows(universe.Ask({"Day", "Quantity"})), Lines({"Mon 12", "Tue 11"}));
}

// Claims and legs have a status each, but belong together by their shipment, also where a bill leads there.
TEST(Routes, JoinRowsByTheClosestThatTheyHaveInCommon) {
    SmallUniverse universe;
    universe.AddTable("status(id,label)", "(1,'open'),(2,'done')");
    universe.AddTable("service(id,code)", "(1,'fast'),(2,'slow')");
    universe.AddTable("shipment(id,service_id,status_id)", "(1,1,1),(2,2,1)");
    universe.AddTable("carrier(id,name,status_id)", "(1,'Air',1),(2,'Sea',2)");
    universe.AddTable("leg(id,shipment_id,carrier_id,status_id)", "(1,1,1,2),(2,2,2,2)");
    // Both claims and both legs have status 2. Joined by it, each carrier would get 10 + 20 = 30;
    // by the shipment, Air gets 10 and Sea 20.
    universe.AddTable("claim(id,shipment_id,status_id,amount)", "(1,1,2,10),(2,2,2,20)");
    // Of the two bills, just the first has status 2, so by the status both carriers would get its
    // price of 3. Lines have no shipment of their own and reach it by their bill.
    universe.AddTable("bill(id,shipment_id,status_id)", "(1,1,2),(2,2,1)");
    universe.AddTable("line(id,bill_id,price)", "(1,1,3),(2,2,4)");
    for (const char* key :
         {"shipment.service_id=service.id", "shipment.status_id=status.id", "carrier.status_id=status.id",
          "leg.shipment_id=shipment.id", "leg.carrier_id=carrier.id", "leg.status_id=status.id",
          "claim.shipment_id=shipment.id", "claim.status_id=status.id", "bill.shipment_id=shipment.id",
          "bill.status_id=status.id", "line.bill_id=bill.id"})
        universe.Join(key);
    universe.Object("Carrier", "carrier.name");
    universe.Object("Service", "service.code");
    universe.Object("Claimed", "sum(claim.amount)");
    universe.Object("Price", "sum(line.price)");
    EXPECT_EQ(universe.Rows(universe.Ask({"Carrier", "Claimed"})), (Lines{"Air 10", "Sea 20"}));
    EXPECT_EQ(universe.Rows(universe.Ask({"Carrier", "Price"})), (Lines{"Air 3", "Sea 4"}));
    // The carrier of the condition is reached by the legs of the shipment. Air has shipment 1,
    // with the fast service and the price of 3.
    Query query = universe.Ask({"Service", "Price"});
    query.conditions.Add(universe.Where("Carrier", ConditionOperator::equalTo, {"Air"}));
    EXPECT_EQ(universe.Rows(query), Lines{"fast 3"});
}

}  // namespace
}  // namespace reporting
