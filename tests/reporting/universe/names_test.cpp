/*
 * Checks which names elements of a universe may take and that texts elsewhere follow when a name
 * or a class changes. Each test starts from a small universe of its own, with two joined tables
 * and two classes whose objects refer to them. Within a test the renames add up, so later lines
 * work with the names that earlier ones left. The last test turns element values into text and
 * back, and needs none of these elements.
 */
#include "reporting/universe/names.h"

#include <gtest/gtest.h>

#include "reporting/universe/join_text.h"
#include "reporting/universe/universe_text.h"

using namespace reporting;

namespace {

class Names : public testing::Test {
protected:
    Names() {
        orders = universe.Tables().Add({.name = "orders"}).Id();
        region = universe.Tables().Add({.name = "region"}).Id();
        join = universe.Joins().Add(makeJoin(universe, "orders.region_id=region.id")).Id();
        geography = universe.AddClass({.name = "Geography"}).Id();
        measures = universe.AddClass({.name = "Measures"}).Id();
        name = universe
                   .AddObject({.name = "Region", .select = "region.name", .values = {.sql = "region.x"}},
                              geography)
                   .Id();
        universe.AddObject({.name = "Country"}, geography);
        // Names an object by its class and a table directly, so this one text shows whether
        // renames of classes, objects and tables arrive.
        user = universe
                   .AddObject({.name = "User", .select = "upper(@Select(Geography\\Region))||orders.x"},
                              measures)
                   .Id();
    }

    // Gives the error's message, or an empty text if the rename went through. The new name then
    // stays in the universe for the lines that follow.
    std::string Refusal(ElementReference element, std::string_view newName) {
        try {
            renameElement(universe, element, newName);
        } catch (const UniverseError& error) {
            return error.what();
        }
        return "";
    }

    const std::string& SelectOf(ElementId object) { return (*universe.Objects().Find(object))->select; }

    Universe universe;
    ElementId orders, region, join, geography, measures, name, user;
};

}  // namespace

TEST_F(Names, AreRefusedWhenEmptyLongOrTaken) {
    ElementReference object{ElementKind::object, name}, table{ElementKind::table, region};
    EXPECT_NE(Refusal(object, "Country"), "");
    EXPECT_NE(Refusal(object, "  "), "");
    EXPECT_NE(Refusal(object, std::string(36, 'x')), "");
    EXPECT_NE(Refusal({ElementKind::classKind, geography}, "Measures"), "");
    EXPECT_NE(Refusal(table, "ORDERS"), "");
    EXPECT_EQ(Refusal(object, " Region "), "");
    EXPECT_EQ(checkName(universe, object, "Sales of\r\nthe year\n"), "Sales of the year");  // as pasted
    EXPECT_EQ(Refusal(object, "User"), "");  // that of another class
    EXPECT_EQ(Refusal(table, "Region"), "");
    std::string accents;
    for (int i = 0; i < 35; i++) accents += "\xc3\xa9";
    // The limit counts characters, not bytes: 35 of two bytes each pass, while 36 plain ones were
    // refused above.
    EXPECT_EQ(Refusal(object, accents), "");
    // Whole characters make room for the number: 66 bytes are 33 characters, and " 2" brings them
    // to 35 again.
    EXPECT_EQ(freeNameLike(accents, [&](const std::string& other) { return other == accents; }),
              accents.substr(0, 66) + " 2");
}

TEST_F(Names, ChangeInAllTextsThatHaveThem) {
    renameElement(universe, {ElementKind::classKind, geography}, "Places");
    renameElement(universe, {ElementKind::object, name}, "Area (large)");
    EXPECT_EQ(SelectOf(user), "upper(@Select(Places\\Area (large)))||orders.x");
    keepReferences(universe, [&] { universe.MoveObject(name, measures); });
    EXPECT_EQ(SelectOf(user), "upper(@Select(Measures\\Area (large)))||orders.x");

    // Both names change in one step. One after the other, orders would become region and then "all
    // regions" along with the real one.
    renameTables(universe, {{orders, "region"}, {region, "all regions"}});
    EXPECT_EQ((*universe.Joins().Find(join))->text, "region.region_id=\"all regions\".id");
    EXPECT_EQ(SelectOf(name), "\"all regions\".name");
    EXPECT_EQ((*universe.Objects().Find(name))->values.sql, "\"all regions\".x");
    EXPECT_EQ(SelectOf(user), "upper(@Select(Measures\\Area (large)))||region.x");
    EXPECT_THROW(renameTables(universe, {{orders, "a"}, {region, "A"}}), UniverseError);
}

TEST_F(Names, AndOtherValuesSurviveAsText) {
    ObjectValues object{
        .name = "A \"b\" \\ \xc3\xa9\n\x01", .type = ColumnType::date, .tables = {1, 0x20001}};
    object.uses = {false, true, false};
    object.values.name = "Year";
    std::string text = writeValues(object);
    EXPECT_EQ(readValues<ObjectValues>(text), object);
    EXPECT_EQ(writeValues(TableValues{.name = "t", .columns = {{.name = "c"}}, .place = GridPoint{-1, 2}}),
              R"({"name":"t","columns":[{"name":"c"}],"place":{"x":-1,"y":2}})");
    // Unknown fields are skipped with all that is nested in them, and the missing y reads as 0.
    EXPECT_EQ(readValues<NoteValues>(R"({"later":[1,{"a":null}],"text":"b","place":{"x":3}})"),
              (NoteValues{"b", {3, 0}}));
    // The closing brace comes last, so each shorter piece is incomplete, the empty one too.
    for (std::size_t length = 0; length < text.size(); length++)
        EXPECT_THROW(readValues<ObjectValues>(text.substr(0, length)), UniverseError) << length;
    EXPECT_THROW(readValues<ObjectValues>(R"({"qualification":9})"), UniverseError);
}
