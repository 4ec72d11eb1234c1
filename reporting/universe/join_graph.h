#pragma once

#include <array>
#include <cstddef>
#include <string>
#include <unordered_map>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// Joins that lead round in a circle, so that two ways connect their tables; in the universe's order.
using JoinLoop = std::vector<ElementId>;

// What contexts make of a loop.
struct LoopContexts {
    std::vector<ElementId> contexts{};  // with at least one of its joins
    bool isSolved = false;              // each join is in one of them, and none has them all
    bool isCut = false;                 // none has them all
};

// Which tables the joins connect. Several joins between the same two tables count as one connection, unless
// they stand for different roles; a join of a single table counts as none. The graph shows the universe as it
// was when it was made.
class JoinGraph {
public:
    explicit JoinGraph(const Universe& universe);                              // all joins
    JoinGraph(const Universe& universe, const std::vector<ElementId>& joins);  // those of a context

    std::vector<JoinLoop> Loops(std::size_t most = 500) const;
    LoopContexts ContextsOf(const JoinLoop& loop) const;

private:
    struct Edge {
        std::array<std::size_t, 2> tables;  // by their places in the universe
        ElementId join;                     // the first one
    };
    struct Step {
        std::size_t edge;  // that leads here; none at a root
        std::size_t from;
        std::size_t depth;
    };

    void Add(const std::vector<const Join*>& joins);
    std::vector<Step> SpanningForest() const;
    JoinLoop LoopClosedBy(std::size_t edge, const std::vector<Step>& forest) const;

    const Universe& universe;
    std::vector<Edge> edges;
    std::vector<std::vector<std::size_t>> edgesOfTable;
    std::unordered_map<ElementId, std::size_t> edgeOfJoin;
};

// The tables of a loop, from the first one of its first join: a>>b>>c>>a.
std::string pathOfLoop(const Universe& universe, const JoinLoop& loop);

}  // namespace reporting
