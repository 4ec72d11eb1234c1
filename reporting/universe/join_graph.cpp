/*
 * Treats tables as nodes and the links between them as edges, finds loops and tells how contexts
 * break them up. A constructor hands its joins to Add, which fills the edges and their indexes;
 * the other methods only read them. Loops builds a spanning forest and makes a loop of each edge
 * that the forest leaves out. A loop lists its joins in edge order, so pathOfLoop has to find the
 * way round itself. The universe must outlive the graph, which keeps a reference to it.
 */
#include "reporting/universe/join_graph.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>

#include "reporting/universe/table_links.h"

namespace reporting {

namespace {

constexpr std::size_t none = static_cast<std::size_t>(-1);

}  // namespace

JoinGraph::JoinGraph(const Universe& shownUniverse)
    : universe(shownUniverse), edgesOfTable(shownUniverse.Tables().Count()) {
    Add({universe.Joins().begin(), universe.Joins().end()});
}

JoinGraph::JoinGraph(const Universe& shownUniverse, const std::vector<ElementId>& joins)
    : universe(shownUniverse), edgesOfTable(shownUniverse.Tables().Count()) {
    std::unordered_set<ElementId> wanted(joins.begin(), joins.end());
    std::vector<const Join*> found;
    // Goes through the universe's joins, not through the ids: this gives the same order as the
    // other constructor, and unknown or repeated ids have no effect.
    std::ranges::copy_if(universe.Joins(), std::back_inserter(found),
                         [&](const Join* join) { return wanted.contains(join->Id()); });
    Add(found);
}

void JoinGraph::Add(const std::vector<const Join*>& joins) {
    for (const TableLink& link : linksOf(universe, joins)) {
        std::size_t left = universe.Tables().PlaceOf(link.tables[0]);
        std::size_t right = universe.Tables().PlaceOf(link.tables[1]);
        // A place equal to the number of tables belongs to no table; as an index it would lie
        // outside edgesOfTable.
        if (left == edgesOfTable.size() || right == edgesOfTable.size()) continue;
        for (const Join* join : link.joins) {
            if (!link.IsShared(join)) edgeOfJoin.emplace(join->Id(), edges.size());
        }
        edgesOfTable[left].push_back(edges.size());
        edgesOfTable[right].push_back(edges.size());
        edges.push_back({{left, right}, link.joins.front()->Id()});
    }
}

// Breadth first, so that loops are short.
std::vector<JoinGraph::Step> JoinGraph::SpanningForest() const {
    std::vector<Step> forest(edgesOfTable.size(), {none, none, none});
    std::vector<std::size_t> reached;
    for (std::size_t root = 0; root < forest.size(); root++) {
        if (forest[root].depth != none) continue;
        forest[root].depth = 0;
        reached.assign(1, root);
        for (std::size_t next = 0; next < reached.size(); next++) {
            std::size_t table = reached[next];
            for (std::size_t edge : edgesOfTable[table]) {
                std::size_t other = edges[edge].tables[edges[edge].tables[0] == table];
                if (forest[other].depth != none) continue;
                forest[other] = {edge, table, forest[table].depth + 1};
                reached.push_back(other);
            }
        }
    }
    return forest;
}

// With an earlier one between the same tables it is a loop of two, which is easier to understand.
JoinLoop JoinGraph::LoopClosedBy(std::size_t edge, const std::vector<Step>& forest) const {
    auto [left, right] = edges[edge].tables;
    for (std::size_t other : edgesOfTable[left]) {
        if (other < edge && (edges[other].tables[0] == right || edges[other].tables[1] == right))
            return {edges[other].join, edges[edge].join};
    }
    std::vector<std::size_t> way{edge};
    auto [one, other] = edges[edge].tables;
    while (one != other) {
        // Climbs from both ends until they meet at a common ancestor. `deeper` refers to `one` or
        // `other` itself, so its edge has to be read before it moves up.
        std::size_t& deeper = forest[one].depth > forest[other].depth ? one : other;
        way.push_back(forest[deeper].edge);
        deeper = forest[deeper].from;
    }
    std::ranges::sort(way);
    JoinLoop loop;
    for (std::size_t step : way) loop.push_back(edges[step].join);
    return loop;
}

std::vector<JoinLoop> JoinGraph::Loops(std::size_t most) const {
    std::vector<Step> forest = SpanningForest();
    std::vector<JoinLoop> loops;
    for (std::size_t edge = 0; edge < edges.size() && loops.size() < most; edge++) {
        auto [left, right] = edges[edge].tables;
        // An edge belongs to the forest if one of its ends was reached by it. A square with one
        // diagonal has 5 edges, 3 of them in the forest, so 2 loops result, though it holds 3
        // circles.
        if (forest[left].edge != edge && forest[right].edge != edge)
            loops.push_back(LoopClosedBy(edge, forest));
    }
    return loops;
}

LoopContexts JoinGraph::ContextsOf(const JoinLoop& loop) const {
    std::unordered_set<std::size_t> inLoop, covered;
    for (ElementId join : loop) inLoop.insert(edgeOfJoin.at(join));
    LoopContexts result{.isCut = true};
    for (const Context* context : universe.Contexts()) {
        std::unordered_set<std::size_t> shared;
        for (ElementId join : (*context)->joins) {
            auto edge = edgeOfJoin.find(join);
            if (edge != edgeOfJoin.end() && inLoop.contains(edge->second)) shared.insert(edge->second);
        }
        if (shared.empty()) continue;
        result.contexts.push_back(context->Id());
        // Must stand before merge, which moves elements out of `shared`. Contexts that cover the
        // edges {1, 2} and {2, 3} of a loop {1, 2, 3} solve it, while {1, 2} alone only cuts it.
        if (shared.size() == inLoop.size()) result.isCut = false;
        covered.merge(shared);
    }
    result.isSolved = result.isCut && covered.size() == inLoop.size();
    return result;
}

std::string pathOfLoop(const Universe& universe, const JoinLoop& loop) {
    std::vector<const JoinValues*> unused;
    for (ElementId id : loop) {
        if (const Join* join = universe.Joins().Find(id)) unused.push_back(&**join);
    }
    if (unused.empty()) return "";
    ElementId table = unused.front()->ends[0].table;
    std::string path = (*universe.Tables().Find(table))->name;
    auto isHere = [&](const JoinValues* join) {
        return join->ends[0].table == table || join->ends[1].table == table;
    };
    // Each round leaves the current table by the first unused join that touches it: with a-b, b-c,
    // a-c the tables are a, b, c and a again. Taking the join out keeps the walk from turning
    // back.
    for (auto next = unused.begin(); (next = std::ranges::find_if(unused, isHere)) != unused.end();) {
        table = (*next)->ends[(*next)->ends[0].table == table].table;
        path += ">>" + (*universe.Tables().Find(table))->name;
        unused.erase(next);
    }
    return path;
}

}  // namespace reporting
