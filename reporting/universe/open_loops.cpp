#include "reporting/universe/open_loops.h"

#include <algorithm>
#include <map>
#include <set>

#include "reporting/universe/loop_solutions.h"
#include "reporting/universe/table_links.h"

namespace reporting {

namespace {

class LoopSearch {
public:
    explicit LoopSearch(std::vector<TableLink> usedLinks) : links(std::move(usedLinks)) {
        for (std::size_t place = 0; place < links.size(); ++place) {
            linkOf[links[place].joins.front()->Id()] = place;
            for (ElementId table : links[place].tables) {
                ElementId from = links[place].Beside(table);
                if (links[place].LeadsToOne(table)) above[from].push_back({from, table, place});
            }
        }
    }

    // Two ways from one table to another that are as near.
    std::vector<JoinLoop> Ties(std::size_t most) const {
        std::set<JoinLoop> ties;
        for (const auto& [table, steps] : above) {
            if (ties.size() >= most) break;
            AddTiesFrom(table, ties);
        }
        return {ties.begin(), ties.end()};
    }

    // Whether joins lead from some tables of the loop to all others. In a ring they do so from each, but by
    // other ways.
    bool HasStart(const JoinLoop& loop) const {
        std::set<ElementId> tables;
        bool isOneToOne = true;
        for (ElementId join : loop) {
            const TableLink& link = links[linkOf.at(join)];
            tables.insert(link.tables.begin(), link.tables.end());
            int ones = link.isOne[0] + link.isOne[1];
            if (ones == 0) return false;  // many rows belong to many
            isOneToOne = isOneToOne && ones == 2;
        }
        auto isStart = [&](ElementId table) { return std::ranges::includes(AllAbove(table), tables); };
        auto starts = std::size_t(std::ranges::count_if(tables, isStart));
        return starts > 0 && (starts < tables.size() || isOneToOne);
    }

private:
    struct Step {
        ElementId from, to;
        std::size_t link;
    };

    const std::set<ElementId>& AllAbove(ElementId start) const {
        auto [known, isNew] = allAbove.try_emplace(start, std::set{start});
        if (!isNew) return known->second;
        std::vector<ElementId> reached{start};
        for (std::size_t next = 0; next < reached.size(); ++next) {
            auto steps = above.find(reached[next]);
            if (steps == above.end()) continue;
            for (const Step& step : steps->second) {
                if (known->second.insert(step.to).second) reached.push_back(step.to);
            }
        }
        return known->second;
    }

    void AddTiesFrom(ElementId start, std::set<JoinLoop>& ties) const {
        std::map<ElementId, std::size_t> distances{{start, 0}};
        std::map<ElementId, Step> cameBy;
        std::vector<ElementId> reached{start};
        for (std::size_t next = 0; next < reached.size(); ++next) {
            auto steps = above.find(reached[next]);
            if (steps == above.end()) continue;
            std::size_t distance = distances[reached[next]] + 1;
            for (const Step& step : steps->second) {
                auto [known, isNew] = distances.emplace(step.to, distance);
                if (isNew) {
                    cameBy.emplace(step.to, step);
                    reached.push_back(step.to);
                } else if (known->second == distance) {
                    ties.insert(LoopOf(cameBy, cameBy.at(step.to), step));
                }
            }
        }
    }

    // Back from the table that both steps lead to, until their ways meet.
    JoinLoop LoopOf(const std::map<ElementId, Step>& cameBy, Step one, Step other) const {
        std::set<std::size_t> used{one.link, other.link};
        while (one.from != other.from) {
            one = cameBy.at(one.from);
            other = cameBy.at(other.from);
            used.insert({one.link, other.link});
        }
        JoinLoop loop;
        for (std::size_t link : used) loop.push_back(links[link].joins.front()->Id());
        return loop;
    }

    const std::vector<TableLink> links;
    std::map<ElementId, std::size_t> linkOf;  // by its first join
    std::map<ElementId, std::vector<Step>> above;
    mutable std::map<ElementId, std::set<ElementId>> allAbove;  // as far as it was asked for
};

std::vector<JoinLoop> undecidedOf(const Universe& universe, std::vector<JoinLoop> loops,
                                  const LoopSearch& search, std::size_t most) {
    std::vector<JoinLoop> ties = search.Ties(most);
    std::erase_if(loops, [&](const JoinLoop& loop) {
        bool isTie = std::ranges::find(ties, loop) != ties.end();
        return !isTie && !lacksCardinality(universe, loop) && search.HasStart(loop);
    });
    for (JoinLoop& tie : ties) {
        if (std::ranges::find(loops, tie) == loops.end()) loops.push_back(std::move(tie));
    }
    return loops;
}

}  // namespace

std::vector<JoinLoop> findUndecidedLoops(const Universe& universe, std::size_t most) {
    return undecidedOf(universe, JoinGraph(universe).Loops(most), LoopSearch(linksOf(universe)), most);
}

std::vector<JoinLoop> findUndecidedLoops(const Universe& universe, const std::vector<ElementId>& joins) {
    std::vector<const Join*> used;
    for (const Join* join : universe.Joins()) {
        if (std::ranges::find(joins, join->Id()) != joins.end()) used.push_back(join);
    }
    constexpr std::size_t most = 500;
    return undecidedOf(universe, JoinGraph(universe, joins).Loops(most), LoopSearch(linksOf(universe, used)),
                       most);
}

std::vector<JoinLoop> findOpenLoops(const Universe& universe, std::size_t most) {
    JoinGraph graph(universe);
    std::vector<JoinLoop> loops = findUndecidedLoops(universe, most);
    std::erase_if(loops, [&](const JoinLoop& loop) { return graph.ContextsOf(loop).isSolved; });
    return loops;
}

}  // namespace reporting
