/*
 * Finds groups of tables from which keys lead equally near to the same two tables. Links that are
 * mere remarks leave the graph first, then Distances follows the keys from each table and keeps
 * the results for lookup in both directions. The main loop goes from one table down to its starts
 * and from these up to other tables, which yields the nearest common starts of each pair. Two or
 * more of them pass through thoseApart, and a set that is already known isn't reported again.
 */
#include "reporting/universe/equal_starts.h"

#include <algorithm>
#include <set>

#include "reporting/universe/row_subjects.h"

namespace reporting {

namespace {

using Place = KeyGraph::Place;

// How far keys lead between all tables.
class Distances {
public:
    struct Entry {
        Place table;
        std::size_t distance;
    };

    explicit Distances(const KeyGraph& graph)
        : above(graph.TableCount()),
          below(graph.TableCount()),
          leads(graph.TableCount(), std::vector<bool>(graph.TableCount())) {
        // Starts are added in rising order, so the lists in `below` rise too, and so do the starts
        // gathered from them. The set of known vectors relies on this order to recognise the same
        // starts.
        for (Place start = 0; start < above.size(); ++start) {
            const KeyChains chains = graph.ChainsFrom(start);
            for (const KeyChains::End& end : chains.Ends()) {
                above[start].push_back({end.table, end.distance});
                below[end.table].push_back({start, end.distance});
                leads[start][end.table] = true;
            }
        }
    }

    const std::vector<Entry>& Above(Place table) const { return above[table]; }
    const std::vector<Entry>& Below(Place table) const { return below[table]; }
    bool LeadsTo(Place from, Place to) const { return leads[from][to]; }

private:
    std::vector<std::vector<Entry>> above, below;
    std::vector<std::vector<bool>> leads;
};

// Those that another one leads to stand for no rows of their own here.
std::vector<Place> thoseApart(const std::vector<Place>& starts, const Distances& distances) {
    std::vector<Place> apart;
    for (Place start : starts) {
        // Being apart is mutual, so the result is empty or has at least two starts. If A leads to
        // B and C, which don't lead to each other, A is dropped while B and C stay.
        auto isApart = [&](Place other) {
            return other != start && !distances.LeadsTo(start, other) && !distances.LeadsTo(other, start);
        };
        if (std::ranges::any_of(starts, isApart)) apart.push_back(start);
    }
    return apart;
}

}  // namespace

std::vector<EqualStarts> findEqualStarts(const Universe& universe, KeyGraph graph) {
    const RowSubjects subjects(universe);
    for (Place link = 0; link < graph.Links().size(); ++link) {
        if (subjects.Describes(graph.Links()[link], SubjectKey::remark)) graph.LeaveOut(link);
    }
    // Distances are computed once, so links must be left out before this line. The graph is the
    // function's own copy, and the caller's keeps them.
    const Distances distances(graph);
    struct Nearest {
        std::size_t distance = 0;
        std::vector<Place> starts{};
    };
    std::vector<EqualStarts> found;
    std::set<std::vector<Place>> known;
    std::vector<Nearest> nearest(graph.TableCount());  // to one table and each other one
    for (Place one = 0; one < graph.TableCount(); ++one) {
        // The distance of the previous round stays, but it isn't compared while there are no
        // starts.
        for (Nearest& entry : nearest) entry.starts.clear();
        for (auto [start, distance] : distances.Below(one)) {
            if (distances.LeadsTo(one, start)) continue;  // and so to all that the start leads to
            for (auto [other, farther] : distances.Above(start)) {
                if (other <= one) continue;
                Nearest& entry = nearest[other];
                // A start at distances 1 and 1 gives 2 and replaces one at 1 and 2, which gave 3.
                // Another with 2 joins it.
                if (entry.starts.empty() || distance + farther < entry.distance)
                    entry = {distance + farther, {start}};
                else if (distance + farther == entry.distance)
                    entry.starts.push_back(start);
            }
        }
        for (Place other = one + 1; other < nearest.size(); ++other) {
            bool isOrdered = distances.LeadsTo(one, other) || distances.LeadsTo(other, one);
            if (isOrdered || nearest[other].starts.size() < 2) continue;
            std::vector<Place> apart = thoseApart(nearest[other].starts, distances);
            if (!apart.empty() && known.insert(apart).second)
                found.push_back({std::move(apart), {one, other}});
        }
    }
    return found;
}

}  // namespace reporting
