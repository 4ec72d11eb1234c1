#include "reporting/universe/join_trees.h"

#include <algorithm>
#include <deque>
#include <map>
#include <queue>
#include <set>

#include "reporting/universe/element_ids.h"
#include "reporting/universe/table_roles.h"

namespace reporting {

namespace {

constexpr JoinDistance unreached{UINT32_MAX, UINT32_MAX, UINT32_MAX};

using Links = std::vector<TableLink>;

// So that a condition on another table doesn't change which store a customer belongs to.
std::vector<Links> thoseOverCounted(std::vector<Links> trees, const std::vector<ElementId>& counted) {
    if (counted.empty() || trees.size() < 2) return trees;
    std::map<std::size_t, std::vector<Links>> byReached;  // how many tables the keys of counted rows lead to
    for (Links& tree : trees) byReached[tablesAbove(tree, counted).size()].push_back(std::move(tree));
    return std::move(byReached.rbegin()->second);
}

bool hasAll(const Links& links, const Links& wanted) {
    return std::ranges::all_of(wanted, [&](const TableLink& link) {
        return std::ranges::find(links, link.joins, &TableLink::joins) != links.end();
    });
}

std::vector<ElementId> tablesOf(const JoinTree& tree) {
    std::vector<ElementId> tables{tree.start};
    for (const TableLink& link : tree.links)
        tables.insert(tables.end(), link.tables.begin(), link.tables.end());
    return tables;
}

// Without other keys to the tables that the tree leads to.
Links throughTree(const Links& links, const JoinTree& tree) {
    Links through;
    std::ranges::copy_if(links, std::back_inserter(through), [&](const TableLink& link) {
        auto leadsInto = [&](ElementId table) {
            return table != tree.start && link.LeadsToOne(table) && !link.LeadsToOne(link.Beside(table)) &&
                   std::ranges::any_of(tree.links, [&](const TableLink& own) { return own.Touches(table); });
        };
        return hasAll(tree.links, {link}) || std::ranges::none_of(link.tables, leadsInto);
    });
    return through;
}

// The key of rows that only describe or connect others leads to what they belong to. Loans by author are
// those by the authors of the works, not of the events that the client has visited.
JoinDistance lengthOf(const TableLink& link, std::size_t end, const RowSubjects& subjects) {
    // Where nothing tells how many rows belong together, it counts as a key of both tables.
    const bool isSpread = link.isKnown && !link.isOne[end];
    return {isSpread, isSpread && !subjects.Describes(link, SubjectKey::subject), 1};
}

}  // namespace

JoinDistance rankOf(const JoinTree& tree) {
    JoinDistance distance = tree.distance;
    if (tree.isInQuestion) distance.joins = 0;
    return distance;
}

JoinTrees::JoinTrees(const Universe& usedUniverse, std::vector<TableLink> usedLinks,
                     std::shared_ptr<const RowSubjects> usedSubjects)
    : universe(usedUniverse), subjects(std::move(usedSubjects)), links(std::move(usedLinks)) {
    for (Place place = 0; place < links.size(); ++place) {
        const TableLink& link = links[place];
        Place ends[2];
        for (std::size_t end : {0, 1}) {
            auto [known, isNew] = placeOf.emplace(link.tables[end], tables.size());
            if (isNew) tables.push_back(link.tables[end]);
            ends[end] = known->second;
        }
        const JoinDistance lengths[]{lengthOf(link, 0, *subjects),
                                     lengthOf(link, 1, *subjects)};  // to each end
        steps.resize(tables.size());
        steps[ends[0]].push_back({ends[1], place, lengths[1], lengths[0]});
        steps[ends[1]].push_back({ends[0], place, lengths[0], lengths[1]});
    }
}

std::vector<JoinTree> JoinTrees::Find(const AskedTables& asked) const {
    std::vector<JoinTree> trees = FindNearest(asked);
    if (trees.empty() || asked.counted.empty() || asked.shown.empty()) return trees;
    std::vector<JoinTree> shown = FindNearest({asked.shown, asked.counted});
    auto followsKeys = [&](const JoinTree& tree) { return tree.distance.spreads == 0 && tree.isInQuestion; };
    if (shown.empty() || !std::ranges::all_of(shown, followsKeys)) return trees;
    auto isAsShown = [&](const JoinTree& tree) { return hasAll(tree.links, shown[0].links); };
    // Where the values alone can be meant in several ways, conditions don't choose one.
    if (shown.size() > 1 ? trees.size() > 1 : std::ranges::all_of(trees, isAsShown)) return trees;
    std::vector<JoinTree> meant;
    for (const JoinTree& tree : shown) {
        std::vector<JoinTree> through =
            JoinTrees(universe, throughTree(links, tree), subjects).FindNearest(asked);
        const bool areNear = !through.empty() && through[0].distance.spreads <= trees[0].distance.spreads;
        auto keepsMeaning = [&](const JoinTree& other) { return hasAll(other.links, tree.links); };
        if (!areNear || !std::ranges::all_of(through, keepsMeaning)) through = WithConditions(tree, asked);
        std::ranges::move(through, std::back_inserter(meant));
    }
    return withoutImplied(universe, meant);
}

// Each table by a chain from the tree, if possible from near its start, and else by a short one.
std::vector<JoinTree> JoinTrees::WithConditions(const JoinTree& tree, const AskedTables& asked) const {
    const JoinTrees around = Around(tree);
    std::vector<Place> wanted;
    for (ElementId table : std::set(asked.all.begin(), asked.all.end())) wanted.push_back(placeOf.at(table));
    const Place start = placeOf.at(tree.start);
    const std::vector<JoinDistance> distances = around.DistancesFrom(start, Direction::there);
    JoinTree added = tree;
    added.distance = {};
    for (Place table : wanted) added.distance = added.distance + distances[table];
    std::vector<JoinTree> found;
    for (Links& some : thoseOverCounted(around.SmallestFrom(start, wanted), asked.counted)) {
        found.push_back(added);
        found.back().links = std::move(some);
    }
    return found;
}

// With lengths of the way back to the tree, which nothing else joins again.
JoinTrees JoinTrees::Around(const JoinTree& tree) const {
    constexpr JoinDistance inTree{.apart = 1, .joins = 1}, again{.spreads = 1000};
    const std::vector<ElementId> own = tablesOf(tree);
    JoinTrees changed = *this;
    for (Place table = 0; table < tables.size(); ++table) {
        for (Step& step : changed.steps[table]) {
            const bool isInTree = hasAll(tree.links, {links[step.link]});
            std::swap(step.there, step.back);
            if (isInTree || has(own, tables[step.table])) step.there = isInTree ? inTree : again;
            if (isInTree || has(own, tables[table])) step.back = isInTree ? inTree : again;
        }
    }
    return changed;
}

// Titles in English are those whose own language it is, though clients, who are nearer to their sales, have
// one too. So the language is left out at first, and then joined with the titles alone.
std::vector<JoinTree> JoinTrees::FindNearest(const AskedTables& asked) const {
    std::vector<JoinTree> trees = FindSeparately(asked);
    if (trees.empty() || trees[0].distance.spreads == 0) return trees;
    Links choosing, others;
    for (const TableLink& link : links) (ChoosesRows(link, asked) ? choosing : others).push_back(link);
    if (choosing.size() != 1) return trees;
    const TableLink& chosen = choosing[0];
    const ElementId by = chosen.tables[chosen.isOne[0] ? 0 : 1];
    AskedTables rest{asked.all, asked.counted};
    std::erase(rest.all, by);
    std::vector<JoinTree> found = JoinTrees(universe, others, subjects).FindSeparately(rest);
    for (JoinTree& tree : found) {
        const ElementId table = chosen.Beside(by);
        bool hasSeveral = tree.start == table || !has(tablesAbove(tree.links, {tree.start}), table);
        bool isFree =
            std::ranges::none_of(tree.links, [&](const TableLink& link) { return link.Touches(by); });
        bool areBySubject =
            std::ranges::any_of(tree.links, [&](const TableLink& link) { return IsSubjectOf(table, link); });
        if (!hasSeveral || !isFree || !areBySubject || tree.distance.spreads > trees[0].distance.spreads)
            return trees;
        tree.links.push_back(chosen);
    }
    if (!found.empty()) return found;
    // They have the language alone in common, so any other context is nearer.
    for (JoinTree& tree : trees) ++tree.distance.spreads;
    return trees;
}

bool JoinTrees::IsSubjectOf(ElementId table, const TableLink& link) const {
    return link.Touches(table) && !link.LeadsToOne(table) && subjects->KindOf(link) == SubjectKey::subject;
}

// Whether the table that the link leads to tells rows of the other one apart, as languages do with titles.
bool JoinTrees::ChoosesRows(const TableLink& link, const AskedTables& asked) const {
    if (subjects->KindOf(link) != SubjectKey::distinction) return false;
    const ElementId by = link.tables[link.isOne[0] ? 0 : 1], table = link.Beside(by);
    if (!has(asked.all, by) || !has(asked.all, table)) return false;
    if (has(asked.counted, by) || has(asked.counted, table)) return false;
    return std::ranges::any_of(links, [&](const TableLink& other) { return IsSubjectOf(table, other); });
}

std::vector<JoinTree> JoinTrees::FindSeparately(const AskedTables& asked) const {
    std::set<ElementId> different(asked.all.begin(), asked.all.end());
    if (different.size() == 1) {
        const ElementId table = *different.begin();
        return {{.start = table, .isInQuestion = asked.counted.empty() || has(asked.counted, table)}};
    }
    std::vector<Place> wanted;
    for (ElementId table : different) {
        auto known = placeOf.find(table);
        if (known == placeOf.end()) return {};
        wanted.push_back(known->second);
    }
    const std::set<Place> loose = LooseTables(wanted);
    return loose.empty() ? FindAmong(wanted, asked) : WithFar(loose).FindAmong(wanted, asked);
}

std::vector<JoinTree> JoinTrees::FindAmong(const std::vector<Place>& wanted, const AskedTables& asked) const {
    std::vector<JoinTree> trees;
    for (const JoinTree& start : FindStarts(wanted, asked)) {
        std::vector<Links> smallest = SmallestFrom(placeOf.at(start.start), wanted);
        for (Links& tree : thoseOverCounted(std::move(smallest), asked.counted)) {
            trees.push_back(start);
            trees.back().links = std::move(tree);
        }
    }
    return withoutImplied(universe, trees);
}

// Several that are asked for and lead to each other may each be meant, however near the others are.
std::vector<JoinTree> JoinTrees::FindStarts(const std::vector<Place>& wanted,
                                            const AskedTables& asked) const {
    std::vector<JoinDistance> sums(tables.size());
    std::vector<std::vector<JoinDistance>> distances;  // to each wanted table
    for (Place table : wanted) {
        distances.push_back(DistancesFrom(table, Direction::back));
        for (Place from = 0; from < tables.size(); ++from) {
            JoinDistance distance = distances.back()[from];
            bool isReached = sums[from] != unreached && distance != unreached;
            sums[from] = isReached ? sums[from] + distance : unreached;
        }
    }
    if (std::ranges::min(sums).spreads > 0) RankBySpreads(wanted, distances, sums);
    for (Place table = 0; table < tables.size(); ++table) {
        if (sums[table] != unreached && !has(asked.all, tables[table]))
            sums[table].apart += OnlyMentions(table, wanted, distances);
    }
    const std::vector<JoinTree> best = NearestWithinRoles(wanted, asked, distances, sums);
    std::vector<JoinTree> plain;
    std::ranges::copy_if(best, std::back_inserter(plain),
                         [&](const JoinTree& tree) { return FollowsKeys(placeOf.at(tree.start), wanted); });
    return plain.empty() ? best : plain;
}

// Who holds an exam may be a student as well, but the exams by student are those that students have taken.
std::vector<JoinTree> JoinTrees::NearestWithinRoles(const std::vector<Place>& wanted,
                                                    const AskedTables& asked,
                                                    const std::vector<std::vector<JoinDistance>>& distances,
                                                    std::vector<JoinDistance> sums) const {
    const std::vector<bool> areInQuestion = StartsInQuestion(wanted, asked, sums);
    std::vector<JoinTree> best = Nearest(sums, areInQuestion);
    std::set<Place> changing;
    for (std::size_t count = SIZE_MAX; subjects->HasRoles() && count != changing.size();) {
        count = changing.size();
        for (const JoinTree& tree : best) {
            const Place table = placeOf.at(tree.start);
            if (tree.distance.spreads > 0 || changing.contains(table)) continue;
            if (!ChangesRole(table, wanted, distances)) continue;
            changing.insert(table);
            ++sums[table].apart;
        }
        best = Nearest(sums, areInQuestion);
    }
    return best;
}

std::vector<JoinTree> JoinTrees::Nearest(const std::vector<JoinDistance>& sums,
                                         const std::vector<bool>& areInQuestion) const {
    constexpr std::size_t most = 100;
    std::vector<JoinTree> best;
    JoinDistance least = unreached;
    for (Place table = 0; table < tables.size(); ++table) {
        if (sums[table] == unreached) continue;
        const JoinTree tree{tables[table], areInQuestion[table], sums[table]};
        if (rankOf(tree) < least) best.clear();
        least = std::min(least, rankOf(tree));
        if (rankOf(tree) == least && best.size() < most) best.push_back(tree);
    }
    return best;
}

// Whether all keys that lead to one of the tables go over two roles of the same row.
bool JoinTrees::ChangesRole(Place start, const std::vector<Place>& wanted,
                            const std::vector<std::vector<JoinDistance>>& distances) const {
    const std::vector<bool> reached = WithinRoles(start);
    if (!std::ranges::all_of(wanted, [&](Place table) { return reached[table]; })) return true;
    if (std::ranges::find(wanted, start) != wanted.end()) return false;
    std::set<Place> roles;
    for (const Step& step : steps[start]) {
        auto isNearest = [&](const std::vector<JoinDistance>& left) {
            return left[step.table] != unreached && left[step.table] + step.there == left[start];
        };
        if (subjects->IsRole(links[step.link], tables[step.table]) &&
            std::ranges::any_of(distances, isNearest))
            roles.insert(step.table);
    }
    return roles.size() > 1;
}

// The tables that keys lead to without going from one role of a row to another one.
std::vector<bool> JoinTrees::WithinRoles(Place start) const {
    using Way = std::pair<Place, bool>;  // and whether it has just left a role
    std::vector<Way> ways{{start, false}};
    std::set<Way> known(ways.begin(), ways.end());
    std::vector<bool> reached(tables.size());
    for (std::size_t next = 0; next < ways.size(); ++next) {
        const auto [table, hasLeftRole] = ways[next];
        reached[table] = true;
        for (const Step& step : steps[table]) {
            const TableLink& link = links[step.link];
            if (step.there.spreads > 0 || (hasLeftRole && subjects->IsRole(link, tables[step.table])))
                continue;
            const bool isSameRow = link.isOne[0] && link.isOne[1];
            const Way way(step.table, (hasLeftRole && isSameRow) || subjects->IsRole(link, tables[table]));
            if (known.insert(way).second) ways.push_back(way);
        }
    }
    return reached;
}

// Those whose rows are asked for or counted, in the role that is the nearest, by the fewest keys: persons by
// rank are teachers, who have one, and not students, though their tutors have one too.
std::vector<bool> JoinTrees::StartsInQuestion(const std::vector<Place>& wanted, const AskedTables& asked,
                                              const std::vector<JoinDistance>& sums) const {
    std::vector<bool> found(tables.size());
    for (ElementId table : asked.counted.empty() ? asked.all : asked.counted) {
        const auto known = placeOf.find(table);
        if (known == placeOf.end()) continue;
        std::vector<Place> roles = RolesOf(known->second);
        auto keepLeast = [&](auto valueOf) {
            const auto least = valueOf(std::ranges::min(roles, {}, valueOf));
            std::erase_if(roles, [&](Place role) { return valueOf(role) != least; });
        };
        if (roles.size() > 1) {
            keepLeast([&](Place role) { return std::pair(sums[role].spreads, sums[role].apart); });
            keepLeast([&](Place role) { return sums[role].joins; });
            keepLeast([&](Place role) { return KeyCount(role, wanted); });
        }
        for (Place role : roles) found[role] = true;
    }
    return found;
}

// The table itself, and those that have a row for some of its rows: persons, teachers and students.
std::vector<JoinTrees::Place> JoinTrees::RolesOf(Place table) const {
    std::vector<Place> roles{table};
    for (std::size_t next = 0; next < roles.size(); ++next) {
        for (const Step& step : steps[roles[next]]) {
            const bool isRole = subjects->IsRole(links[step.link], tables[step.table]);
            if (isRole && std::ranges::find(roles, step.table) == roles.end()) roles.push_back(step.table);
        }
    }
    return roles;
}

// Of the chains to all of them, without joins between one row and one.
std::size_t JoinTrees::KeyCount(Place start, const std::vector<Place>& wanted) const {
    std::vector<std::size_t> counts(tables.size(), SIZE_MAX);
    std::deque<Place> next{start};
    counts[start] = 0;
    while (!next.empty()) {
        const Place table = next.front();
        next.pop_front();
        for (const Step& step : steps[table]) {
            const TableLink& link = links[step.link];
            const bool isKey = !link.isOne[0] || !link.isOne[1];
            if (step.there.spreads > 0 || counts[table] + isKey >= counts[step.table] ||
                subjects->IsRole(link, tables[step.table]))
                continue;
            counts[step.table] = counts[table] + isKey;
            isKey ? next.push_back(step.table) : next.push_front(step.table);
        }
    }
    std::size_t sum = 0;
    for (Place table : wanted) sum += std::min(counts[table], tables.size());
    return sum;
}

// Products by clerk are those that a clerk has sold, not those whose texts he has translated.
bool JoinTrees::OnlyMentions(Place start, const std::vector<Place>& wanted,
                             const std::vector<std::vector<JoinDistance>>& distances) const {
    for (std::size_t end = 0; end < wanted.size(); ++end) {
        auto isNearest = [&, &left = distances[end]](const Step& step) {
            return left[step.table] != unreached && left[step.table] + step.there == left[start];
        };
        auto step = std::ranges::find_if(steps[start], isNearest);
        if (step != steps[start].end() && subjects->Describes(links[step->link], SubjectKey::remark))
            return true;
    }
    return false;
}

// Whether the keys of a row lead to all of them, or those of its other half, as a person's may be a player:
// players have a team, though its coach may be a player too.
bool JoinTrees::FollowsKeys(Place start, const std::vector<Place>& wanted) const {
    auto isToHalf = [&](const Step& step) {
        const TableLink& link = links[step.link];
        return link.isKnown && link.isOne[0] && link.isOne[1] &&
               referredTable(universe, link) != tables[step.table];
    };
    std::set<Place> reached{start};
    for (bool areHalves : {true, false}) {
        std::vector<Place> next(reached.begin(), reached.end());
        while (!next.empty()) {
            const Place table = next.back();
            next.pop_back();
            for (const Step& step : steps[table]) {
                bool isUsed = step.there.spreads == 0 && isToHalf(step) == areHalves;
                if (isUsed && reached.insert(step.table).second) next.push_back(step.table);
            }
        }
    }
    return std::ranges::all_of(wanted, [&](Place table) { return reached.contains(table); });
}

// Without a start whose keys lead to all, a join to several rows counts once, whatever lies behind it: the
// texts of a course, and their language.
void JoinTrees::RankBySpreads(const std::vector<Place>& wanted,
                              const std::vector<std::vector<JoinDistance>>& distances,
                              std::vector<JoinDistance>& sums) const {
    for (Place start = 0; start < tables.size(); ++start) {
        if (sums[start] == unreached) continue;
        sums[start].spreads = sums[start].apart = 0;
        for (auto [link, table] : SpreadsFrom(start, wanted, distances)) {
            ++sums[start].spreads;
            sums[start].apart += std::ranges::find(steps[table], link, &Step::link)->there.apart;
        }
    }
}

std::vector<bool> JoinTrees::AlongKeys(std::vector<bool> reached, Direction direction) const {
    std::vector<Place> next;
    for (Place table = 0; table < tables.size(); ++table) {
        if (reached[table]) next.push_back(table);
    }
    while (!next.empty()) {
        const Place table = next.back();
        next.pop_back();
        for (const Step& step : steps[table]) {
            const JoinDistance& length = direction == Direction::there ? step.there : step.back;
            if (length.spreads > 0 || reached[step.table]) continue;
            reached[step.table] = true;
            next.push_back(step.table);
        }
    }
    return reached;
}

std::vector<bool> JoinTrees::AlongKeys(Place table, Direction direction) const {
    std::vector<bool> only(tables.size());
    only[table] = true;
    return AlongKeys(std::move(only), direction);
}

// What rows of two tables can have in common, where no keys lead from the same rows to both. They are told by
// the tables whose keys lead to each.
std::vector<JoinTrees::Place> JoinTrees::CommonTables(const std::vector<bool>& belowOne,
                                                      const std::vector<bool>& belowOther) const {
    for (Place table = 0; table < tables.size(); ++table) {
        if (belowOne[table] && belowOther[table]) return {};
    }
    const std::vector<bool> aboveOne = AlongKeys(belowOne, Direction::there),
                            aboveOther = AlongKeys(belowOther, Direction::there);
    std::vector<Place> common;
    for (Place table = 0; table < tables.size(); ++table) {
        auto isCommon = [&](const Step& step) {
            return step.there.spreads > 0 && ((aboveOne[table] && belowOther[step.table]) ||
                                              (aboveOther[table] && belowOne[step.table]));
        };
        if (std::ranges::any_of(steps[table], isCommon)) common.push_back(table);
    }
    return common;
}

// Rows that have a course in common belong together more closely than those that only have the same
// department, which the course leads to, or the same language as its texts.
std::set<JoinTrees::Place> JoinTrees::LooseTables(const std::vector<Place>& wanted) const {
    std::vector<std::vector<bool>> below;
    for (Place table : wanted) below.push_back(AlongKeys(table, Direction::back));
    std::set<Place> loose;
    for (std::size_t one = 0; one < wanted.size(); ++one) {
        for (std::size_t other = 0; other < one; ++other) {
            const std::vector<Place> common = CommonTables(below[one], below[other]);
            constexpr std::size_t most = 100;
            if (common.size() < 2 || common.size() > most) continue;
            std::set<std::pair<Place, Place>> closer;
            for (Place table : common) {
                const std::vector<bool> above = AlongKeys(table, Direction::there);
                for (Place far : common) {
                    if (far != table && (above[far] || OwnsMore(table, far, wanted)))
                        closer.emplace(table, far);
                }
            }
            for (auto [table, far] : closer) {
                if (!closer.contains({far, table})) loose.insert(far);
            }
        }
    }
    return loose;
}

JoinTrees JoinTrees::WithFar(const std::set<Place>& loose) const {
    JoinTrees changed = *this;
    for (Place table = 0; table < tables.size(); ++table) {
        for (Step& step : changed.steps[table]) {
            if (loose.contains(table) && step.there.spreads > 0) ++step.there.apart;
            if (loose.contains(step.table) && step.back.spreads > 0) ++step.back.apart;
        }
    }
    return changed;
}

// Whether rows of a wanted table are those of the first one, and the other only tells them apart.
bool JoinTrees::OwnsMore(Place one, Place other, const std::vector<Place>& wanted) const {
    return std::ranges::any_of(wanted, [&](Place table) {
        auto leadsTo = [&](Place to, bool isSubject) {
            return std::ranges::any_of(steps[table], [&](const Step& key) {
                const SubjectKey kind = subjects->KindOf(links[key.link]);
                return key.table == to && key.there.spreads == 0 && kind != SubjectKey::none &&
                       (kind == SubjectKey::subject) == isSubject;
            });
        };
        return leadsTo(one, true) && leadsTo(other, false);
    });
}

// The joins that lead to several rows on the way to all wanted tables, and from where.
std::map<JoinTrees::Place, JoinTrees::Place> JoinTrees::SpreadsFrom(
    Place start, const std::vector<Place>& wanted,
    const std::vector<std::vector<JoinDistance>>& distances) const {
    std::map<Place, Place> spreading;
    for (std::size_t end = 0; end < wanted.size(); ++end) {
        const std::vector<JoinDistance>& left = distances[end];
        for (Place table = start; table != wanted[end];) {
            const Step* next = nullptr;
            for (const Step& step : steps[table]) {
                if (left[step.table] == unreached || left[step.table] + step.there != left[table]) continue;
                if (!next || spreading.contains(step.link)) next = &step;
            }
            if (next->there.spreads > 0) spreading.emplace(next->link, table);
            table = next->table;
        }
    }
    return spreading;
}

std::vector<JoinDistance> JoinTrees::DistancesFrom(Place start, Direction direction) const {
    std::vector<JoinDistance> distances(tables.size(), unreached);
    using Entry = std::pair<JoinDistance, Place>;
    std::priority_queue<Entry, std::vector<Entry>, std::greater<>> next;
    distances[start] = {};
    for (next.emplace(JoinDistance(), start); !next.empty();) {
        auto [distance, table] = next.top();
        next.pop();
        if (distance > distances[table]) continue;
        for (const Step& step : steps[table]) {
            JoinDistance farther = distance + (direction == Direction::there ? step.there : step.back);
            if (farther >= distances[step.table]) continue;
            distances[step.table] = farther;
            next.emplace(farther, step.table);
        }
    }
    return distances;
}

// Of the trees in which each table has its shortest chain, those with the fewest joins; some, where there are
// many. They grow from the farthest table back to the start.
std::vector<Links> JoinTrees::SmallestFrom(Place start, const std::vector<Place>& wanted) const {
    struct Growing {
        std::vector<Place> links{};
        std::set<std::pair<JoinDistance, Place>> open{};  // tables whose chains still lack a step
    };
    constexpr std::size_t mostTrees = 16;
    int triesLeft = 10000;
    const std::vector<JoinDistance> distances = DistancesFrom(start, Direction::there);
    std::vector<std::vector<Place>> smallest;
    auto grow = [&](auto& growMore, const Growing& tree) -> void {
        std::size_t least = tree.links.size() + tree.open.size() - 1;
        if (triesLeft-- <= 0 || (!smallest.empty() && least > smallest.front().size())) return;
        auto [distance, table] = *tree.open.rbegin();
        if (table == start) {
            if (!smallest.empty() && least < smallest.front().size()) smallest.clear();
            if (smallest.size() < mostTrees) smallest.push_back(tree.links);
            return;
        }
        for (const Step& step : steps[table]) {
            if (distances[step.table] == unreached || distances[step.table] + step.back != distance) continue;
            Growing more = tree;
            more.links.push_back(step.link);
            more.open.erase({distance, table});
            more.open.emplace(distances[step.table], step.table);
            growMore(growMore, more);
        }
    };
    Growing seed{{}, {{JoinDistance(), start}}};
    for (Place table : wanted) seed.open.emplace(distances[table], table);
    grow(grow, seed);
    std::vector<Links> trees;
    for (std::vector<Place>& tree : smallest) {
        std::ranges::sort(tree);
        trees.emplace_back();
        for (Place link : tree) trees.back().push_back(links[link]);
    }
    return trees;
}

std::vector<JoinTree> withoutImplied(const Universe& universe, const std::vector<JoinTree>& trees) {
    std::vector<JoinTree> kept;
    auto take = [](JoinTree& tree, const JoinTree& other) {
        for (ElementId context : other.contexts) {
            if (!has(tree.contexts, context)) tree.contexts.push_back(context);
        }
    };
    for (JoinTree tree : trees) {
        auto implying = std::ranges::find_if(
            kept, [&](const JoinTree& other) { return imply(universe, other.links, tree.links); });
        if (implying != kept.end()) {
            take(*implying, tree);
            continue;
        }
        std::erase_if(kept, [&](const JoinTree& other) {
            bool isImplied = imply(universe, tree.links, other.links);
            if (isImplied) take(tree, other);
            return isImplied;
        });
        kept.push_back(std::move(tree));
    }
    return kept;
}

}  // namespace reporting
