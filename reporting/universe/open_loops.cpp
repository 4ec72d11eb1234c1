#include "reporting/universe/open_loops.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <optional>
#include <set>

#include "reporting/universe/equal_starts.h"
#include "reporting/universe/key_graph.h"
#include "reporting/universe/main_keys.h"
#include "reporting/universe/question_joins.h"
#include "reporting/universe/table_descriptions.h"
#include "reporting/universe/table_roles.h"

namespace reporting {

namespace {

using Place = KeyGraph::Place;
using Key = KeyGraph::Key;

// Two chains from the same rows to a table are parted by aliases, the rows that they start from by contexts.
enum class Ways { chains, starts };

// One for each start, with the contexts of all from there.
std::vector<JoinTree> startsOf(const std::vector<JoinTree>& trees) {
    std::vector<JoinTree> starts;
    for (const JoinTree& tree : trees) {
        auto known = std::ranges::find(starts, tree.start, &JoinTree::start);
        if (known == starts.end()) known = starts.insert(known, {.start = tree.start});
        for (ElementId context : tree.contexts) {
            if (std::ranges::find(known->contexts, context) == known->contexts.end())
                known->contexts.push_back(context);
        }
    }
    return starts;
}

class LoopSearch {
public:
    explicit LoopSearch(const Universe& usedUniverse)
        : universe(usedUniverse), questions(universe), links(linksOf(universe)), graph(links) {}

    std::vector<OpenLoop> All() {
        PartRoles();
        PartRings();
        PartChains();
        PartChainsOfPairs();
        NameCodes();
        PartStarts();
        std::map<ElementId, std::vector<LoopAlias::Companion>> descriptions;
        for (OpenLoop& loop : found) {
            for (LoopAlias& alias : loop.aliases) {
                auto [known, isNew] = descriptions.try_emplace(alias.table);
                if (isNew) known->second = descriptionsOf(universe, links, alias.table);
                alias.companions.insert(alias.companions.begin(), known->second.begin(), known->second.end());
            }
        }
        return std::move(found);
    }

private:
    // Whether a question for some tables finds two ways, or two starts, that the user can't choose from.
    bool IsOpen(const std::vector<ElementId>& tables, Ways ways) const {
        std::vector<JoinTree> trees = questions.Find({tables});
        if (ways == Ways::starts) trees = startsOf(trees);
        return trees.size() > 1 && contextsToChoose(trees).empty();
    }
    // Without contexts two chains are two ways, which spares a large universe thousands of questions.
    bool AreOpen(const std::vector<ElementId>& tables, bool areChains) const {
        return (areChains && universe.Contexts().Count() == 0) || IsOpen(tables, Ways::chains);
    }

    LoopAlias AliasFor(Place link, ElementId table, bool isBeside) const {
        return {.table = table, .join = links[link].joins.front()->Id(), .isBeside = isBeside};
    }
    bool HasRole(Place link, ElementId table) const {
        return !rolesAt(universe, endBeside(links[link], table), table).empty();
    }

    // Chains can have links in common, which belong to no loop.
    std::set<Place> ShortestLoopAmong(const std::set<Place>& some) const {
        std::set<Place> shortest;
        for (Place link : some) {
            std::vector<ElementId> reached{links[link].tables[0]};
            std::map<ElementId, std::set<Place>> ways{{reached[0], {link}}};
            for (std::size_t i = 0; i < reached.size(); ++i) {
                for (Place next : some) {
                    if (next == link || !links[next].Touches(reached[i])) continue;
                    ElementId table = links[next].Beside(reached[i]);
                    auto [way, isNew] = ways.emplace(table, ways.at(reached[i]));
                    if (!isNew) continue;
                    way->second.insert(next);
                    reached.push_back(table);
                }
            }
            auto loop = ways.find(links[link].tables[1]);
            if (loop != ways.end() && (shortest.empty() || loop->second.size() < shortest.size()))
                shortest = loop->second;
        }
        return shortest;
    }

    void Add(const std::set<Place>& some, std::vector<LoopAlias> aliases = {}) {
        OpenLoop& open = found.emplace_back();
        for (Place link : ShortestLoopAmong(some)) open.joins.push_back(links[link].joins.front()->Id());
        open.aliases = std::move(aliases);
    }

    bool LeadsBothWays(Place link) const {
        const std::vector<ElementId> asked{links[link].tables[0], links[link].tables[1]};
        if (!IsOpen(asked, Ways::starts)) return false;
        std::vector<TableLink> left;  // a key that moves leads both ways no longer
        for (Place other = 0; other < links.size(); ++other) {
            if (!IsMoved(other)) left.push_back(links[other]);
        }
        return startsOf(JoinTrees(universe, left).Find({asked})).size() > 1;
    }

