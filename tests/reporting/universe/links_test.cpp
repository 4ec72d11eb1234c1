#include "reporting/universe/links.h"

#include <gtest/gtest.h>

#include "reporting/universe/consistency.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/names.h"

using namespace reporting;

namespace {

// `outer` uses `middle`, which uses `inner`. Each has a table and a class with an object of its name.
class Links : public testing::Test {
protected:
    Links() {
        Fill(inner, "inner");
        Fill(middle, "middle");
        Fill(outer, "outer");
        addLink(middle, "inner.universe", inner);
        link = addLink(outer, "middle.universe", middle);
    }

    static void Fill(Universe& universe, const std::string& name) {
        universe.Tables().Add({.name = name, .columns = {{.name = "id"}}});
        universe.AddObject({.name = name, .select = name + ".id"}, universe.AddClass({.name = name}).Id());
    }

    std::string Tables() const {
        std::string names;
        for (const Table* table : outer.Tables()) names += (*table)->name + (table->IsOwn() ? " " : "* ");
        return names;
    }

    Universe inner, middle, outer;
    std::uint32_t link;
};

}  // namespace

TEST_F(Links, ShowElementsThatCanOnlyBeArranged) {
    EXPECT_EQ(Tables(), "outer middle* inner* ");
    EXPECT_TRUE(isConsistent(outer));
    ElementId table = outer.FindTable("inner")->Id(), item = outer.FindObject("middle", "middle")->Id();
    outer.Tables().Modify(table, [](TableValues& values) { values.place = {3, 4}; });
    EXPECT_THROW(renameElement(outer, {ElementKind::object, item}, "x"), UniverseError);
    EXPECT_THROW(outer.Remove({{ElementKind::table, table}}), UniverseError);
    EXPECT_THROW(outer.AddObject({.name = "x"}, (*outer.Objects().Find(item))->classId), UniverseError);
    EXPECT_TRUE(isConsistent(outer));

    // What changes there shows here after a refresh.
    renameElement(middle, {ElementKind::classKind, middle.Classes().FindByName("middle")->Id()}, "centre");
    middle.Remove({{ElementKind::table, middle.FindTable("middle")->Id()}});
    middle.Tables().Add({.name = "new"});
    const Object* address = outer.Objects().Find(item);
    refreshLink(outer, link, middle);
    EXPECT_EQ(Tables(), "outer inner* new* ");
    EXPECT_EQ(outer.FindObject("centre", "middle"), address);
    EXPECT_EQ((*outer.Tables().Find(table))->place, (GridPoint{3, 4}));
    EXPECT_TRUE(isConsistent(outer));
}

TEST_F(Links, EndWithOrWithoutTheirElements) {
    UniverseSnapshot before = outer.TakeSnapshot();
    outer.Joins().Add(makeJoin(outer, "outer.id=middle.id"));
    removeLink(outer, link);
    EXPECT_EQ(Tables(), "outer ");
    EXPECT_EQ(outer.Joins().Count(), 0u);
    EXPECT_TRUE(outer.Definition().links.empty());

    outer.Restore(before);
    ElementId join = outer.Joins().Add(makeJoin(outer, "outer.id=inner.id")).Id();
    adoptLink(outer, link);
    EXPECT_EQ(Tables(), "outer middle inner ");
    EXPECT_EQ((*outer.Joins().Find(join))->ends[1].table, outer.FindTable("inner")->Id());
    EXPECT_TRUE(outer.FindObject("inner", "inner")->IsOwn());
    EXPECT_TRUE(isConsistent(outer));
}
