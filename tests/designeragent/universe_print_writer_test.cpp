/*
 * Checks the printed description of a universe, written as plain text. The fixture builds a small
 * universe with two joined tables and a class that has a date, a quarter derived from it and a
 * class below. Text() prints just the sections it is given. Short sections are compared as a
 * whole, which also fixes indents and empty lines, and longer ones are searched for single lines.
 */
#include "designeragent/print/universe_print_writer.h"

#include <gtest/gtest.h>

#include "designeragent/print/plain_text_lines.h"
#include "reporting/universe/join_text.h"

using namespace reporting;

namespace {

class Description : public testing::Test {
protected:
    Description() {
        universe.Tables().Add({.name = "a", .columns = {{"x", ColumnType::number, ColumnKey::primary}}});
        universe.Tables().Add({.name = "b", .columns = {{"x", ColumnType::text, ColumnKey::none}}});
        universe.Joins().Add(makeJoin(universe, "a.x=b.x", Cardinality::oneToMany));
        ElementId sales = universe.AddClass({.name = "Sales"}).Id();
        // Added before Quarter, which needs its id to be derived from it.
        ObjectValues day{.name = "Day", .select = "a.x", .type = ColumnType::date};
        ElementId date = universe.AddObject(day, sales).Id();
        universe.AddObject({.name = "Quarter", .derivedFrom = date, .period = Period::quarter}, sales);
        universe.AddClass({.name = "Returns"}, sales);
    }
    // Takes pointers to members of the settings. All switches are turned off first, so that no
    // default adds a section to the expected text.
    std::string Text(std::initializer_list<bool DesignerSettings::*> printed) {
        DesignerSettings settings;
        for (const DesignerSwitch& option : designerSwitches()) settings.*option.field = false;
        for (auto option : printed) settings.*option = true;
        PlainTextLines lines;
        UniversePrintWriter(universe, settings, lines).Write();
        return lines.Text();
    }

    Universe universe;
};

}  // namespace

TEST_F(Description, HasTheChosenSections) {
    // Without a section nothing is written, not even an empty line, but a chosen section that has
    // no contents says so.
    EXPECT_EQ(Text({}), "");
    EXPECT_EQ(Text({&DesignerSettings::printsHierarchies}), "Hierarchies\n\n  no hierarchies\n\n");
    // The derived object stands level with Day and carries its name in front, while the class
    // Returns comes after the objects.
    EXPECT_EQ(Text({&DesignerSettings::printsObjectTree}),
              "Classes and objects\n  Sales\n    Day\n    Day/Quarter\n    Returns\n\n");
    EXPECT_EQ(
        Text({&DesignerSettings::printsJoinDetails}),
        "Joins in detail\n\n  Join 0: a.x=b.x\n  Cardinality: one to many\n  May be missing: none\n\n\n");
    EXPECT_EQ(Text({&DesignerSettings::printsTableDetails}),
              "Tables in detail\n\n  Table: a\n    Columns:\n      x number primary key\n"
              "  Table: b\n    Columns:\n      x text\n\n");
}

TEST_F(Description, TellsDatesAndLimits) {
    // A date that cannot be read is printed as a dash.
    universe.revision.created = "no date";
    universe.ModifyDefinition([](UniverseDefinition& definition) {
        // The limit is set in seconds and printed in minutes: 300 become 5.
        definition.controls[std::size_t(Control::answerTime)] = {true, 300};
        // A line break in the comments begins a new line, which is indented further than the
        // first.
        definition.comments = "one\r\ntwo";
    });
    std::string text = Text({&DesignerSettings::printsSummary});
    for (const char* line : {"    Created: -  by", "    Longest time until an answer: 5 minutes\n",
                             "    Comments: one\n      two\n", "    Most rows: none\n"})
        EXPECT_NE(text.find(line), text.npos) << line << text;
}

TEST_F(Description, HasTheSqlOfListsOfValues) {
    const ElementId day = universe.Objects()[0].Id();
    EXPECT_NE(Text({&DesignerSettings::printsObjectDetails}).find("List of values: standard\n"),
              std::string::npos);
    // As long as an object has no SQL of its own for its list, the list is called standard. This
    // gives Day one.
    universe.Objects().Modify(day, [](ObjectValues& object) { object.values.sql = "round(b.x)"; });
    const std::string text = Text({&DesignerSettings::printsObjectDetails});
    EXPECT_NE(text.find("SQL of the list: round(b.x)\n"), std::string::npos) << text;
}

TEST_F(Description, NamesTheStrategies) {
    // All lines are searched for as one text, so their order and the lack of anything between them
    // count too.
    std::string usual = "  Strategies\n    Joins: Same names\n    Objects: None\n    Tables: None\n";
    EXPECT_NE(Text({&DesignerSettings::printsSummary}).find(usual), std::string::npos)
        << Text({&DesignerSettings::printsSummary});
    universe.ModifyDefinition([](UniverseDefinition& definition) {
        definition.joinStrategy = "Foreign keys";
        definition.objectStrategy = "Shop classes";
        definition.tableStrategy = "Dictionary";
    });
    std::string chosen = "    Joins: Foreign keys\n    Objects: Shop classes\n    Tables: Dictionary\n";
    EXPECT_NE(Text({&DesignerSettings::printsSummary}).find(chosen), std::string::npos)
        << Text({&DesignerSettings::printsSummary});
}

TEST_F(Description, LeavesOutWhatIsLinkedUnlessItIsWanted) {
    universe.ModifyDefinition([](UniverseDefinition& definition) { definition.links = {{1, "Base"}}; });
    // The upper part of this id, 1, is the number of the link Base, and the lower 16 bits number
    // the table within it. That is how the description knows where the table comes from.
    universe.Tables().Add({.name = "linked"}, 1 << 16 | 1);
    EXPECT_EQ(Text({&DesignerSettings::printsTables}), "Tables\n\n  a\n  b\n\n");
    EXPECT_EQ(Text({&DesignerSettings::printsTables, &DesignerSettings::printsLinkedItems}),
              "Tables\n\n  a\n  b\n  linked (Base)\n\n");
}