    // What it leads to is looked at as if it had its alias already.
    bool MoveKey(Place link, const std::set<Place>& loop) {
        graph.LeaveOut(link);
        bool isKey = !links[link].isKnown || links[link].isOne[0] || links[link].isOne[1];
        if (!AreOpen({links[link].tables[0], links[link].tables[1]}, isKey)) return false;
        ElementId table = referredTable(universe, links[link]);
        if (HasRole(link, table)) return false;
        Add(loop, {AliasFor(link, table, false)});
        return true;
    }

    bool IsMoved(Place link) const {
        Place from = graph.PlaceOf(links[link].Beside(referredTable(universe, links[link])));
        return std::ranges::none_of(graph.KeysOf(from), [&](const Key& key) { return key.link == link; });
    }

    void PartRoles() {
        const MainKeys mainKeys(universe, links);
        std::map<std::pair<ElementId, ElementId>, std::vector<Place>> roles;  // by rows, and the other table
        for (Place link = 0; link < links.size(); ++link) {
            ElementId table = referredTable(universe, links[link]);
            roles[{links[link].Beside(table), table}].push_back(link);
        }
        std::map<Place, std::size_t> mainRoles;  // with the loops that they belong to
        for (auto& [tables, some] : roles) {
            if (some.size() < 2) continue;
            ElementId table = tables.second;
            std::ranges::stable_sort(some, {}, [&](Place link) { return mainKeys.RankOf(links[link]); });
            bool isMoved = false;
            for (std::size_t i = 1; i < some.size(); ++i)
                isMoved = MoveKey(some[i], {some[0], some[i]}) || isMoved;
            if (!isMoved || tellsItsTable(universe, links[some[0]]) || HasRole(some[0], table)) continue;
            // Where three keys lead there, it is a list of codes, and the first one needs a name too.
            if (some.size() > 2)
                found.back().aliases.push_back(AliasFor(some[0], table, true));
            else
                mainRoles.emplace(some[0], found.size() - 1);
        }
        NameHiddenRoles(mainRoles);
    }

    // The sender of a shipment keeps the table of clients, as its receiver has an alias. But bills have a
    // client of their own, so that nobody could ask for bills by sender.
    void NameHiddenRoles(std::map<Place, std::size_t> loopsByRole) {
        for (Place start = 0; start < graph.TableCount() && !loopsByRole.empty(); ++start) {
            const KeyChains chains = graph.ChainsFrom(start);
            std::erase_if(loopsByRole, [&](const auto& entry) {
                auto [link, loop] = entry;
                const ElementId table = referredTable(universe, links[link]);
                const Place rows = graph.PlaceOf(links[link].Beside(table));
                const KeyChains::End* nearest = chains.Find(graph.PlaceOf(table));
                if (start == rows || !chains.Find(rows) || !nearest || nearest->last.link == link)
                    return false;
                found[loop].aliases.push_back(AliasFor(link, table, true));
                return true;
            });
        }
    }

    // The key moves that doesn't tell its table. Where each does, it is the last one.
    void PartRings() {
        std::vector<Place> some;
        for (Place link = links.size(); link-- > 0;) some.push_back(link);
        std::ranges::stable_partition(some,
                                      [&](Place link) { return !tellsItsTable(universe, links[link]); });
        for (Place link : some) {
            if (std::set<Place> ring = RingOver(link); !ring.empty()) MoveKey(link, ring);
        }
    }

    // Tables with one row for each other are as one, and don't refer to each other by that alone.
    std::set<Place> RingOver(Place link) const {
        if (IsMoved(link)) return {};
        ElementId table = referredTable(universe, links[link]);
        Place to = graph.PlaceOf(table), from = graph.PlaceOf(links[link].Beside(table));
        const KeyChains chains = graph.ChainsFrom(to);
        if (!chains.Find(from)) return {};
        for (const Key& last : chains.LastKeysTo(from)) {
            std::set<Place> ring{link};
            for (const Key& key : chains.With(last)) ring.insert(key.link);
            auto keyCount =
                std::size_t(std::ranges::count_if(ring, [&](Place one) { return IsPlainKey(one); }));
            bool isRing = keyCount == ring.size() || ring.size() == 2 ||
                          (keyCount > 1 && IsPlainKey(link) && LeadsBothWays(link));
            if (ring.size() > 1 && isRing) return ring;
        }
        return {};
    }

