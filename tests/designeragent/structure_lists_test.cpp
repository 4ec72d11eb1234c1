/*
 * Checks the lists of tables, joins and contexts beside the drawing, and the texts that keep the
 * layout and the view. A link between two lists makes one show just what belongs to the selection
 * in the other. The lists read both the elements and the selection from the universe, so the tests
 * select there, switch a link and compare the rows.
 */
#include "designeragent/structure/structure_lists.h"

#include <gtest/gtest.h>

#include "designeragent/structure/structure_layout.h"
#include "reporting/universe/join_text.h"

using namespace reporting;

namespace {

struct Lists : testing::Test {
    Lists() {
        // Added out of order, so that the lists have to sort them.
        for (const char* name : {"c", "a", "b"})
            universe.Tables().Add({.name = name, .columns = {{.name = "id"}}});
        ab = {ElementKind::join, universe.Joins().Add(makeJoin(universe, "a.id=b.id")).Id()};
        bc = {ElementKind::join, universe.Joins().Add(makeJoin(universe, "b.id=c.id")).Id()};
        context = {ElementKind::context, universe.Contexts().Add({.name = "x", .joins = {bc.id}}).Id()};
    }
    std::string Shown(ElementKind kind) {
        std::string texts;
        for (const StructureLists::Row& row : lists.Rows(kind)) texts += row.text + ' ';
        return texts;
    }
    ElementReference Table(const char* name) { return {ElementKind::table, universe.FindTable(name)->Id()}; }

    Universe universe;
    StructureLists lists{universe};
    ElementReference ab, bc, context;
};

}  // namespace

TEST_F(Lists, FilterEachOther) {
    EXPECT_EQ(Shown(ElementKind::table), "a b c ");
    EXPECT_EQ(Shown(ElementKind::join), "a.id=b.id b.id=c.id ");
    universe.Select({Table("a")});
    lists.Switch(ListLink::joinsOfTables, true);
    EXPECT_EQ(Shown(ElementKind::join), "a.id=b.id ");
    universe.Select({context, bc});
    // Both links filter the list of joins, so switching this one on switches the other off. The
    // context holds just bc.
    lists.Switch(ListLink::joinsOfContexts, true);
    EXPECT_FALSE(lists.IsOn(ListLink::joinsOfTables));
    EXPECT_EQ(Shown(ElementKind::join), "b.id=c.id ");
    lists.Switch(ListLink::tablesOfJoins, true);
    EXPECT_EQ(Shown(ElementKind::table), "b c ");
    // This link runs opposite to tablesOfJoins and replaces it, so the list of tables is whole
    // again.
    lists.Switch(ListLink::joinsOfTables, true);
    EXPECT_EQ(Shown(ElementKind::table), "a b c ");
}

TEST_F(Lists, SelectOneKindAndTheJoinsOfContexts) {
    universe.Select({Table("a"), ab});
    EXPECT_EQ(lists.SelectionWith(ElementKind::join, {bc}), (Selection{Table("a"), bc}));
    // Choosing a context drops the table and the join selected before and brings in the joins of
    // the context.
    EXPECT_EQ(lists.SelectionWith(ElementKind::context, {context}), (Selection{context, bc}));
}

TEST(StructureLayout, SurvivesDamagedTexts) {
    StructureLayout layout{true, 100, 300, {50, 300, 150}};
    EXPECT_EQ(StructureLayout::FromText(layout.ToText()), layout);
    DrawingView view{8, 120, 40, 12, 24};
    EXPECT_EQ(DrawingView::FromText(view.ToText()), view);
    // Empty, too short, not a number, and negative: each gives the defaults as a whole, not a
    // mixture.
    for (const char* damaged : {"", "1 2", "x", "1 -5 3 4 5 6"}) {
        EXPECT_EQ(StructureLayout::FromText(damaged), StructureLayout()) << damaged;
        EXPECT_EQ(DrawingView::FromText(damaged), DrawingView()) << damaged;
    }
    EXPECT_EQ(DrawingView::FromText("99 0 0 0 0").zoom, DrawingView::largestZoom);
}
