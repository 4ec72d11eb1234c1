/*
 * Checks which loops the joins of a universe form and whether contexts break them up. The fixture
 * makes tables as joins name them and turns each loop into a path such as a>>b>>c>>a, so that
 * results can be compared as texts.
 */
#include "reporting/universe/join_graph.h"

#include <gtest/gtest.h>

#include "reporting/universe/join_text.h"

namespace reporting {
namespace {

class Graph : public testing::Test {
protected:
    ElementId Join(const std::string& left, const std::string& right) {
        for (const std::string& name : {left, right}) {
            if (!universe.FindTable(name))
                universe.Tables().Add({.name = name, .columns = {{.name = "x"}, {.name = "y"}}});
        }
        return universe.Joins().Add(makeJoin(universe, left + ".x=" + right + ".x")).Id();
    }
    std::vector<std::string> Paths() const {
        std::vector<std::string> paths;
        for (const JoinLoop& loop : JoinGraph(universe).Loops()) paths.push_back(pathOfLoop(universe, loop));
        return paths;
    }
    void Context(const char* name, std::vector<ElementId> joins) {
        universe.Contexts().Add({.name = name, .joins = std::move(joins)});
    }

    Universe universe;
};

TEST_F(Graph, FindsEachLoopOnce) {
    Join("a", "b"), Join("c", "a"), Join("b", "c");
    EXPECT_EQ(Paths(), std::vector<std::string>{"a>>b>>c>>a"});
    // None of the next four joins closes a loop: one runs beside a join of the same two tables,
    // one ties a table to itself, c to d is a dead end, and e to f stands apart.
    universe.Joins().Add(makeJoin(universe, "a.y=b.y"));  // beside the first one
    universe.Joins().Add(makeJoin(universe, "a.y=a.x"));
    Join("c", "d"), Join("e", "f");
    EXPECT_EQ(Paths().size(), 1u);
    Join("d", "a");
    // The way round all four tables, a, b, c and d, isn't listed, as it is made up of these two
    // loops.
    EXPECT_EQ(Paths(), (std::vector<std::string>{"a>>b>>c>>a", "c>>a>>d>>c"}));
    EXPECT_EQ(JoinGraph(universe).Loops(1).size(), 1u);
}

TEST_F(Graph, TellsWhetherContextsSolveALoop) {
    ElementId f1a = Join("f1", "a"), f1b = Join("f1", "b"), f2a = Join("f2", "a"), f2b = Join("f2", "b");
    JoinGraph graph(universe);
    ASSERT_EQ(graph.Loops().size(), 1u);
    JoinLoop loop = graph.Loops()[0];
    EXPECT_TRUE(graph.ContextsOf(loop).contexts.empty());
    EXPECT_FALSE(graph.ContextsOf(loop).isSolved);
    // The loop runs f1, a, f2, b. A context with the two joins of f1 cuts it, but those of f2 are
    // in no context yet. The graph is older than the contexts and still takes them into account.
    Context("f1", {f1a, f1b});
    EXPECT_FALSE(graph.ContextsOf(loop).isSolved);
    EXPECT_TRUE(graph.ContextsOf(loop).isCut);
    Context("f2", {f2a, f2b});
    EXPECT_TRUE(graph.ContextsOf(loop).isSolved);
    EXPECT_TRUE(JoinGraph(universe, {f1a, f1b, f2a}).Loops().empty());
    // This context holds the whole loop again, so the loop counts as unsolved although the other
    // two contexts are still there.
    Context("all", {f1a, f1b, f2a, f2b});
    EXPECT_FALSE(graph.ContextsOf(loop).isSolved);
    EXPECT_EQ(graph.ContextsOf(loop).contexts.size(), 3u);
}

}  // namespace
}  // namespace reporting