    void PartChains() {
        for (Place start = 0; start < graph.TableCount(); ++start) {
            const KeyChains chains = graph.ChainsFrom(start);
            for (const Key& other : chains.OtherLastKeys()) {
                const Key& first = chains.Find(other.to)->last;
                if (!HaveAliases(first, other)) PartTwoChains(chains.With(first), chains.With(other));
            }
        }
    }

    // Tables with one row for each other are as one: an order and its remarks may each have a client.
    void PartChainsOfPairs() {
        for (Place link = 0; link < links.size(); ++link) {
            if (links[link].isOne[0] != links[link].isOne[1] || IsMoved(link)) continue;
            Place one = graph.PlaceOf(links[link].tables[0]), other = graph.PlaceOf(links[link].tables[1]);
            const KeyChains fromOne = graph.ChainsFrom(one), fromOther = graph.ChainsFrom(other);
            for (const KeyChains::End& end : fromOne.Ends()) {
                const KeyChains::End* same = fromOther.Find(end.table);
                if (!same || same->distance != end.distance || HaveAliases(end.last, same->last)) continue;
                if (HaveCommonKey(fromOne.LastKeysTo(end.table), fromOther.LastKeysTo(end.table))) continue;
                PartTwoChains(fromOne.With(end.last), fromOther.With(same->last), link);
            }
        }
    }

    // Those of an earlier loop end this one too.
    bool HaveAliases(const Key& one, const Key& other) const {
        return beside.contains({one.link, one.to}) && beside.contains({other.link, other.to});
    }

    static bool HaveCommonKey(const std::vector<Key>& some, const std::vector<Key>& others) {
        return std::ranges::any_of(some, [&](const Key& key) {
            return std::ranges::find(others, key.link, &Key::link) != others.end();
        });
    }

    void PartTwoChains(std::vector<Key> one, std::vector<Key> other, std::optional<Place> between = {}) {
        while (one.front().link == other.front().link) {
            one.erase(one.begin());
            other.erase(other.begin());
        }
        std::set<Place> loop;
        std::vector<TableLink> linksOfOne, linksOfOther;
        if (between) {
            loop.insert(*between);
            linksOfOne = linksOfOther = {links[*between]};
        }
        for (const Key& key : one) linksOfOne.push_back(links[key.link]), loop.insert(key.link);
        for (const Key& key : other) linksOfOther.push_back(links[key.link]), loop.insert(key.link);
        if (!known.insert(loop).second || imply(universe, linksOfOne, linksOfOther) ||
            imply(universe, linksOfOther, linksOfOne))
            return;
        ElementId table = graph.TableAt(one.back().to);
        std::vector<LoopAlias> aliases;
        for (Place link : {one.back().link, other.back().link}) {
            if (!HasRole(link, table)) aliases.push_back(AliasFor(link, table, true));
        }
        std::vector<ElementId> asked{graph.TableAt(one.front().from), table};
        if (between) asked.push_back(graph.TableAt(other.front().from));
        if (aliases.empty() || !AreOpen(asked, !between)) return;
        for (const Key& key : {one.back(), other.back()}) beside.emplace(key.link, key.to);
        const std::vector<LoopAlias::Companion> above = DoubtfulAbove(one.back().to, one.front().from);
        for (LoopAlias& alias : aliases) alias.companions = above;
        Add(loop, std::move(aliases));
    }

    bool IsPlainKey(Place link) const { return links[link].isOne[0] != links[link].isOne[1]; }

    // Where nothing tells whose town is meant, nothing tells whose county is, unless it is nearer by other
    // keys.
    std::vector<LoopAlias::Companion> DoubtfulAbove(Place table, Place start) const {
        std::vector<LoopAlias::Companion> above;
        std::set<Place> doubtful{table};
        const KeyChains chains = graph.ChainsFrom(table), fromStart = graph.ChainsFrom(start);
        for (const KeyChains::End& end : chains.Ends()) {
            ElementId other = graph.TableAt(end.table);
            bool isOwn = IsPlainKey(end.last.link) && !(*universe.Tables().Find(other))->IsAlias();
            const KeyChains::End *far = fromStart.Find(end.table), *near = fromStart.Find(table);
            if (!isOwn || !doubtful.contains(end.last.from) || !far || !near ||
                far->distance < near->distance + end.distance)
                continue;
            doubtful.insert(end.table);
            above.push_back({other, links[end.last.link].joins.front()->Id()});
        }
        return above;
    }

    // The keys to each table that most of them mean something else by, as statuses, genders and seats that
    // stand in one list of codes.
    std::map<Place, std::vector<Key>> KeysToCodes() const {
        struct Meanings {
            std::vector<Key> keys{};
            std::set<std::vector<std::string>> columns{};
        };
        std::map<Place, Meanings> meanings;
        for (Place link = 0; link < links.size(); ++link) {
            if (!IsPlainKey(link)) continue;
            ElementId table = referredTable(universe, links[link]);
            Meanings& known = meanings[graph.PlaceOf(table)];
            known.keys.push_back({graph.PlaceOf(links[link].Beside(table)), graph.PlaceOf(table), link});
            if (!tellsItsTable(universe, links[link]))
                known.columns.insert(endBeside(links[link], table).columns);
        }
        std::map<Place, std::vector<Key>> codes;
        constexpr std::size_t least = 4;
        for (auto& [table, known] : meanings) {
            if (known.columns.size() >= least && known.columns.size() * 2 > known.keys.size())
                codes.emplace(table, std::move(known.keys));
        }
        return codes;
    }

    // Questions about boardings take the code of the seat, which is the nearest. That of the flight's status
    // could never be asked for beside it.
    void NameCodes() {
        const std::map<Place, std::vector<Key>> codes = KeysToCodes();
        for (Place start = 0; start < graph.TableCount() && !codes.empty(); ++start) {
            const KeyChains chains = graph.ChainsFrom(start);
            for (const auto& [table, keys] : codes) {
                const KeyChains::End* nearest = chains.Find(table);
                for (const Key& key : keys) {
                    if (!nearest || key.link == nearest->last.link || IsMoved(key.link)) continue;
                    if (chains.Find(key.from)) NameTwoCodes(chains, nearest->last, key);
                }
            }
        }
    }

    void NameTwoCodes(const KeyChains& chains, const Key& nearest, const Key& other) {
        ElementId table = graph.TableAt(other.to);
        std::vector<LoopAlias> aliases;
        for (const Key& key : {nearest, other}) {
            bool isNew = beside.emplace(key.link, key.to).second;
            if (isNew && !HasRole(key.link, table)) aliases.push_back(AliasFor(key.link, table, true));
        }
        if (aliases.empty()) return;
        std::set<Place> loop{other.link};
        for (const std::vector<Key>& chain : {chains.With(nearest), chains.To(other.from)}) {
            for (const Key& key : chain) loop.insert(key.link);
        }
        Add(loop, std::move(aliases));
    }

    // Nobody can ask for its rows beside those of tables that have a context.
    bool LacksContext(Place start) const {
        auto isFree = [&](const Key& key) {
            ElementId join = links[key.link].joins.front()->Id();
            return std::ranges::none_of(universe.Contexts(), [&](const Context* context) {
                return std::ranges::find((*context)->joins, join) != (*context)->joins.end();
            });
        };
        return std::ranges::all_of(graph.KeysOf(start), isFree);
    }

    // One loop less than there are tables whose rows join the others.
    void PartStarts() {
        std::map<Place, Place> groups;
        auto groupOf = [&](Place start) {
            while (groups.contains(start)) start = groups.at(start);
            return start;
        };
        for (const EqualStarts& equal : findEqualStarts(universe, graph)) {
            auto isOther = [&](Place start) { return groupOf(start) != groupOf(equal.starts.front()); };
            if (std::ranges::none_of(equal.starts, isOther)) continue;
            bool isLeft = std::ranges::any_of(equal.starts, [&](Place start) { return LacksContext(start); });
            if (!isLeft &&
                !IsOpen({graph.TableAt(equal.joined[0]), graph.TableAt(equal.joined[1])}, Ways::starts))
                continue;
            for (Place start : equal.starts) {
                if (!isOther(start)) continue;
                groups[groupOf(start)] = groupOf(equal.starts.front());
                std::set<Place> loop;
                for (Place end : equal.joined) {
                    for (Place one : {equal.starts.front(), start}) {
                        for (const Key& key : graph.ChainsFrom(one).To(end)) loop.insert(key.link);
                    }
                }
                Add(loop);
            }
        }
    }

    const Universe& universe;
    const QuestionJoins questions;
    const std::vector<TableLink> links;
    KeyGraph graph;  // without keys that get an alias
    std::set<std::set<Place>> known;
    std::set<std::pair<Place, Place>> beside;  // links and their tables that get an alias beside the join
    std::vector<OpenLoop> found;
};

}  // namespace

std::vector<OpenLoop> findOpenLoops(const Universe& universe) {
    return LoopSearch(universe).All();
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
    for (auto next = unused.begin(); (next = std::ranges::find_if(unused, isHere)) != unused.end();) {
        table = (*next)->ends[(*next)->ends[0].table == table].table;
        path += ">>" + (*universe.Tables().Find(table))->name;
        unused.erase(next);
    }
    return path;
}

}  // namespace reporting
